import { type Answer, ask } from '@/core/data/answer'
import { backend } from '@/core/data/backend'
import { addOnce, updateOne } from '@/core/data/writes'
import type { HabitSource } from '../habit-rules'
import type { CircleHabit } from '../page/circle-store'
import type { Runs } from '../run-rules'
import { type Saved, saved } from '../saved'

export async function loadRuns(circleId: string, today: string): Promise<Answer<Runs>> {
  const answer = await ask(backend.rpc('circle_runs', { _circle: circleId, _today: today }))
  if (answer.state !== 'ready') return answer
  const byMember = new Map(answer.value.map(({ user_id, run }) => [user_id, run]))
  return { state: 'ready', value: { byMember, together: answer.value[0]?.together ?? 0 } }
}

export type HabitWords = { name: string; detail: string; source: HabitSource | null }

/** Only what ticks the habit has changed: it goes on, with all its days. */
export const isSameHabit = (habit: CircleHabit | null, { name, detail }: HabitWords): habit is CircleHabit =>
  habit?.name === name.trim() && (habit.detail ?? '') === detail.trim()

const NOT_OWNER = 'Only the circle owner can set the habit.'
const REFUSALS = { 'row-level security': NOT_OWNER, policy: NOT_OWNER }

/** Sets a circle's habit. A new one begins under the given id, and puts the old one away in the same moment. */
export async function saveHabit(
  uid: string,
  circleId: string,
  id: string,
  habit: CircleHabit | null,
  words: HabitWords,
): Promise<Saved> {
  const [name, detail] = [words.name.trim(), words.detail.trim() || null]
  if (!name) return { ok: false, message: 'Give it a name.' }
  if (isSameHabit(habit, words)) {
    if (words.source === habit.source) return { ok: true }
    const answer = await updateOne('circle_habits', habit.id, { source: words.source })
    return saved(answer, 'Could not save that. Check your connection and try again.', REFUSALS)
  }
  // An older server knows of no sources.
  const source = words.source && { source: words.source }
  const row = { id, circle_id: circleId, name, detail, created_by: uid, ...source }
  const answer = await addOnce('circle_habits', row, {
    // What ticks it may have been chosen anew since the answer got lost.
    isOurs: (stored) => stored.name === name && stored.detail === detail,
    back: ['name', 'detail'],
    tells: ['circle_id', 'name', 'detail', 'source'],
  })
  return saved(answer, 'Could not save the shared habit. Check your connection and try again.', REFUSALS)
}
