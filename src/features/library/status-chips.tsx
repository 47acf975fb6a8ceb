import { Chip } from '@/ui/notebook/chip'
import { ChipRow, ScrollRow } from '@/ui/screen/rows'
import { LIBRARY_STATUSES, type LibraryStatus, STATUS_META } from './item-rules'

type Props = {
  chosen: LibraryStatus
  onChoose: (status: LibraryStatus) => void
  disabled?: boolean
  /** As of `ScrollRow`: beside each other where room is short, in place of as many lines as they need. */
  edge?: number
}

/** Where one is with a thing: its five statuses. */
export function StatusChips({ chosen, onChoose, disabled, edge }: Props) {
  const chips = LIBRARY_STATUSES.map((status) => (
    <Chip
      key={status}
      icon={STATUS_META[status].icon}
      label={STATUS_META[status].label}
      selected={status === chosen}
      disabled={disabled}
      onPress={() => onChoose(status)}
    />
  ))
  if (edge === undefined) return <ChipRow>{chips}</ChipRow>
  return (
    <ScrollRow edge={edge} chosen={LIBRARY_STATUSES.indexOf(chosen)}>
      {chips}
    </ScrollRow>
  )
}

export type StatusFilter = LibraryStatus | 'all'

type FilterProps = {
  items: readonly { status: LibraryStatus }[]
  chosen: StatusFilter
  onChoose: (filter: StatusFilter) => void
  /** As of `ScrollRow`. */
  edge?: number
}

/** Which of the things to show: all of them or those of one status, each with how many they are. */
export function StatusFilterRow({ items, chosen, onChoose, edge = 18 }: FilterProps) {
  const filters: StatusFilter[] = ['all', ...LIBRARY_STATUSES]
  return (
    <ScrollRow edge={edge} chosen={filters.indexOf(chosen)} label="Show">
      {filters.map((filter) => (
        <Chip
          key={filter}
          label={filter === 'all' ? 'All' : STATUS_META[filter].label}
          count={filter === 'all' ? items.length : items.filter(({ status }) => status === filter).length}
          selected={filter === chosen}
          onPress={() => onChoose(filter)}
        />
      ))}
    </ScrollRow>
  )
}
