import { FlashList, type FlashListProps, type FlashListRef } from '@shopify/flash-list'
import { type Ref, useImperativeHandle, useInsertionEffect, useRef } from 'react'
import { withAllInView } from '@/core/data/pages'
import { ListCell } from './list-cell'
import { PullToRefresh } from './pull-to-refresh'
import { RecycledRow } from './recycled-row'
import { WhileSeen } from './while-seen'

/** What a screen scrolls the list with. */
export type RecyclingListRef<Row> = FlashListRef<Row>

type Props<Row> = Omit<
  FlashListProps<Row>,
  'refreshControl' | 'refreshing' | 'onRefresh' | 'keyExtractor' | 'onScroll'
> & {
  ref?: Ref<RecyclingListRef<Row>>
  /** Both as `useLoad` gives them. */
  refreshing?: boolean
  onRefresh?: () => unknown
}

const NEAR_TOP = 60

/** The list for what can grow past a screen or two: it draws only the rows in view, and tells them apart by their ids. */
export function RecyclingList<Row extends { id: string }>({
  ref,
  refreshing = false,
  onRefresh,
  renderItem,
  getItemType,
  ...rest
}: Props<Row>) {
  const list = useRef<RecyclingListRef<Row>>(null)
  useImperativeHandle(ref, () => list.current as RecyclingListRef<Row>, [])
  // While a list rests under another page its ref is empty, and it has to be told all the same.
  const told = useRef<RecyclingListRef<Row>>(null)

  // Whoever reads further down keeps their place when rows come above it. At its top the list stays there, and what is new is
  // seen: it is told before it measures the new rows.
  const isAtTop = useRef(true)
  const { data } = rest
  // biome-ignore lint/correctness/useExhaustiveDependencies: it is for each change of the rows
  useInsertionEffect(() => {
    told.current = list.current ?? told.current
    if (isAtTop.current) told.current?.prepareForLayoutAnimationRender()
  }, [data])

  return (
    <WhileSeen>
      <FlashList
        ref={list}
        keyboardShouldPersistTaps="handled"
        CellRendererComponent={ListCell}
        {...rest}
        onScroll={({ nativeEvent }) => {
          isAtTop.current = nativeEvent.contentOffset.y < NEAR_TOP
        }}
        renderItem={renderItem && ((row) => <RecycledRow value={row.item.id}>{renderItem(row)}</RecycledRow>)}
        // Under another page the list may still ask for a row that is gone by now.
        keyExtractor={(row: Row | undefined, at) => row?.id ?? String(at)}
        getItemType={getItemType && ((row: Row | undefined, at) => row && getItemType(row, at))}
        refreshControl={onRefresh && <PullToRefresh refreshing={refreshing} onRefresh={withAllInView(onRefresh)} />}
      />
    </WhileSeen>
  )
}
