import { withValue } from '@/core/data/answer'
import { useLoad } from '@/core/data/use-load'
import { useToday } from '@/core/day/use-today'
import { type CircleToday, loadCircleToday } from './circle-today'
import { useHabitTick } from './use-habit-tick'

const FOLLOWS = ['circles', 'circle_habits', 'circle_habit_checkins', 'circle_prompt_answers'] as const

/**
 * A circle's habit and question of today, as its chat shows them in several places: all of them share one load, and what is
 * ticked in one is ticked in the others, and on the circle's page. Without a circle nothing is asked.
 */
export function useCircleDay(uid: string, circleId: string | null) {
  const date = useToday()
  const load = useLoad(
    uid && circleId ? `circle-day:${uid}:${circleId}:${date}` : null,
    () => loadCircleToday(circleId ?? '', uid, date),
    FOLLOWS,
    `circle-day:${circleId} ${date}`,
  )
  const loaded = load.data?.state === 'ready' ? load.data.value : null
  const habitId = loaded?.habit?.id ?? ''
  const withMine = (day: CircleToday, done: boolean): CircleToday => {
    const others = day.done.filter((id) => id !== uid)
    return { ...day, done: done ? [...others, uid] : others }
  }
  const ticks = useHabitTick(uid, date, (ticked, done) => {
    if (ticked === habitId) load.change((now) => withValue(now, (value) => withMine(value, done)))
  })
  const isDone = !!loaded && ticks.isDone(habitId, loaded.done.includes(uid), load.readBefore)
  return {
    day: loaded && withMine(loaded, isDone),
    date,
    isDone,
    /** Ticks the habit for oneself, or takes that back. It shows at once. */
    tick: () => ticks.tick(habitId, !isDone),
    error: ticks.errorOf(habitId),
    failed: load.failed && !loaded,
    reload: load.reload,
  }
}
