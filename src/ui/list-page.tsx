import { type ComponentProps, type ReactNode, useContext } from 'react'
import { StyleSheet, type ViewStyle } from 'react-native'
import { ContentRoom, type FrameProps, Loaded, LoadNotice, type LoadProps, PageFrame } from './page-frame'
import { RecyclingList } from './recycling-list'
import { EmptyState } from './states'

type RowsProps<Row extends { id: string }> = LoadProps<unknown> &
  Omit<
    ComponentProps<typeof RecyclingList<Row>>,
    'style' | 'contentContainerStyle' | 'ListHeaderComponent' | 'ListEmptyComponent'
  > & {
    /** A title that scrolls away with the rest, as on the tabs. */
    lead?: ReactNode
    /** Stands above the rows and scrolls with them. */
    above?: ReactNode
    /** What an `EmptyState` says in place of rows. */
    empty?: ComponentProps<typeof EmptyState> | false
    /** Laid over the content's own paddings. */
    style?: ViewStyle
  }

/** A `Page` of rows that can grow long: it draws those in view. */
export function ListPage<Row extends { id: string }>({
  header,
  foot,
  error,
  composer,
  color,
  ...rows
}: FrameProps & RowsProps<Row>) {
  return (
    <PageFrame header={header} foot={foot} error={error} composer={composer} color={color}>
      <Rows {...rows} />
    </PageFrame>
  )
}

function Rows<Row extends { id: string }>({
  load,
  failed,
  failedAgain,
  waiting,
  lead,
  above,
  empty,
  style,
  ...list
}: RowsProps<Row>) {
  const room = useContext(ContentRoom)
  return (
    <RecyclingList
      showsVerticalScrollIndicator={false}
      refreshing={load?.refreshing}
      onRefresh={load?.refresh}
      {...list}
      contentContainerStyle={StyleSheet.flatten([room, style])}
      ListHeaderComponent={
        <>
          {lead}
          <LoadNotice load={load} failed={failed} failedAgain={failedAgain} />
          {above}
        </>
      }
      ListEmptyComponent={
        <Loaded load={load} failed={failed} waiting={waiting}>
          {empty && <EmptyState {...empty} />}
        </Loaded>
      }
    />
  )
}
