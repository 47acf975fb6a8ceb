import { type Answer, ask } from '@/core/data/answer'
import { backend } from '@/core/data/backend'
import { failureWords } from '@/core/data/failure-words'
import { isoDay } from '@/core/days'
import { setPastStatus } from '@/features/habits/rule-ticks'
import { canBackfill, tickToday } from '@/features/habits/ticks-store'
import { setWeekStepDone } from '@/features/week-steps/steps-store'
import { showDialog } from '@/platform/dialog'
import { warn } from '@/ui/haptics'
import { toast } from '@/ui/motion-kit'

type Linked = {
  kind: 'habit' | 'week_step'
  id: string
  date?: string
  /** Whether the to-do still stands there ticked, once it is known what to ask: nobody is asked where they have gone to since. */
  isStill: () => boolean
  /** Whether somebody has gone on to write in a field: the question waits, or it would take them from there. */
  isWriting: () => boolean
}
const LOOK_AGAIN_MS = 400

/** What is asked, what a "Yes" writes, and what is said where that fails. */
type Question = { title: string; mark: () => Promise<Answer<unknown>>; failed: string }

/**
 * Asks whether the habit or week step that a done to-do was about is done on that day too, where that would change
 * something. Answers whether it was marked just now.
 */
export async function askLinkedKept(uid: string, { kind, id, date, isStill, isWriting }: Linked): Promise<boolean> {
  const today = isoDay(new Date())
  const day = date && date < today ? date : today
  if (!uid || !id) return false
  const question = await (kind === 'habit' ? aboutHabit(uid, id, day, today) : aboutStep(id, day))
  while (question && isStill() && isWriting()) await new Promise((done) => setTimeout(done, LOOK_AGAIN_MS))
  if (question === null || !isStill() || !(await agrees(question.title))) return false
  const marked = await question.mark()
  if (marked.state === 'ready') return true
  warn()
  toast.show({ text: failureWords(marked, question.failed) })
  return false
}

async function aboutHabit(uid: string, habitId: string, date: string, today: string): Promise<Question | null> {
  if (date !== today && !canBackfill(date, today)) return null
  const rows = backend.from('habits').select('name, habit_logs(status)').eq('id', habitId).eq('habit_logs.date', date)
  const habit = await ask(rows.maybeSingle())
  if (habit.state !== 'ready' || !habit.value || habit.value.habit_logs[0]?.status === 'done') return null
  return {
    title: `Mark ${habit.value.name} as kept too?`,
    mark: () =>
      date === today ? tickToday(uid, habitId, today) : setPastStatus({ uid, habitId, date, status: 'done', today }),
    failed: `Couldn't mark ${habit.value.name} as kept. Check your connection and try again.`,
  }
}

async function aboutStep(stepId: string, day: string): Promise<Question | null> {
  const step = await ask(backend.from('week_steps').select('body, done_on, let_go_on').eq('id', stepId).maybeSingle())
  if (step.state !== 'ready' || !step.value || step.value.done_on || step.value.let_go_on) return null
  return {
    title: `Mark ${step.value.body} as done too?`,
    mark: () => setWeekStepDone(stepId, day),
    failed: `Couldn't mark ${step.value.body} as done. Check your connection and try again.`,
  }
}

const agrees = (title: string): Promise<boolean> =>
  new Promise((answer) =>
    showDialog({
      title,
      buttons: [
        { text: 'Not now', style: 'cancel', onPress: () => answer(false) },
        { text: 'Yes', onPress: () => answer(true) },
      ],
    }),
  )
