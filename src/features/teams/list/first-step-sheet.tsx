import { useState } from 'react'
import { StyleSheet } from 'react-native'
import { useChanges } from '@/core/data/use-changes'
import { useToday } from '@/core/day/use-today'
import { mondayOf } from '@/core/days'
import { uuidv4 } from '@/core/ids'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { cleanBody, STEP_MAX } from '@/features/week-steps/step-rules'
import { saveWeekSteps } from '@/features/week-steps/steps-store'
import { dayChoices, inWeek } from '@/features/week-steps/week-words'
import { ButtonRow } from '@/ui/foot'
import { Sheet } from '@/ui/motion-kit'
import { Chip, PrintedButton, QuietButton } from '@/ui/notebook-kit'
import { ChipRow, Field, Soft, useAction } from '@/ui/screen-kit'
import { whyKey } from '../closing/vision-why'
import { whoReads } from '../closing-rules'
import { MAX_WHY, saveVisionWhy } from '../team-store'

export type NewGoal = { id: string; title: string; isPublic: boolean }
type Props = {
  /** The goal that was just made; null: the sheet is closed. */
  vision: NewGoal | null
  uid: string
  onClose: () => void
  /** Leads on to the goal. */
  onDone: (vision: NewGoal) => void
}

const begin = (vision: NewGoal | null) => ({
  visionId: vision?.id,
  stepId: uuidv4(),
  body: '',
  day: null as string | null,
})

/** Asks for one small step toward a new goal, and why it matters. */
export function FirstStepSheet({ vision, uid, onClose, onDone }: Props) {
  const look = useNotebook()
  const today = useToday()
  const monday = mondayOf(today)
  const action = useAction({ shown: vision !== null })
  const [form, setForm] = useState(() => begin(vision))
  if (vision && form.visionId !== vision.id) setForm(begin(vision))
  // The goal's page begins with what wasn't saved here.
  const reason = useChanges(whyKey(uid, vision?.id ?? ''), { why: '' })
  const { why } = reason.value
  const busy = action.busy !== null
  const body = cleanBody(form.body)
  const change = (part: Partial<typeof form>) => {
    action.say(null)
    setForm({ ...form, ...part })
  }

  const write = async (visionId: string) => {
    const saved = await saveWeekSteps([
      {
        id: form.stepId,
        user_id: uid,
        vision_id: visionId,
        body,
        week_start: monday,
        created_on: today,
        plan_id: null,
        team_task_id: null,
        carried_from: null,
        let_go_on: null,
        sort_order: 0,
        // Midnight may have begun another week since the day was chosen.
        planned_day: inWeek(form.day, monday) ? form.day : null,
      },
    ])
    if (saved.state !== 'ready') return saved
    if (!why.trim()) return true
    if ((await reason.save((_changes, seen) => saveVisionWhy(visionId, why, seen))).state === 'ready') return true
    return "Your step is saved. The why didn't save: try again, or tap Later and add it on the team goal's page."
  }
  const leave = () => {
    if (!vision || busy) return
    action.say(null)
    onClose()
    onDone(vision)
  }
  const save = () => {
    if (vision && body) void action.run('save', () => write(vision.id), { close: onClose, open: () => onDone(vision) })
  }

  const days = dayChoices(monday, today)
  const isToday = ({ date }: (typeof days)[number]) => date === today
  return (
    <Sheet
      visible={vision !== null}
      // What was written isn't lost by a touch beside the sheet.
      onClose={body ? save : leave}
      error={action.error}
      foot={
        <ButtonRow>
          <QuietButton label="Later" disabled={busy} onPress={leave} />
          <PrintedButton label="Add to this week" icon="checkmark" disabled={!body} loading={busy} onPress={save} />
        </ButtonRow>
      }
    >
      <Text role="heading" aria-level={2} numberOfLines={2} style={face(look, 'bold', 21, styles.title)}>
        {`A first step for ${vision?.title}`}
      </Text>
      <Field
        label="What is one small thing you can do this week?"
        aria-label="Your first step"
        placeholder="Call the gym and ask about classes"
        maxLength={STEP_MAX}
        value={form.body}
        onChangeText={(text) => change({ body: text })}
      />
      <ChipRow style={styles.days}>
        {[...days.filter(isToday), ...days.filter((day) => !isToday(day))].map(({ label, date }) => (
          <Chip key={label} label={label} selected={date === form.day} onPress={() => change({ day: date })} />
        ))}
      </ChipRow>
      <Field
        multiline
        label="Why does this matter to you? (optional)"
        aria-label="Why it matters"
        placeholder="In your own words"
        maxLength={MAX_WHY}
        value={why}
        onChangeText={(text) => {
          action.say(null)
          reason.change({ why: text })
        }}
        style={styles.why}
      />
      <Soft size={13} text={whoReads(vision?.isPublic)} />
    </Sheet>
  )
}

const styles = StyleSheet.create({
  title: { lineHeight: 26, letterSpacing: -0.4, marginBottom: 16 },
  days: { marginBottom: 18 },
  why: { marginBottom: 6 },
})
