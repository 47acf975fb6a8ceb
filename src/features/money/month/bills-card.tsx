import { StyleSheet, View } from 'react-native'
import { dayWord } from '@/core/days'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { hasPath } from '@/core/paths'
import { Card, CardHead, Rule } from '@/ui/notebook-kit'
import { Pressable } from '@/ui/pressable'
import { go, Soft } from '@/ui/screen-kit'
import type { Amounts } from '../use-amounts'
import type { BillShare } from './bill-shares'

type Props = { bills: BillShare[]; today: string; amounts: Amounts }

/** One's own parts of the bills that circles keep. A row leads to its circle, so its amount is no button while masked. */
export const BillsCard = ({ bills, today, amounts }: Props) => (
  <Card>
    <CardHead title="Circle bills" />
    <Soft size={13.5} text="Your share of bills in your circles. Not added to your own spending above." />
    {bills.map((bill) => (
      <View key={bill.billId}>
        <Rule />
        <BillRow bill={bill} today={today} share={amounts.write(bill.shareMinor, bill.currency)} />
      </View>
    ))}
  </Card>
)

function BillRow({ bill, today, share }: { bill: BillShare; today: string; share: string }) {
  const look = useNotebook()
  const { title, circleId, circleName, localDate, paidByMe, settled } = bill
  const path = `/circle/${encodeURIComponent(circleId)}`
  const state = paidByMe ? 'You paid' : settled ? 'Settled' : ''
  const day = dayWord(localDate, today)
  return (
    <Pressable
      role="button"
      aria-label={[title, circleName, `your share ${share}`, day, state].filter(Boolean).join(', ')}
      disabled={!hasPath(path)}
      hitSlop={{ top: 6, bottom: 6 }}
      onPress={() => go(path)}
      style={({ pressed }) => pressed && styles.pressed}
    >
      <View style={styles.row}>
        <Text numberOfLines={1} style={face(look, 'semibold', 15, { ...styles.title, lineHeight: 21 })}>
          {title}
        </Text>
        <Text style={face(look, 'semibold', 15, { lineHeight: 21, fontVariant: ['tabular-nums'] })}>{share}</Text>
      </View>
      <Soft size={13} text={[circleName, day, state].filter(Boolean).join(' · ')} />
    </Pressable>
  )
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', gap: 12 },
  title: { flex: 1 },
  pressed: { opacity: 0.7 },
})
