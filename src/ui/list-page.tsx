import type { ComponentProps, ReactNode } from 'react'
import { StyleSheet, type ViewStyle } from 'react-native'
import { type FrameProps, Loaded, LoadNotice, type LoadProps, PageFrame, useContentRoom } from './page-frame'
import { RecyclingList } from './recycling-list'
import { EmptyState } from './states'

type ListProps<Row extends { id: string }> = Omit<
  ComponentProps<typeof RecyclingList<Row>>,
  'style' | 'contentContainerStyle' | 'ListHeaderComponent' | 'ListEmptyComponent'
>

type Props<Row extends { id: string }> = FrameProps &
  LoadProps<unknown> &
  ListProps<Row> & {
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
  load,
  failed,
  waiting,
  lead,
  above,
  empty,
  style,
  ...list
}: Props<Row>) {
  const frame = { header, foot, error, composer, color }
  const room = useContentRoom(frame)
  return (
    <PageFrame {...frame}>
      <RecyclingList
        showsVerticalScrollIndicator={false}
        refreshing={load?.refreshing}
        onRefresh={load?.refresh}
        {...list}
        contentContainerStyle={StyleSheet.flatten([room, style])}
        ListHeaderComponent={
          <>
            {lead}
            <LoadNotice load={load} failed={failed} />
            {above}
          </>
        }
        ListEmptyComponent={
          <Loaded load={load} failed={failed} waiting={waiting}>
            {empty && <EmptyState {...empty} />}
          </Loaded>
        }
      />
    </PageFrame>
  )
}
