/*
 * Draws the form for a new plan as a column of cards, all fed by one state object. The cards keep
 * nothing themselves: they read `form` and hand `change` just the fields that a press or a
 * keystroke alters. Text is tidied on the way there, while whether the whole form is acceptable is
 * decided by the rules in form-rules. The goal card also depends on how loading the goals went,
 * and may be absent.
 */
import { StyleSheet, View } from 'react-native'
import { cutText } from '@/core/cut-text'
import { useT } from '@/core/look/texts'
import { onlyDigits, plainDigits } from '@/core/numbers'
import { PLAN_TYPE_LOOK, PLAN_TYPES } from '@/features/plan-rows/plan-looks'
import { Card, Chip } from '@/ui/notebook-kit'
import { ChipRow, Field, ScrollRow, Soft } from '@/ui/screen-kit'
import { LoadError } from '@/ui/states'
import { MAX, startDays, startText, templateOf } from './form-rules'
import { HabitsPart } from './habits-part'
import { Part } from './part'
import type { NewPlanState } from './use-new-plan'

/** The plan in one's own words. */
export const FormStep = ({ state }: { state: NewPlanState }) => (
  <>
    <WordsPart state={state} />
    <TimePart state={state} />
    <GoalPart state={state} />
    <HabitsPart state={state} />
  </>
)

type Props = { state: NewPlanState }

function WordsPart({ state: { form, change } }: Props) {
  const tr = useT()
  const lines = templateOf(form)?.lines
  // The example comes from the template's own texts if it names a set of `lines`, otherwise from
  // the general placeholder of that field.
  const example = (line: 'ifThen' | 'ifHard') =>
    tr(lines ? `plans.tpl.${lines}.${line}` : `plans.field.${line}Placeholder`)
  // The limits stand twice, on the field and in the text handed to `change`, so what the form
  // keeps doesn't rest on the field's limit alone.
  return (
    <Card>
      <Field
        label={tr('plans.field.title')}
        placeholder={tr('plans.field.titlePlaceholder')}
        maxLength={MAX.title}
        value={form.title}
        onChangeText={(title) => change({ title: cutText(title, MAX.title) })}
      />
      <Field
        multiline
        label={tr('plans.field.description')}
        placeholder={tr('plans.field.descriptionPlaceholder')}
        maxLength={MAX.description}
        value={form.description}
        onChangeText={(description) => change({ description: cutText(description, MAX.description) })}
      />
      <Field
        multiline
        label={tr('plans.field.ifThen')}
        placeholder={example('ifThen')}
        maxLength={MAX.line}
        value={form.ifThen}
        onChangeText={(text) => change({ ifThen: lineOf(text) })}
      />
      <Field
        multiline
        label={tr('plans.field.ifHard')}
        placeholder={example('ifHard')}
        maxLength={MAX.line}
        value={form.ifHard}
        onChangeText={(text) => change({ ifHard: lineOf(text) })}
        hint={tr('plans.field.ifHint')}
        style={styles.last}
      />
    </Card>
  )
}

/** A line may be longer than the phone is wide, but stays one. */
const lineOf = (text: string) => cutText(text.replace(/\n+/g, ' '), MAX.line)

function TimePart({ state: { form, change, today } }: Props) {
  const tr = useT()
  // The same function supplies the date in the request, so what is shown here is what will be
  // sent, even if midnight passes while the form is open.
  const start = startText(form, today)
  // Serves both the date field and the chips. Today is stored as null so that it moves along with
  // the calendar. Any other text keeps the day it was chosen on, from which startText tells a date
  // that has since passed from one that was meant to lie in the past: 5 March chosen on the 4th
  // reads as the 9th on 9 March, but 1 March chosen on the 4th stays. A half-typed date is kept as
  // typed, and problemOf reports it.
  const choose = (typed: string) => {
    const text = plainDigits(typed)
    change({ start: text === today ? null : { text, chosenOn: today } })
  }
  // The duration stays text, so the field can be emptied while typing. Three digits still let 0 or
  // 366 through; problemOf holds it to 1 to 365.
  return (
    <Card style={styles.parts}>
      <Part label={tr('plans.field.type')}>
        <ChipRow>
          {PLAN_TYPES.map((type) => (
            <Chip
              key={type}
              icon={PLAN_TYPE_LOOK[type].icon}
              label={PLAN_TYPE_LOOK[type].label}
              selected={type === form.type}
              onPress={() => change({ type })}
            />
          ))}
        </ChipRow>
      </Part>
      <View style={styles.pair}>
        <Field
          label={tr('plans.field.duration')}
          keyboardType="number-pad"
          maxLength={3}
          value={form.days}
          onChangeText={(text) => change({ days: onlyDigits(text).slice(0, 3) })}
          style={styles.half}
        />
        <Field
          label={tr('plans.field.start')}
          placeholder="YYYY-MM-DD"
          maxLength={10}
          value={start}
          onChangeText={choose}
          style={styles.half}
        />
      </View>
      <ChipRow>
        {startDays(today).map(({ key, day }) => (
          <Chip key={key} label={tr(key)} selected={day === start} onPress={() => choose(day)} />
        ))}
      </ChipRow>
    </Card>
  )
}

/** Shown to whoever has a team goal. */
function GoalPart({ state: { form, change, goals, goalsFailed, retryGoals } }: Props) {
  const tr = useT()
  // This has to come before the check for an empty list: a failed load that left no goals would
  // otherwise hide the card, and the retry with it.
  if (goalsFailed) {
    return (
      <Card>
        <LoadError compact title={tr('plans.visionsFailed')} onRetry={retryGoals} />
      </Card>
    )
  }
  // Nothing is changed in the form here, so a visionId it already holds stays and is sent.
  if (goals.length === 0) return null
  // The chip for no goal comes first, which shifts each goal by one: the goal at index 2 is chip
  // 3. Without a goal findIndex gives -1, so `chosen` is 0, the first chip. An id that isn't among
  // the goals also gives 0, but then no chip is marked as selected.
  return (
    <Card>
      <Part label={tr('plans.field.vision')}>
        <Soft size={13} text={tr('plans.field.visionHint')} />
        <ScrollRow label={tr('plans.field.vision')} chosen={1 + goals.findIndex(({ id }) => id === form.visionId)}>
          {[null, ...goals].map((goal) => (
            <Chip
              key={goal?.id ?? 'none'}
              oneLine
              label={goal?.title ?? tr('plans.standalone')}
              icon={goal ? 'flag-outline' : undefined}
              selected={(goal?.id ?? null) === form.visionId}
              onPress={() => change({ visionId: goal?.id ?? null })}
              style={styles.goal}
            />
          ))}
        </ScrollRow>
      </Part>
    </Card>
  )
}

/**
 * The two fields of `pair` stand side by side from a width of 252 (120 + 12 + 120) and share what
 * is left over; on less, the second wraps below the first.
 */
const styles = StyleSheet.create({
  last: { marginBottom: 0 },
  parts: { gap: 16 },
  pair: { flexDirection: 'row', flexWrap: 'wrap', gap: 12 },
  half: { flexGrow: 1, flexBasis: 120, marginBottom: 0 },
  goal: { maxWidth: 220 },
})
