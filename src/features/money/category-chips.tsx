import { Chip, ChipRow } from '@/ui/screen-kit'
import { categoryIcon, type MoneyCategory } from './categories'

type Props = {
  /** In the order in which they are shown. */
  categories: readonly MoneyCategory[]
  value: string | null
  onPick: (key: string) => void
  disabled?: boolean
  /** The one whose tap is being saved. */
  saving?: string | null
}

export const CategoryChips = ({ categories, value, onPick, disabled, saving }: Props) => (
  <ChipRow>
    {categories.map(({ key, label, emoji }) => {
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
    })}
  </ChipRow>
)
