/*
 * Offers to move a photo to another day, first as a quiet button and then as a card that steps one
 * day at a time. The chosen day lives here, while the move itself and its busy state belong to the
 * parent. The card closes on Cancel or once the parent answers that the photo has moved.
 */
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { useToday } from '@/core/day/use-today'
import { shiftDay } from '@/core/days'
import { Card, CardHead, PrintedButton, QuietButton } from '@/ui/notebook-kit'
import { Mover } from '@/ui/screen-kit'
import { dayName } from '../photos/photo-rules'

type Props = {
  day: string
  busy: boolean
  disabled: boolean
  /** Answers whether it is there now. */
  onMove: (day: string) => Promise<boolean>
}

/** Puts a photo on another day, up to today. */
export function MoveCard({ day, busy, disabled, onMove }: Props) {
  const today = useToday()
  // Null means closed. Opening starts at the photo's present day, where "Move it here" stays
  // disabled until another day is chosen.
  const [to, setTo] = useState<string | null>(null)
  if (to === null) {
    return (
      <QuietButton
        label="Move to another day"
        icon="calendar-outline"
        onPress={() => setTo(day)}
        style={styles.button}
      />
    )
  }
  // Days are compared as text, which follows the calendar for dates like 2026-03-05. Once `to`
  // equals today there is no step forward. After a move that answers false the card stays open
  // with its day, ready for another try.
  return (
    <Card>
      <CardHead title="Move to another day" />
      <View style={styles.mover}>
        <Mover
          text={dayName(to, true)}
          back="The day before"
          onBack={() => setTo(shiftDay(to, -1))}
          forward="The day after"
          onForward={() => setTo(shiftDay(to, 1))}
          canForward={to < today}
        />
      </View>
      <View style={styles.buttons}>
        <PrintedButton
          small
          label="Move it here"
          loading={busy}
          disabled={disabled || to === day}
          onPress={async () => (await onMove(to)) && setTo(null)}
          style={styles.middle}
        />
        <QuietButton label="Cancel" disabled={busy} onPress={() => setTo(null)} />
      </View>
    </Card>
  )
}

const styles = StyleSheet.create({
  button: { marginBottom: 10 },
  middle: { alignSelf: 'center' },
  mover: { marginBottom: 12 },
  buttons: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: 10 },
})
