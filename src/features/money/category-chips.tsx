import { Chip, ChipRow, ScrollRow } from '@/ui/screen-kit'
import { categoryIcon, type MoneyCategory } from './categories'

type Props = {
  /** In the order in which they are shown. */
  categories: readonly MoneyCategory[]
  value: string | null
  onPick: (key: string) => void
  disabled?: boolean
  /** The one whose tap is being saved. */
  saving?: string | null
  /** On one line that scrolls sideways, this far from the edge of what it stands on. */
  edge?: number
}

export function CategoryChips({ categories, value, onPick, disabled, saving, edge }: Props) {
  const chips = categories.map(({ key, label, emoji }) => {
    const icon = categoryIcon(key)
    return (
      <Chip
        key={key}
        icon={icon ?? undefined}
        label={icon ? label : `${emoji} ${label}`}
        selected={key === value}
        disabled={disabled && key !== saving}
        saving={key === saving}
        onPress={() => disabled || onPick(key)}
      />
    )
  })
  return edge === undefined ? <ChipRow>{chips}</ChipRow> : <ScrollRow edge={edge}>{chips}</ScrollRow>
}
