import { StyleSheet, View } from 'react-native'
import { within } from '@/core/cut-text'
import { mondayOf, shiftDay } from '@/core/days'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { laterDay } from '@/features/habit-rows/streak-rules'
import type { Plan } from '@/features/plan-rows/plans-store'
import { WeekSteps } from '@/features/plans/steps/week-steps'
import { useFontScale } from '@/platform/text-size'
import { tap } from '@/ui/haptics'
import { Card, Chip, TickBox } from '@/ui/notebook-kit'
import { Pressable } from '@/ui/pressable'
import { ChipRow, OtherVersion, Soft, TextBox } from '@/ui/screen-kit'
import { MAX_LINE, MAX_NOTE } from '../review-store'
import type { MyGoal } from '../team-notes'
import { changeGoal, goalAnswer, linesOver, planAnswer } from './form'
import { TimeCard } from './time-card'
import type { Review } from './use-review'

/** One plan to hold on to, a note to oneself, and when the next review comes. */
export function NextStep({ review }: { review: Review }) {
  const { active, form, week, day } = review
  const focus = active.find(({ id }) => id === form.focusPlanId)
  return (
    <>
      {active.length > 0 && <FocusCard review={review} />}
      {focus && focus.role !== 'buddy' && (
        <WeekSteps
          key={focus.id}
          target={{ parent: { kind: 'plan', id: focus.id }, title: focus.title }}
          // A review that is ended late plans no week that has passed.
          weekStart={laterDay(shiftDay(week, 7), mondayOf(day))}
          saveLabel="Save these steps"
        />
      )}
      <NoteCard review={review} />
      <OtherVersion
        form={review.words}
        action={review.action}
        says={{
          focusPlanId: (id) => active.find((plan) => plan.id === id)?.title ?? '',
          focusIfThen: true,
          note: true,
        }}
      />
      {review.led.map((plan) => (
        <OtherLines key={plan.id} plan={plan} review={review} />
      ))}
      <TimeCard uid={review.uid} />
    </>
  )
}

/** What was written on a plan elsewhere since its lines were typed here: "Save the week" writes over nothing unseen. */
function OtherLines({ plan, review }: { plan: Plan; review: Review }) {
  const { value, elsewhere, settle } = linesOver(review.form, plan)
  return (
    <OtherVersion
      form={{ value, elsewhere, ready: true, settle: (chosen) => review.change(settle(chosen)) }}
      action={review.action}
      by={plan.memberCount > 1 ? 'somebody else' : 'another phone'}
      says={{ ifThen: within(plan.title), obstacle: `${within(plan.title)}, if it gets hard` }}
    />
  )
}

function Heading({ text }: { text: string }) {
  const look = useNotebook()
  return (
    <Text role="heading" aria-level={2} style={face(look, 'bold', 16, { lineHeight: 22 })}>
      {text}
    </Text>
  )
}

function FocusCard({ review: { active, form, change } }: { review: Review }) {
  const { focusPlanId, focusIfThen } = form
  const words = focusIfThen.trim()
  /** As it was typed a step before, where it was, or emptied there. */
  const lineOf = ({ id, ifThen }: Plan) => {
    const { choice, ifThen: typed } = planAnswer(form, id)
    return ((choice === 'change' ? typed : null) ?? ifThen ?? '').trim()
  }
  const isTyped = words !== '' && !active.some((plan) => lineOf(plan) === words)
  return (
    <Card style={styles.card}>
      <Heading text="One plan to focus on (optional)" />
      <ChipRow>
        {active.map((plan) => (
          <Chip
            key={plan.id}
            oneLine
            label={plan.title}
            selected={plan.id === focusPlanId}
            onPress={() =>
              change(
                plan.id === focusPlanId
                  ? { focusPlanId: null }
                  : { focusPlanId: plan.id, focusIfThen: isTyped ? focusIfThen : lineOf(plan) },
              )
            }
            style={styles.plan}
          />
        ))}
      </ChipRow>
      {active.some(({ id }) => id === focusPlanId) && (
        <TextBox
          multiline
          submitBehavior="blurAndSubmit"
          aria-label="When, then"
          placeholder="When I ___, I will ___"
          maxLength={MAX_LINE}
          value={focusIfThen}
          onChangeText={(text) => change({ focusIfThen: text.replaceAll('\n', ' ') })}
        />
      )}
    </Card>
  )
}

function NoteCard({ review }: { review: Review }) {
  const fontScale = useFontScale()
  const { form, change, goals } = review
  return (
    <Card style={styles.card}>
      <Heading text="A note to yourself" />
      <TextBox
        multiline
        aria-label="A note to yourself"
        placeholder="What you want to remember from this week"
        maxLength={MAX_NOTE}
        value={form.note}
        onChangeText={(note) => change({ note })}
        style={{ minHeight: 110 * fontScale }}
      />
      {form.note.trim() !== '' && goals.map((goal) => <ShareRow key={goal.id} goal={goal} review={review} />)}
    </Card>
  )
}

/** Offers the note to a team goal, beside what the person has written there. */
function ShareRow({ goal: { id, title, note }, review }: { goal: MyGoal; review: Review }) {
  const { form, change, week, day } = review
  const look = useNotebook()
  const { share, mode } = goalAnswer(form, id)
  const label = `Also post it as your note for ${week === mondayOf(day) ? 'this' : 'that'} week on ${title}`
  const toggle = () => {
    tap()
    change(changeGoal(form, id, { share: !share }))
  }
  return (
    <View style={styles.share}>
      <View style={styles.tick}>
        <TickBox label={label} state={share ? 'done' : 'todo'} onPress={toggle} />
        <Pressable aria-hidden tabIndex={-1} onPress={toggle} style={styles.label}>
          <Text style={face(look, 'medium', 14, { lineHeight: 20 })}>{label}</Text>
        </Pressable>
      </View>
      {share && note && (
        <>
          <Text numberOfLines={3} style={face(look, 'regular', 13.5, { color: look.inkSoft, lineHeight: 19 })}>
            {`You already posted there: “${note.content}”`}
          </Text>
          {note.onlyMe && <Soft size={13.5} text="Only you can see this note." />}
          <ChipRow>
            <Chip
              label="Add to it"
              selected={mode === 'add'}
              onPress={() => change(changeGoal(form, id, { mode: 'add' }))}
            />
            <Chip
              label="Replace it"
              selected={mode === 'replace'}
              onPress={() => change(changeGoal(form, id, { mode: 'replace' }))}
            />
          </ChipRow>
        </>
      )}
    </View>
  )
}

const styles = StyleSheet.create({
  card: { gap: 12 },
  plan: { maxWidth: 240 },
  share: { gap: 8 },
  tick: { flexDirection: 'row', alignItems: 'center', gap: 10 },
  label: { flex: 1, minHeight: 44, justifyContent: 'center' },
})
