import { ActivityIndicator, StyleSheet, View } from 'react-native'
import { dayNear } from '@/core/days'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { DidIt } from '@/ui/notebook-kit'
import { LinkText, RowError } from '@/ui/screen-kit'
import { Hideable } from '../hideable'
import type { Amounts } from '../use-amounts'
import type { OweRecord } from './owe-rules'

type Props = {
  note: OweRecord
  today: string
  amounts: Amounts
  busy: boolean
  /** Why its last write failed. */
  error: string | null
  /** Settles it, or opens it again, and answers whether that was saved. */
  onSettle: () => Promise<boolean>
  /** Only what is settled can be removed. */
  onRemove?: () => void
}

/** One thing that was lent or borrowed. */
export function OweRow({ note, today, amounts, busy, error, onSettle, onRemove }: Props) {
  const look = useNotebook()
  const { person, settledOn } = note
  const ink = settledOn ? look.inkSoft : look.ink
  const facts = [
    note.direction === 'lent' ? 'You lent' : 'You borrowed',
    dayNear(note.localDate, today),
    ...(settledOn ? [`Settled ${dayNear(settledOn, today)}`] : []),
  ]
  return (
    <View>
      <View style={styles.top}>
        <Text numberOfLines={1} style={face(look, 'semibold', 15, { ...styles.person, color: ink })}>
          {person}
        </Text>
        <Hideable amounts={amounts}>
          <Text style={face(look, 'semibold', 15, { ...styles.amount, color: ink })}>
            {amounts.write(note.amountMinor, note.currency)}
          </Text>
        </Hideable>
      </View>
      <Text numberOfLines={1} style={face(look, 'regular', 13, { color: look.inkSoft, lineHeight: 18 })}>
        {facts.join(' · ')}
      </Text>
      {note.note && (
        <Text numberOfLines={2} style={face(look, 'regular', 14, { ...styles.note, color: ink })}>
          {amounts.words(note.note)}
        </Text>
      )}
      <View style={styles.links}>
        {!settledOn ? (
          <DidIt words="Settled" label={`Settled, ${person}`} state="todo" onPress={onSettle} />
        ) : busy ? (
          <ActivityIndicator size="small" color={look.inkSoft} />
        ) : (
          <>
            <LinkText label="Not settled" spoken={`Not settled, ${person}`} onPress={() => void onSettle()} />
            {onRemove && <LinkText tone="quiet" label="Remove" spoken={`Remove, ${person}`} onPress={onRemove} />}
          </>
        )}
      </View>
      <RowError text={error} />
    </View>
  )
}

const styles = StyleSheet.create({
  top: { flexDirection: 'row', alignItems: 'center', gap: 12 },
  person: { flex: 1, lineHeight: 21 },
  amount: { lineHeight: 21, fontVariant: ['tabular-nums'] },
  note: { marginTop: 4, lineHeight: 20 },
  links: { flexDirection: 'row', alignItems: 'center', gap: 18, minHeight: 34, marginTop: 6 },
})
