/*
 * Shows the day's numbers as a card that folds open, with typed fields, step buttons, quick times
 * and suggestion chips. The texts live in the page's state: fields, buttons and quick times send a
 * partial change up through onChange, which merges it and hands it to page.edit, and the new state
 * comes back down as props. Suggestions are the card's own state, loaded by useSuggestions while
 * the card may still be closed. Nothing is checked here; texts go into the page as typed or as
 * number-rules builds them.
 */
import { useEffect, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { face, kicker, useNotebook } from '@/core/look/notebook'
import { Text, TextInput } from '@/core/look/text'
import { useShowCalories } from '@/features/health/use-show-calories'
import { moodValence } from '@/features/moods/mood-rules'
import { tap } from '@/ui/haptics'
import { Icon, type IconName } from '@/ui/icon'
import { Card } from '@/ui/notebook/card'
import { Chip } from '@/ui/notebook/chip'
import { Pressable } from '@/ui/pressable'
import { exampleFace, exampleInk } from '@/ui/screen/text-box'
import { ChipRow } from '@/ui/screen-kit'
import { useOnceStill } from '@/ui/use-once-still'
import type { TypedNumbers } from '../page-store'
import { AMOUNTS, type AmountField, fillEmpty, fillsSomething, stepValue, TIMES, type TimeField } from './number-rules'
import { type NumberSuggestion, suggestNumbers } from './number-suggestions'
import type { PageEditor } from './page-editor'
import type { PageState } from './page-state'

/**
 * Locked makes the fields read-only and takes away chips, quick times and step buttons.
 */
type Props = { page: PageEditor; state: PageState; locked: boolean }

/** Nine optional numbers of the day. */
export function NumbersCard({ page, state, locked }: Props) {
  const look = useNotebook()
  // Open or closed is kept in the page's state and not in the card, so it lasts as long as that
  // state does.
  const { numbersOpen: isOpen } = state
  // Asked for before the card opens: whoever hides calories doesn't see them flash up.
  const calories = useShowCalories(page.userId).shows
  // On a low or rough mood no weight is read or offered. When the mood crosses that border, the
  // suggestions load again.
  const valence = moodValence(state.mood)
  // So are these, or they would push the numbers away from under the finger.
  const suggestions = useSuggestions(page, state.loaded, valence !== 'low' && valence !== 'rough')
  return (
    <Card style={styles.card}>
      <Pressable
        role="button"
        aria-expanded={isOpen}
        hitSlop={16}
        onPress={() => {
          tap()
          page.show({ numbersOpen: !isOpen })
        }}
        style={styles.head}
      >
        <Icon name="stats-chart-outline" size={18} color={look.inkSoft} />
        <View style={styles.words}>
          <Text style={face(look, 'semibold', 15, { flexShrink: 1, lineHeight: 21 })}>The day in numbers</Text>
          <Text style={face(look, 'regular', 13, { color: look.inkSoft })}>optional</Text>
        </View>
        <Icon name={isOpen ? 'chevron-up' : 'chevron-down'} size={16} color={look.inkFaint} />
      </Pressable>
      {isOpen && <Numbers page={page} state={state} locked={locked} calories={calories} suggestions={suggestions} />}
    </Card>
  )
}

/**
 * The type follows the hook's return value, so the pair of list and take function is declared in
 * one place.
 */
type NumbersProps = Props & { calories: boolean; suggestions: ReturnType<typeof useSuggestions> }

function Numbers({ page, state, locked, calories, suggestions: [suggestions, take] }: NumbersProps) {
  const look = useNotebook()
  const { numbers } = state
  // Merges into the page's state at the moment of the call and not into the rendered numbers. Two
  // changes before the next render would otherwise undo each other.
  const change = (next: Partial<TypedNumbers>) => page.edit({ numbers: { ...page.state().numbers, ...next } })
  // A chip drops out once each field that it could fill has text, be it typed or from another
  // chip.
  const useful = useOnceStill(suggestions.filter(({ values }) => fillsSomething(numbers, values)))
  // What the amount and the time tiles have in common.
  const field = { locked, onChange: change }
  return (
    <View style={styles.body}>
      {!locked && useful.length > 0 && (
        <ChipRow>
          {useful.map((suggestion) => (
            <Chip
              key={suggestion.key}
              small
              icon="sparkles-outline"
              label={suggestion.label}
              onPress={() => {
                // Only empty fields are filled. With a bedtime typed, the sleep chip adds just the
                // hours and the wake-up time.
                page.edit({ numbers: fillEmpty(numbers, suggestion.values) })
                // A used chip goes for good from this list, even if its fields are emptied again.
                take(suggestion)
              }}
            />
          ))}
        </ChipRow>
      )}
      <View style={styles.tiles}>
        {AMOUNTS.filter(({ key }) => key !== 'calories' || calories).map((amount) => (
          <AmountTile key={amount.key} amount={amount} text={numbers[amount.key]} {...field} />
        ))}
        {TIMES.map((time) => (
          <TimeTile key={time.key} time={time} text={numbers[time.key]} {...field} />
        ))}
      </View>
      {!locked &&
        TIMES.filter(({ key }) => !numbers[key].trim()).map(({ key, label, quick }) => (
          <View key={key} style={styles.quick}>
            <Text style={face(look, 'medium', 13, { color: look.inkSoft, lineHeight: 18 })}>{label}</Text>
            <ChipRow>
              {quick.map((time) => (
                <Chip key={time} small label={time} onPress={() => change({ [key]: time })} />
              ))}
            </ChipRow>
          </View>
        ))}
    </View>
  )
}

/**
 * Holds the suggestions for one page and gives them back with a function that removes one by its
 * key.
 */
function useSuggestions({ userId, date }: PageEditor, loaded: boolean, weight: boolean) {
  const [suggestions, setSuggestions] = useState<NumberSuggestion[]>([])
  useEffect(() => {
    // Waits for the page to load, so nothing is looked up while its mood and numbers are still
    // unknown.
    if (!loaded || !userId) return
    // Belongs to this run of the effect alone. An answer that comes after the date, the person or
    // the weight choice has changed is dropped, or it would replace the suggestions of the new
    // page.
    let over = false
    // The former list stays until the new one arrives. A failure leaves it as it is, without a
    // message.
    suggestNumbers(userId, date, { weight }).then(
      (found) => over || setSuggestions(found),
      () => {},
    )
    return () => {
      over = true
    }
  }, [userId, date, loaded, weight])
  // Removes the chip from the list only. When the effect runs again, the same suggestion can come
  // back if it still fills something.
  const take = ({ key }: NumberSuggestion) => setSuggestions(suggestions.filter((other) => other.key !== key))
  // Without as const the type would be an array of either, and the caller could not take the pair
  // apart by position.
  return [suggestions, take] as const
}

/**
 * A field sends only its own key, and the receiver merges it with the rest.
 */
type FieldProps = { text: string; locked: boolean; onChange: (next: Partial<TypedNumbers>) => void }

function AmountTile({ amount, text, locked, onChange }: FieldProps & { amount: AmountField }) {
  const look = useNotebook()
  const { key, label, unit, spoken, start } = amount
  // Works from the text as rendered; stepValue does the rounding and the limits and gives text
  // again.
  const step = (direction: 1 | -1) => {
    tap()
    onChange({ [key]: stepValue(text, direction, amount) })
  }
  // Weight has no start value, so its buttons appear once something is typed. The other amounts
  // have them from the beginning, where the first press gives the start value.
  const steps = !locked && (start !== undefined || text.trim() !== '')
  return (
    <Tile label={label}>
      <View style={styles.value}>
        <NumberField field={amount} text={text} locked={locked} onChange={onChange} keyboardType="decimal-pad" />
        <Text style={face(look, 'regular', 11, { color: look.inkSoft })}>{unit}</Text>
      </View>
      <View style={styles.steps}>
        {steps && <StepButton icon="remove" label={`Less ${spoken}`} onPress={() => step(-1)} />}
        {steps && <StepButton icon="add" label={`More ${spoken}`} onPress={() => step(1)} />}
      </View>
    </Tile>
  )
}

/**
 * Passes the text, the lock and the change function straight on. A time has no unit, no steps and
 * no number keyboard.
 */
const TimeTile = ({ time, ...field }: FieldProps & { time: TimeField }) => (
  <Tile label={time.label}>
    <View style={styles.value}>
      <NumberField field={time} {...field} />
    </View>
  </Tile>
)

function Tile({ label, children }: { label: string; children: React.ReactNode }) {
  const look = useNotebook()
  return (
    <View style={[styles.tile, { backgroundColor: look.page, borderColor: look.line }]}>
      <Text style={[kicker(look), styles.label]}>{label}</Text>
      {children}
    </View>
  )
}

/**
 * Amounts and times share key, label and example, which is all that the field reads, so one
 * component serves both.
 */
type NumberFieldProps = FieldProps & { field: AmountField | TimeField; keyboardType?: 'decimal-pad' }

/**
 * The raw text is kept on each keystroke. Turning it into a number here would lose half-typed
 * input: "7." would jump back to "7" before the decimal is typed.
 */
function NumberField({ field: { key, label, example }, text, locked, onChange, keyboardType }: NumberFieldProps) {
  const look = useNotebook()
  return (
    <TextInput
      aria-label={label}
      value={text}
      onChangeText={(value) => onChange({ [key]: value })}
      editable={!locked}
      placeholder={example}
      placeholderTextColor={exampleInk(look)}
      selectionColor={look.amber}
      keyboardType={keyboardType}
      style={[text ? face(look, 'semibold', 16) : exampleFace(look), styles.input]}
    />
  )
}

/**
 * The button shows only an icon, so the label is its name for screen readers. The larger touch
 * area grows up and down but not sideways, where its neighbour lies.
 */
function StepButton({ icon, label, onPress }: { icon: IconName; label: string; onPress: () => void }) {
  const look = useNotebook()
  return (
    <Pressable
      role="button"
      aria-label={label}
      hitSlop={{ top: 6, bottom: 8 }}
      onPress={onPress}
      style={({ pressed }) => [
        styles.step,
        { borderColor: look.lineStrong },
        pressed && { backgroundColor: look.raised },
      ]}
    >
      <Icon name={icon} size={16} color={look.ink} />
    </Pressable>
  )
}

/**
 * Tiles start at 30% and grow, so three fit in a row and a shorter last row fills the width. With
 * a least width of 88 and gaps of 8, three need 280; below that they wrap to two. The steps row
 * keeps 30 in height without buttons, so the weight tile doesn't jump when they appear.
 */
const styles = StyleSheet.create({
  card: { marginTop: 18 },
  head: { flexDirection: 'row', alignItems: 'center', gap: 10 },
  words: {
    flex: 1,
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignItems: 'center',
    justifyContent: 'space-between',
    columnGap: 10,
  },
  body: { marginTop: 16, gap: 14 },
  tiles: { flexDirection: 'row', flexWrap: 'wrap', gap: 8 },
  tile: { flexBasis: '30%', flexGrow: 1, minWidth: 88, borderWidth: 1, borderRadius: 12, padding: 8 },
  label: { fontSize: 10, letterSpacing: 0, lineHeight: 14 },
  value: { flexDirection: 'row', alignItems: 'center', gap: 4, marginTop: 2 },
  input: { flex: 1, minWidth: 0, minHeight: 32, padding: 0 },
  steps: { flexDirection: 'row', gap: 6, minHeight: 30, marginTop: 'auto' },
  step: { flex: 1, height: 30, alignItems: 'center', justifyContent: 'center', borderWidth: 1, borderRadius: 9 },
  quick: { gap: 8 },
})
