import { type Answer, ask, failed } from '@/core/data/answer'
import { backend } from '@/core/data/backend'
import { surely } from '@/core/data/last-press'
import { noteOnce } from '@/core/data/missing'
import { writeOver } from '@/core/data/write-over'
import { updateOne } from '@/core/data/writes'
import { type StepChange, type StepParent, type StepRow, stepOf, type WeekStep } from './step-rules'

const COLUMNS =
  'id, week_start, body, plan_id, vision_id, team_task_id, planned_day, done_on, done_small, let_go_on, carried_from, sort_order, created_on'
const MAX_STEPS = 200
/** The server's refusal of a fourth step in one week toward one thing. */
export const WEEK_IS_FULL = 'week_steps:limit'

let available = false

/** Whether the steps of any week have been read since the app started. Until then nothing speaks of them. */
export const weekStepsAvailable = (): boolean => available

/** The person's steps of these weeks, each named by its Monday, toward everything or one plan or goal. */
export async function loadWeekSteps(
  uid: string,
  mondays: readonly string[],
  parent?: StepParent,
): Promise<Answer<WeekStep[]>> {
  if (!uid) return failed('refused', 'Nobody is signed in')
  let read = backend.from('week_steps').select(COLUMNS).eq('user_id', uid).in('week_start', mondays)
  if (parent) read = read.eq(parent.kind === 'plan' ? 'plan_id' : 'vision_id', parent.id)
  const answer = await ask(read.order('sort_order').order('created_at').limit(MAX_STEPS))
  if (answer.state === 'ready') {
    available = true
    return { state: 'ready', value: answer.value.map(stepOf) }
  }
  if (answer.state === 'missing') {
    noteOnce('week_steps', "[growth] week_steps is not in the database yet, this week's steps stay hidden")
  }
  return answer
}

/** Writes the lines of the planning sheet. The changed ones come first: a step that is let go makes room for a new one. */
export async function saveWeekSteps(
  added: readonly StepRow[],
  changed: readonly StepChange[] = [],
): Promise<Answer<unknown>> {
  const answers = await Promise.all(changed.map(changeStep))
  // One that is gone by now has nothing to change.
  const refused = answers.find(
    (answer) => answer.state !== 'ready' && !(answer.state === 'failed' && answer.why === 'gone'),
  )
  if (refused) return refused
  if (added.length === 0) return { state: 'ready', value: null }
  return surely('week steps', () => ask(backend.from('week_steps').upsert([...added])))
}

/** Its day, and that it is let go, are a tap each: the last one counts. */
async function changeStep({ id, words: { body, ...taps }, seen = [] }: StepChange): Promise<Answer<unknown>> {
  const versions = seen.map((known) => ({ body: known }))
  const written = body === undefined ? null : await writeOver('week_steps', id, { body }, { seen: versions })
  if (written && (written.state !== 'ready' || Object.keys(taps).length === 0)) return written
  return updateOne('week_steps', id, taps)
}

/** Done on a day, perhaps as the smaller version, also where it is being let go; without a day the tick is taken back. */
export const setWeekStepDone = (id: string, day: string | null, small = false): Promise<Answer<unknown>> =>
  updateOne('week_steps', id, { done_on: day, done_small: day !== null && small, ...(day && { let_go_on: null }) })

/** Plans a step for a day of its week, or for any. */
export const moveWeekStep = (id: string, day: string | null): Promise<Answer<unknown>> =>
  updateOne('week_steps', id, { planned_day: day })
