import { type ComponentProps, type ReactElement, type ReactNode, useContext } from 'react'
import { StyleSheet, type ViewStyle } from 'react-native'
import { ContentRoom, type FrameProps, Loaded, LoadNotice, type LoadProps, PageFrame } from './page-frame'
import { RecyclingList } from './recycling-list'
import { EmptyState } from './states'
import { Unseen, useReadTogether, useTogether } from './together'

type RowsProps<Row extends { id: string }> = LoadProps<unknown> &
  Omit<
    ComponentProps<typeof RecyclingList<Row>>,
    'style' | 'contentContainerStyle' | 'ListHeaderComponent' | 'ListEmptyComponent' | 'ListFooterComponent'
  > & {
    /** A title that scrolls away with the rest, as on the tabs. */
    lead?: ReactNode
    /** Stands above the rows and scrolls with them. */
    above?: ReactNode
    ListFooterComponent?: ReactElement | null | undefined | false
    /** What an `EmptyState` says in place of rows. */
    empty?: ComponentProps<typeof EmptyState> | false
    /** What stands above the rows loads by itself, too: all of the page shows at once. */
    together?: boolean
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
  together = false,
  ListFooterComponent: below,
  style,
  ...list
}: RowsProps<Row>) {
  const room = useContext(ContentRoom)
  useReadTogether(together)
  const waits = useTogether(load && load.data !== null) && together
  return (
    <RecyclingList
      showsVerticalScrollIndicator={false}
      refreshing={load?.refreshing}
      onRefresh={load?.refresh}
      {...list}
      {...(waits && { data: [] })}
      contentContainerStyle={StyleSheet.flatten([room, style])}
      ListHeaderComponent={
        <>
          {lead}
          <LoadNotice load={load} failed={failed} failedAgain={failedAgain} />
          {together ? <Unseen when={waits}>{above}</Unseen> : above}
        </>
      }
      ListEmptyComponent={
        <Loaded load={placeFor(load, waits)} failed={failed} waiting={waiting}>
          {empty && <EmptyState {...empty} />}
        </Loaded>
      }
      ListFooterComponent={together && below ? <Unseen when={waits}>{below}</Unseen> : below || null}
    />
  )
}

/** Rows that only wait for what stands above them haven't failed, though without a network they are a copy. */
const placeFor = (load: LoadProps<unknown>['load'], waits: boolean) =>
  load && waits ? { ...load, data: null, failed: load.failed && load.data === null } : load
