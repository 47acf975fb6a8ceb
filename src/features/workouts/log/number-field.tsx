import { type ComponentProps, useState } from 'react'
import { StyleSheet } from 'react-native'
import { useNotebook } from '@/core/look/notebook'
import { onlyDigits, onlyFigure } from '@/core/numbers'
import { TextBox } from '@/ui/screen-kit'

type Props = {
  ref?: ComponentProps<typeof TextBox>['ref']
  /** For a screen reader: "Set 2 reps". */
  label: string
  value: number | null
  /** The ghost's value, or what belongs here. */
  placeholder: string
  most: number
  decimal?: boolean
  onChange: (value: number | null) => void
}

const numberIn = (typed: string) => (/\d/.test(typed) ? Number(typed) : null)

/** A small box for a number. While it is typed the words stay as they are: "62." becomes 62.5. */
export function NumberField({ ref, label, value, placeholder, most, decimal = false, onChange }: Props) {
  const look = useNotebook()
  const [typed, setTyped] = useState('')
  const type = (text: string) => {
    const digits = decimal ? onlyFigure(text).replace(',', '.') : onlyDigits(text)
    const number = numberIn(digits)
    // A second point makes no number.
    if (Number.isNaN(number)) return
    setTyped(digits)
    onChange(number === null ? null : Math.min(most, number))
  }
  return (
    <TextBox
      ref={ref}
      aria-label={label}
      value={numberIn(typed) === value ? typed : String(value ?? '')}
      onChangeText={type}
      onBlur={() => setTyped('')}
      placeholder={placeholder}
      placeholderTextColor={look.inkFaint}
      keyboardType={decimal ? 'decimal-pad' : 'number-pad'}
      selectTextOnFocus
      maxLength={8}
      maxFontSizeMultiplier={1.2}
      style={[styles.box, decimal && styles.wide]}
    />
  )
}

const styles = StyleSheet.create({
  box: { flex: 1, paddingHorizontal: 2, fontSize: 15, textAlign: 'center', fontVariant: ['tabular-nums'] },
  wide: { flex: 1.4 },
})
