import { FlashList, type FlashListProps, type FlashListRef } from '@shopify/flash-list'
import type { Ref } from 'react'
import { withAllInView } from '@/core/data/use-load'
import { ListCell } from './list-cell'
import { PullToRefresh } from './pull-to-refresh'
import { RecycledRow } from './recycled-row'
import { WhileSeen } from './while-seen'

/** What a screen scrolls the list with. */
export type RecyclingListRef<Row> = FlashListRef<Row>

type Props<Row> = Omit<FlashListProps<Row>, 'refreshControl' | 'refreshing' | 'onRefresh' | 'keyExtractor'> & {
  ref?: Ref<RecyclingListRef<Row>>
  /** Both as `useLoad` gives them. */
  refreshing?: boolean
  onRefresh?: () => unknown
}

/** The list for what can grow past a screen or two: it draws only the rows in view, and tells them apart by their ids. */
export function RecyclingList<Row extends { id: string }>({
  refreshing = false,
  onRefresh,
  renderItem,
  ...rest
}: Props<Row>) {
  return (
    <WhileSeen>
      <FlashList
        keyboardShouldPersistTaps="handled"
        CellRendererComponent={ListCell}
        {...rest}
        renderItem={renderItem && ((row) => <RecycledRow value={row.item.id}>{renderItem(row)}</RecycledRow>)}
        keyExtractor={({ id }) => id}
        refreshControl={onRefresh && <PullToRefresh refreshing={refreshing} onRefresh={withAllInView(onRefresh)} />}
      />
    </WhileSeen>
  )
}
