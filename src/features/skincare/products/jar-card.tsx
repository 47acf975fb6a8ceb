/*
 * Edits the three facts that decide how long a jar is good: the day it was opened, the months
 * printed on the pack and the printed expiry. Nothing typed here is kept in the card; each tap or
 * keystroke goes up through `onChange` and comes back in `value`. From the same three facts the
 * card works out the shelf life line at its foot, so that line changes along with the form. The
 * one state held here is the month that the day picker shows.
 */
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import Animated from 'react-native-reanimated'
import { useToday } from '@/core/day/use-today'
import { monthOf, parseDay, shiftDay } from '@/core/days'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { rise } from '@/ui/motion-kit'
import { Card } from '@/ui/notebook-kit'
import { Chip, ChipRow, Dialog, ErrorLine, Field, LinkText, MonthGrid, MonthMover, Soft } from '@/ui/screen-kit'
import { shelfLife, shortDate } from '../shelf-rules'
import { parseExpiry } from './form-rules'
import { type FormProps, Part } from './product-cards'

/**
 * A stored number that isn't in this row, say 8, selects no chip but still counts for the shelf
 * life.
 */
const MONTHS = [3, 6, 9, 12, 18, 24, 36]

/**
 * The error belongs to the expiry field and is shown right under it; the form that owns the card
 * decides when there is one.
 */
type Props = FormProps & {
  error: string | null
  /** It came from the To try list a moment ago. */
  justGot?: boolean
}

/** Since when a jar is open, and for how long it is good. */
export function JarCard({ value, onChange, error, justGot = false }: Props) {
  const today = useToday()
  const { openedOn, paoMonths, expiry } = value
  // A half-typed expiry such as "2027-" parses to undefined and counts here as no printed date, so
  // the line rests on the other two facts until the text is a date.
  const life = shelfLife({ openedOn, paoMonths, expiresOn: parseExpiry(expiry) ?? null }, today)
  return (
    <Animated.View entering={rise(1)}>
      <Card style={styles.card}>
        {justGot && <Soft text="It's on your shelf now. Add when you opened it, if you like." />}
        <Opened day={openedOn} today={today} onChange={(day) => onChange({ openedOn: day })} />
        <Part label="Months on the open jar">
          <ChipRow>
            {MONTHS.map((months) => (
              <Chip
                small
                key={months}
                label={`${months}M`}
                selected={months === paoMonths}
                onPress={() => onChange({ paoMonths: months === paoMonths ? null : months })}
              />
            ))}
          </ChipRow>
          <Soft size={13} text="The little open jar symbol on the pack, like 12M." />
        </Part>
        <View>
          <Field
            label="Printed expiry, optional"
            placeholder="2027-05"
            value={expiry}
            onChangeText={(text) => onChange({ expiry: text })}
            autoCapitalize="none"
            autoComplete="off"
            maxLength={10}
            style={styles.field}
          />
          <ErrorLine text={error} />
        </View>
        {life && <Soft text={life.line} />}
      </Card>
    </Animated.View>
  )
}

type OpenedProps = { day: string | null; today: string; onChange: (day: string | null) => void }

/**
 * Days are compared as text, which works because year, month and day stand in that order with
 * leading zeros. With today at 2026-03-02 and the jar opened on 2026-03-01, "A day later" is
 * offered; one tap makes both equal and the link goes, so it can't step into the future.
 */
function Opened({ day, today, onChange }: OpenedProps) {
  const look = useNotebook()
  // The month in the picker, or null while the dialog is shut. One state for both means the dialog
  // can't be open without a month.
  const [month, setMonth] = useState<string | null>(null)
  // Opens on the month of the chosen day, so 2026-03-14 starts at 2026-03; without a day it starts
  // at the current month.
  const pick = () => setMonth(monthOf(day ?? today))
  return (
    <Part label="Opened">
      {day ? (
        <>
          <Text style={face(look, 'semibold', 15, { lineHeight: 20 })}>
            {`Opened ${parseDay(day) ? `${shortDate(day)} ${day.slice(0, 4)}` : day}`}
          </Text>
          <View style={styles.links}>
            <LinkText label="A day earlier" onPress={() => onChange(shiftDay(day, -1))} />
            {day < today && <LinkText label="A day later" onPress={() => onChange(shiftDay(day, 1))} />}
            <LinkText label="Another day" onPress={pick} />
            <LinkText tone="quiet" label="Clear" onPress={() => onChange(null)} />
          </View>
        </>
      ) : (
        <ChipRow>
          <Chip label="Opened today" onPress={() => onChange(today)} />
          <Chip label="Opened yesterday" onPress={() => onChange(shiftDay(today, -1))} />
          <Chip opens label="Another day" onPress={pick} />
        </ChipRow>
      )}
      <Dialog visible={month !== null} title="When did you open it?" onClose={() => setMonth(null)}>
        {month && (
          <>
            <MonthMover value={month} max={monthOf(today)} onChange={setMonth} />
            <MonthGrid
              month={month}
              today={today}
              last={today}
              chosen={day}
              onPick={(picked) => {
                onChange(picked)
                // Null shuts the dialog; the picked day has already gone up to the form.
                setMonth(null)
              }}
            />
          </>
        )}
      </Dialog>
    </Part>
  )
}

const styles = StyleSheet.create({
  card: { gap: 18 },
  field: { marginBottom: 0 },
  links: { flexDirection: 'row', flexWrap: 'wrap', columnGap: 18, rowGap: 12 },
})
