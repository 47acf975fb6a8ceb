import { useRef, useState } from 'react'
import { statusOn, withStatus } from '@/features/growth/streak-rules'
import type { MadeTick } from '@/features/habits/rule-tick-rules'
import { undoRuleTick } from '@/features/habits/rule-ticks'
import { clearToday, tickToday } from '@/features/habits/ticks-store'
import { success, tap, warn } from '@/ui/haptics'
import { kept, ruleTickOf } from './today-store'
import type { TodayData } from './use-today-data'

const UNSAVED = "That tick didn't save. Check your connection and try again."

/** Ticks today's habits. A tick shows once it is written; until then more taps on that habit do nothing. */
export function useHabitTicks(uid: string, today: string, loaded: TodayData['habits']) {
  const { data, live, change } = loaded
  const inFlight = useRef(new Set<string>())
  const [error, setError] = useState<string | null>(null)

  const show = (habitId: string, status: string | null) =>
    change((now) => {
      const others = Object.entries(now.ruleTicks ?? {}).filter(([id]) => id !== habitId)
      const habits = now.habits.map((habit) =>
        habit.id === habitId ? { ...habit, logs: withStatus(habit.logs, today, status) } : habit,
      )
      return kept(uid, 'habits', { ...now, habits, ruleTicks: now.ruleTicks && Object.fromEntries(others) })
    })

  const undo = async (habitId: string, { logId, ruleId }: MadeTick) => {
    const refused = ruleId === null ? UNSAVED : await undoRuleTick(logId, ruleId, today)
    if (refused) throw new Error(refused)
    tap()
    show(habitId, null)
  }

  const write = async (habitId: string, wasDone: boolean) => {
    const saved = await (wasDone ? clearToday(uid, habitId, today) : tickToday(uid, habitId, today))
    if (!saved) throw new Error(UNSAVED)
    if (wasDone) tap()
    else success()
    show(habitId, wasDone ? null : 'done')
  }

  /** One write a habit at a time. What it throws is the sentence to show. */
  const run = async (habitId: string, work: () => Promise<void>) => {
    if (!live || inFlight.current.has(habitId)) return
    inFlight.current.add(habitId)
    setError(null)
    try {
      await work()
    } catch (problem) {
      warn()
      setError(problem instanceof Error ? problem.message : UNSAVED)
    }
    inFlight.current.delete(habitId)
  }

  const toggle = (habitId: string) =>
    run(habitId, async () => {
      const habit = data?.habits.find(({ id }) => id === habitId)
      if (!habit) return
      const wasDone = statusOn(habit.logs, today) === 'done'
      // A rule's tick is taken back in a way that the rule remembers.
      const byRule = wasDone ? await ruleTick(habitId) : null
      if (byRule?.ruleId) await undo(habitId, byRule)
      else await write(habitId, wasDone)
    })

  const ruleTick = async (habitId: string): Promise<MadeTick | null> => {
    if (data?.ruleTicks) return data.ruleTicks[habitId] ?? null
    return ruleTickOf(habitId, today).catch(() => {
      throw new Error(UNSAVED)
    })
  }

  return { error, toggle }
}
