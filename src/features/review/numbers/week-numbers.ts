import { ask } from '@/core/data/answer'
import { backend } from '@/core/data/backend'
import { dayWindow, shiftDay } from '@/core/days'
import { laterDay } from '@/features/habit-rows/streak-rules'
import { formatMoney } from '@/features/money/amounts'
import { categoryFor } from '@/features/money/categories'
import { loadCategories } from '@/features/money/categories-store'
import { loadPaid } from '@/features/money/entries-store'
import { loadPrefs } from '@/features/money/prefs-store'
import { aDayAgo, checkinsBetween } from '@/features/moods/checkin-store'
import { needsSupport } from '@/features/moods/mood-signal-rules'
import { factsFor, isHeavyWeek, pickLines } from './week-facts'

/** Null: there is nothing to say, or this is no time for numbers. `soft`: the week was heavy. */
export type WeekNumbers = { soft: boolean; lines: string[] } | null

export const WEEK_FOLLOWS = [
  'journal_entries',
  'mood_checkins',
  'habits',
  'habit_logs',
  'activity_sessions',
  'money_entries',
  'money_prefs',
  'money_categories',
] as const

const value = <T>(answer: { state: string; value?: T }): T | null =>
  answer.state === 'ready' ? (answer.value ?? null) : null

/** A week of somebody's in up to five sentences, worked out on the phone. */
export async function loadWeekNumbers(uid: string, monday: string, today: string): Promise<WeekNumbers> {
  const from = shiftDay(monday, -7)
  const sunday = shiftDay(monday, 6)
  // How somebody is today decides too, also when the week is over.
  const to = laterDay(sunday, today)
  const [pages, checkins, sessions, habits, logs, paid, money, categories] = await Promise.all([
    ask(backend.from('journal_entries').select('date, mood').eq('user_id', uid).gte('date', from).lte('date', to)),
    checkinsBetween(uid, from, to),
    ask(
      backend
        .from('activity_sessions')
        .select('local_date, kind')
        .eq('user_id', uid)
        .gte('local_date', from)
        .lte('local_date', sunday)
        .limit(1000),
    ),
    ask(
      backend
        .from('habits')
        .select('id, frequency, custom_days, created_at, archived_at')
        .eq('user_id', uid)
        .or(`archived_at.is.null,archived_at.gte.${dayWindow(from).from}`),
    ),
    ask(
      backend
        .from('habit_logs')
        .select('habit_id, date, status')
        .eq('user_id', uid)
        .gte('date', from)
        .lte('date', sunday)
        .limit(5000),
    ),
    loadPaid(uid, from, sunday),
    loadPrefs(uid),
    loadCategories(uid),
  ])
  const written = value(pages)
  // The other parts may be missing. Without these there is nothing to tell, and what was told before stays.
  if (!written || checkins.error) throw new Error('The week was not read')
  const since = aDayAgo()
  const recent = checkins.rows.filter(({ at }) => at >= since)
  if (needsSupport(recent, written, today, shiftDay)) return null

  const sources = {
    pages: written,
    checkins: checkins.rows,
    sessions: value(sessions),
    habits: value(habits),
    logs: value(logs),
    // Without the settings nobody knows whether amounts may be told.
    money: value(money) && value(paid),
  }
  const week = factsFor(sources, monday, today)
  const hidesAmounts = value(money)?.options.hideAmounts !== false
  const lines = pickLines(week, factsFor(sources, from), ({ category, minor, currency }) => ({
    label: categoryFor(category, value(categories) ?? []).label,
    amount: hidesAmounts ? null : formatMoney(minor, currency),
  }))
  return { soft: isHeavyWeek(week), lines }
}
