import { backend } from '@/core/data/backend'
import { countedFrom, readAll } from '@/core/data/reads'
import type { Database } from '@/core/data/schema.gen'
import { isId } from '@/core/ids'
import type { HabitLog } from '@/features/habit-rows/streak-rules'
import type { MadeTick } from '../rule-tick-rules'
import { ruleTickOf } from '../rule-ticks'

/** One day of a habit, as its page tells it. */
export type DayLog = HabitLog & { note: string | null }

type StoredHabit = Database['public']['Tables']['habits']['Row']
export type ShownHabit = Pick<
  StoredHabit,
  'id' | 'name' | 'icon' | 'color' | 'frequency' | 'custom_days' | 'created_at' | 'archived_at'
>

export type HabitHistory = {
  /** Null: there is no such habit. */
  habit: ShownHabit | null
  /** All of its days, oldest first. */
  logs: DayLog[]
  /** A tick that a rule made. It counts for its own day only. */
  ruleTick: (MadeTick & { date: string }) | null
}

/** Also of a habit that was archived. Rejects when it can't be read. */
export async function loadHistory(habitId: string, today: string): Promise<HabitHistory> {
  if (!isId(habitId)) return { habit: null, logs: [], ruleTick: null }
  const [found, days, made] = await Promise.all([
    backend
      .from('habits')
      .select('id, name, icon, color, frequency, custom_days, created_at, archived_at')
      .eq('id', habitId)
      .maybeSingle(),
    readAll((from, to) =>
      backend
        .from('habit_logs')
        .select('date, status, note', countedFrom(from))
        .eq('habit_id', habitId)
        .order('date')
        .range(from, to),
    ),
    ruleTickOf(habitId, today),
  ])
  if (found.error) throw found.error
  if (days.failed) throw new Error("The habit's days couldn't be read")
  const tick = made.state === 'ready' ? made.value : null
  return {
    habit: found.data,
    logs: days.rows.map(({ date, status, note }) => ({ date, status: status ?? 'done', note })),
    ruleTick: tick && { ...tick, date: today },
  }
}
