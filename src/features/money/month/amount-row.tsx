import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { Pressable } from '@/ui/pressable'
import { Hideable } from '../hideable'
import type { Amounts } from '../use-amounts'

type Props = {
  amounts: Amounts
  /** As it is written. */
  amount: string
  /** What a screen reader says of the row. The amount isn't in it while it is masked. */
  label: string
  selected?: boolean
  onPress?: () => void
  children: ReactNode
}

/** A row with its amount at the end. Masked, the amount is a button of its own beside the one that the row is. */
export function AmountRow({ amounts, amount, label, selected, onPress, children }: Props) {
  const look = useNotebook()
  const written = (
    <Text style={face(look, 'semibold', 15, { lineHeight: 21, fontVariant: ['tabular-nums'] })}>{amount}</Text>
  )
  const content = (
    <>
      <View style={styles.words}>{children}</View>
      {!amounts.masked && written}
    </>
  )
  return (
    <View style={styles.row}>
      {onPress ? (
        <Pressable
          role="button"
          aria-label={label}
          aria-selected={selected}
          hitSlop={{ top: 4, bottom: 4 }}
          onPress={onPress}
          style={({ pressed }) => [styles.press, pressed && styles.pressed]}
        >
          {content}
        </Pressable>
      ) : (
        <View style={styles.press}>{content}</View>
      )}
      {amounts.masked && <Hideable amounts={amounts}>{written}</Hideable>}
    </View>
  )
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', gap: 12 },
  press: { flex: 1, minHeight: 40, flexDirection: 'row', alignItems: 'center', gap: 12, borderRadius: 8 },
  pressed: { opacity: 0.7 },
  words: { flex: 1, flexDirection: 'row', alignItems: 'center', gap: 12 },
})
