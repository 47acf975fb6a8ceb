import { type Answer, ask, mapAnswer } from '@/core/data/answer'
import { askAll } from '@/core/data/ask-all'
import { backend } from '@/core/data/backend'
import { changed } from '@/core/data/changed'
import { surely } from '@/core/data/last-press'
import { addOnce, deleteOne } from '@/core/data/writes'
import { shiftDay } from '@/core/days'
import { grouped } from '@/core/grouped'
import { type Saved, saved } from '../saved'
import type { GoalDay } from './goal-rules'

/** `by` is whoever added it, null once they have deleted their account. */
export type CircleGoal = { id: string; title: string; action: string; by: string | null; days: readonly GoalDay[] }

/** The server tells of so many days at once: today and those before. */
const DAYS = 61

/** The latest days with a check-in, and those before for as long as a run may have begun there. */
async function loadDays(circleId: string, today: string): Promise<Answer<(GoalDay & { goal_id: string })[]>> {
  const days = await askAll((from, to) =>
    backend.rpc('circle_goal_days', { _circle: circleId, _today: today }).range(from, to),
  )
  if (days.state !== 'ready') return days
  // Today and yesterday may still be open.
  const goesOn = [...grouped(days.value, ({ goal_id }) => goal_id).values()].some(
    (own) =>
      Math.max(own.filter(({ mine }) => mine).length, own.filter(({ everybody }) => everybody).length) >= DAYS - 2,
  )
  if (!goesOn) return days
  return mapAnswer(await loadDays(circleId, shiftDay(today, -DAYS)), (earlier) => [...earlier, ...days.value])
}

/** A circle's goals, the newest first, with who checked in on the last days. */
export async function loadGoals(circleId: string, today: string) {
  const [goals, days] = await Promise.all([
    ask(
      backend
        .from('circle_goals')
        .select('id, title, action, by:created_by')
        .eq('circle_id', circleId)
        .order('created_at', { ascending: false })
        .order('id'),
    ),
    loadDays(circleId, today),
  ])
  if (goals.state !== 'ready') return goals
  if (days.state !== 'ready') return days
  const daysOf = (id: string) => days.value.filter(({ goal_id }) => goal_id === id)
  const value = goals.value.map((goal): CircleGoal => ({ ...goal, days: daysOf(goal.id) }))
  return { state: 'ready' as const, value }
}

export async function addGoal(
  uid: string,
  circleId: string,
  id: string,
  words: { title: string; action: string },
): Promise<Saved & { goal?: CircleGoal }> {
  const row = { id, circle_id: circleId, title: words.title.trim(), action: words.action.trim(), created_by: uid }
  const answer = await addOnce('circle_goals', row, {
    tells: ['circle_id', 'title', 'action'],
    back: ['id'],
    withdraw: (first) => deleteOne('circle_goals', first),
  })
  if (answer.state === 'ready') {
    const { title, action } = row
    return { ok: true, goal: { id: answer.value.id, title, action, by: uid, days: [] } }
  }
  return saved(answer, 'Could not add the goal. Check your connection and try again.', {
    'circle_goals:limit': 'A circle holds 30 goals. Take one away first.',
  })
}

/** Takes a goal away for everybody, with the days on which it was done. */
export async function removeGoal(goalId: string): Promise<Saved> {
  const answer = await deleteOne('circle_goals', goalId)
  return saved(answer, 'Could not take the goal away. Check your connection and try again.')
}

/** Checks somebody in for today: there is no way back. */
export async function checkIn(goalId: string, today: string): Promise<Saved> {
  const answer = await surely(`circle goal ${goalId}`, () =>
    ask(backend.rpc('circle_check_in', { goal_id: goalId, _today: today })),
  )
  if (answer.state === 'ready') changed('circle_checkins')
  return saved(answer, 'That check-in did not save. Try again.')
}
