/*
 * Offers the known currencies as chips, the chosen one selected. While disabled, presses are
 * dropped, but the chip being saved isn't drawn as disabled.
 */
import { Chip, ChipRow } from '@/ui/screen-kit'
import { CURRENCIES } from './amounts'

type Props = {
  value: string | null
  onPick: (code: string) => void
  disabled?: boolean
  /** The one whose tap is being saved. */
  saving?: string | null
}

/**
 * A currency whose symbol is its code shows it just once.
 */
export const CurrencyChips = ({ value, onPick, disabled, saving }: Props) => (
  <ChipRow>
    {CURRENCIES.map(({ code, symbol }) => (
      <Chip
        key={code}
        label={symbol === code ? code : `${symbol} ${code}`}
        selected={code === value}
        disabled={disabled && code !== saving}
        saving={code === saving}
        onPress={() => disabled || onPick(code)}
      />
    ))}
  </ChipRow>
)
