import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { statusOn, withStatus } from '@/features/growth/streak-rules'
import type { MadeTick } from '@/features/habits/rule-tick-rules'
import { undoRuleTick } from '@/features/habits/rule-ticks'
import { clearToday, tickToday } from '@/features/habits/ticks-store'
import { success, tap, warn } from '@/ui/haptics'
import { kept, ruleTickOf } from './today-store'
import type { TodayData } from './use-today-data'

const UNSAVED = "That tick didn't save. Check your connection and try again."

/**
 * Ticks today's habits. A tick shows once it is written; until then its box waits, and more taps on it do nothing. A tap on
 * what the phone kept from the last time waits for the server's own rows.
 */
export function useHabitTicks(uid: string, today: string, loaded: TodayData['habits']) {
  const { data, live, change } = loaded
  const running = useRef(new Set<string>())
  /** Habits with an unanswered tap, and whether they shall be done. */
  const [waiting, setWaiting] = useState<Record<string, boolean>>({})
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

  const mark = async (habitId: string, done: boolean) => {
    const saved = await (done ? tickToday(uid, habitId, today) : clearToday(uid, habitId, today))
    if (!saved) throw new Error(UNSAVED)
    if (done) success()
    else tap()
    show(habitId, done ? 'done' : null)
  }

  const ruleTick = async (habitId: string): Promise<MadeTick | null> => {
    if (data?.ruleTicks) return data.ruleTicks[habitId] ?? null
    return ruleTickOf(habitId, today).catch(() => {
      throw new Error(UNSAVED)
    })
  }

  const write = async (habitId: string, wanted: boolean) => {
    const habit = data?.habits.find(({ id }) => id === habitId)
    const wasDone = habit && statusOn(habit.logs, today) === 'done'
    if (!habit || wasDone === wanted) return
    // A rule's tick is taken back in a way that the rule remembers.
    const byRule = wasDone ? await ruleTick(habitId) : null
    if (byRule?.ruleId) await undo(habitId, byRule)
    else await mark(habitId, wanted)
  }

  /** What `write` throws is the sentence to show. */
  const run = async (habitId: string, wanted: boolean) => {
    if (running.current.has(habitId)) return
    running.current.add(habitId)
    setError(null)
    try {
      await write(habitId, wanted)
    } catch (problem) {
      warn()
      setError(problem instanceof Error ? problem.message : UNSAVED)
    }
    running.current.delete(habitId)
    setWaiting((now) => Object.fromEntries(Object.entries(now).filter(([id]) => id !== habitId)))
  }

  const toggle = (habitId: string) => {
    const habit = data?.habits.find(({ id }) => id === habitId)
    if (!habit || habitId in waiting) return
    const wanted = statusOn(habit.logs, today) !== 'done'
    setWaiting((now) => ({ ...now, [habitId]: wanted }))
    if (live) void run(habitId, wanted)
  }

  const runEarly = useEffectEvent(() => {
    for (const [habitId, wanted] of Object.entries(waiting)) void run(habitId, wanted)
  })
  useEffect(() => {
    if (live) runEarly()
  }, [live])

  return { error, waiting, toggle }
}
