/*
 * Draws the switches for what goes into the day page, two more for cards on Today, and the dates
 * that were skipped as memories. One useDaySettings call in DayPageSettings holds the state, and
 * SkippedDays gets that same object, so both work on one copy. Its state decides what is drawn:
 * nothing for 'missing', a skeleton for 'loading', a retry inside the card for 'failed', and the
 * switches otherwise. Each change goes straight to day.choose or day.bringBack.
 */
import { StyleSheet, View } from 'react-native'
import { dayKinds } from '@/core/day/day-lines'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { dayName } from '@/features/journal/photos/photo-rules'
import { Card, Rule, SkeletonCard, SwitchRow } from '@/ui/notebook-kit'
import { cardsAt } from '@/ui/placed-cards'
import { Pressable } from '@/ui/pressable'
import { ErrorLine, SectionLabel } from '@/ui/screen-kit'
import { LoadError } from '@/ui/states'
import { useDaySettings } from './use-day-settings'

const NOT_SAVED = "That didn't save. Try again."

/** About as high as the card will be, so that nothing below it jumps under a finger. */
const ROW = 44
/**
 * Everything in the card except the rows per kind. With five kinds the skeleton is 44 * 5 + 270 =
 * 490 high.
 */
const BESIDE_ROWS = 270

/** What files into the person's days, and what Today may suggest. */
export function DayPageSettings({ uid }: { uid: string }) {
  const look = useNotebook()
  const day = useDaySettings(uid)
  // A switch for a card is drawn only where Today has that card, so nobody sets something that
  // can't appear.
  const cards = cardsAt('today')
  const { state, settings } = day
  // This leaves out the heading too, not only the card.
  if (state === 'missing') return null
  if (state === 'loading') {
    return (
      <>
        <SectionLabel text="Your day page" />
        <SkeletonCard height={ROW * dayKinds().length + BESIDE_ROWS} />
      </>
    )
  }
  // Not offered and hidden differ: a kind in notOffered gets no row, while one in hidden_kinds
  // keeps its row with the switch off. The stored list names what is off, so a kind it doesn't
  // mention reads as on.
  const offered = dayKinds().filter(({ kind }) => !day.notOffered.includes(kind))
  return (
    <>
      <SectionLabel text="Your day page" />
      <Card>
        <Text style={face(look, 'regular', 14, { color: look.inkSoft, lineHeight: 20, marginBottom: 10 })}>
          What you do in Wendlow files into each day, only for you. Turn off anything you would rather not see there.
        </Text>
        {state === 'failed' ? (
          <LoadError compact title="Couldn't load your day page settings" onRetry={day.read} />
        ) : (
          <>
            {offered.map(({ kind, label }) => (
              <SwitchRow
                key={kind}
                title={label}
                value={!settings.hidden_kinds.includes(kind)}
                onChange={(on) => day.choose(kind, on)}
              />
            ))}
            {cards.suggestion && (
              <>
                <Rule />
                <SwitchRow
                  title="Suggestions on Today"
                  line="One gentle idea on some days, based on how you feel."
                  value={settings.suggestions}
                  onChange={(on) => day.choose('suggestions', on)}
                />
              </>
            )}
            {cards.support && (
              <>
                <Rule />
                <SwitchRow
                  title="Support card on hard days"
                  line="People to talk to, on days your check ins or pages look heavy."
                  value={settings.support_card}
                  onChange={(on) => day.choose('support_card', on)}
                />
              </>
            )}
            <ErrorLine text={day.saveFailed ? NOT_SAVED : null} />
            <SkippedDays day={day} />
          </>
        )}
      </Card>
    </>
  )
}

/** The days that never come back as a memory, until they are asked to. */
function SkippedDays({ day }: { day: ReturnType<typeof useDaySettings> }) {
  const look = useNotebook()
  // Without this, the rule and the heading would stand over an empty list.
  if (day.skipped.length === 0) return null
  return (
    <>
      <Rule />
      <Text style={face(look, 'semibold', 15, { lineHeight: 21 })}>Days kept out of On this day</Text>
      {day.skipped.map((date) => {
        // The date is written once and used twice: on the row and in the button's label, where it
        // tells several "Bring back" buttons apart for a screen reader.
        const written = dayName(date, true)
        // Busy is asked per date, so one request blocks its own button and leaves the other rows
        // usable.
        return (
          <View key={date} style={styles.skipped}>
            <Text style={face(look, 'regular', 14.5, { flex: 1, lineHeight: 20 })}>{written}</Text>
            <Pressable
              role="button"
              aria-label={`Bring back ${written}`}
              hitSlop={{ top: 4, bottom: 4, left: 8, right: 8 }}
              aria-busy={day.isBringing(date)}
              disabled={day.isBringing(date)}
              onPress={() => day.bringBack(date)}
              style={({ pressed }) => [styles.bring, (pressed || day.isBringing(date)) && styles.pressed]}
            >
              <Text style={face(look, 'semibold', 14, { color: look.amberText, lineHeight: 20 })}>Bring back</Text>
            </Pressable>
          </View>
        )
      })}
      <ErrorLine text={day.bringError} />
    </>
  )
}

/**
 * The button is 36 high and its hitSlop adds 4 above and 4 below, which makes the full 44 of the
 * row touchable.
 */
const styles = StyleSheet.create({
  skipped: { minHeight: 44, flexDirection: 'row', alignItems: 'center', gap: 12 },
  bring: { minHeight: 36, justifyContent: 'center' },
  pressed: { opacity: 0.6 },
})
