import { StyleSheet, View } from 'react-native'
import { face, kicker, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { ErrorLine, TextBox } from '@/ui/screen-kit'
import { currencyOf } from './amounts'

type Props = {
  value: string
  onChangeText: (text: string) => void
  currency: string
  label?: string
  /** For a screen reader, where it should say more than the label. */
  spoken?: string
  editable?: boolean
  error?: string | null
}

/** Where an amount is typed, beside the sign of its currency. */
export function AmountField({ value, onChangeText, currency, label = 'Amount', spoken = label, ...more }: Props) {
  const look = useNotebook()
  return (
    <View style={styles.column}>
      <Text style={[kicker(look), styles.label]}>{label}</Text>
      <View style={styles.row}>
        <Text aria-hidden style={face(look, 'bold', 22, { color: look.inkSoft, lineHeight: 28 })}>
          {currencyOf(currency).symbol}
        </Text>
        <TextBox
          aria-label={spoken}
          value={value}
          onChangeText={onChangeText}
          editable={more.editable}
          placeholder="0"
          keyboardType="decimal-pad"
          maxLength={16}
          style={face(look, 'bold', 22, styles.box)}
        />
      </View>
      <ErrorLine text={more.error} />
    </View>
  )
}

const styles = StyleSheet.create({
  column: { marginBottom: 14 },
  label: { marginBottom: 6 },
  row: { flexDirection: 'row', alignItems: 'center', gap: 10 },
  box: { flex: 1, minHeight: 48, fontVariant: ['tabular-nums'] },
})
