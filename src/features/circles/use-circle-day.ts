import { withValue } from '@/core/data/answer'
import { useLoad } from '@/core/data/use-load'
import { useToday } from '@/core/day/use-today'
import { loadCircleToday, setHabitDone } from './circle-today'

const FOLLOWS = ['circles', 'circle_habits', 'circle_habit_checkins', 'circle_prompt_answers'] as const

/**
 * A circle's habit and question of today, as its chat shows them in several places: all of them share one load, and what is
 * ticked in one is ticked in the others. Without a circle nothing is asked.
 */
export function useCircleDay(uid: string, circleId: string | null) {
  const date = useToday()
  const load = useLoad(
    uid && circleId ? `circle-day:${uid}:${circleId}:${date}` : null,
    () => loadCircleToday(circleId ?? '', uid, date),
    FOLLOWS,
    `circle-day:${circleId} ${date}`,
  )
  const day = load.data?.state === 'ready' ? load.data.value : null
  const isDone = day?.done.includes(uid) ?? false

  const show = (done: boolean) =>
    load.change((now) =>
      withValue(now, (value) => {
        const others = value.done.filter((id) => id !== uid)
        return { ...value, done: done ? [...others, uid] : others }
      }),
    )
  /** Ticks the habit for oneself, or takes that back. It shows at once. */
  const tick = async (done: boolean) => {
    show(done)
    const saved = await setHabitDone(day?.habit?.id ?? '', uid, date, done)
    if (!saved.ok) show(!done)
    return saved
  }
  return { day, date, isDone, show, tick, failed: load.failed && !day, reload: load.reload }
}
