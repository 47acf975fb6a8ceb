import { useFirstWait } from '@/core/data/use-first-wait'
import { useLoad } from '@/core/data/use-load'
import { useToday } from '@/core/day/use-today'
import { useGrowth } from '@/features/plan-rows/use-growth'
import { loadHabitExtras } from '../kinds-store'
import { loadRules } from '../rule-ticks'
import type { DayStatus } from '../ticks-store'
import { type HabitHistory, loadHistory } from './page-store'

/** Everything that a habit's page shows, asked for at once. Each part fails for itself. */
export function useHabitPage(uid: string, habitId: string) {
  const today = useToday()
  const keyFor = (part: string) => (uid && habitId ? `habit-${part}:${uid}:${habitId}` : null)

  const history = useLoad(
    keyFor('history'),
    () => loadHistory(habitId, today),
    ['habits', 'habit_logs'],
    `habit:${habitId}`,
  )
  const growth = useGrowth(uid)
  const extras = useLoad(uid ? `habit-extras:${uid}` : null, () => loadHabitExtras(uid), ['habits'], 'habit-extras')
  const rules = useLoad(keyFor('rules'), () => loadRules(uid, habitId), ['habit_rules'], `habit-rules:${habitId}`)

  return {
    today,
    history,
    growth,
    extras,
    rules,
    /** What comes a moment later would push aside what somebody is about to press. */
    waiting: useFirstWait(history.loading || growth.loading || extras.loading || rules.loading),
    /** Puts a day that was just written into what is shown. */
    written: (day: string, status: DayStatus) =>
      history.change((now) => ({ ...now, logs: withDay(now.logs, day, status), ruleTick: endedBy(now, day) })),
  }
}

export type HabitPage = ReturnType<typeof useHabitPage>

/** Writing a day takes its note away. */
const withDay = (logs: HabitHistory['logs'], day: string, status: DayStatus): HabitHistory['logs'] => [
  ...logs.filter(({ date }) => date !== day),
  ...(status ? [{ date: day, status, note: null }] : []),
]

/** A day written by hand is the person's own. */
const endedBy = ({ ruleTick }: HabitHistory, day: string) => (ruleTick?.date === day ? null : ruleTick)
