import { ask } from '@/core/data/answer'
import { backend } from '@/core/data/backend'
import { dayWindow, shiftDay } from '@/core/days'
import { moodValence } from '@/features/moods/mood-rules'

/** What somebody did from a Monday to its Sunday. */
export type WeekStats = {
  /** Days with a diary page. */
  daysWritten: number
  habitTicks: number
  planSteps: number
  /** Pages with a low or rough mood. */
  heavyDays: number
}

const pagesOf = (uid: string, monday: string) =>
  backend
    .from('journal_entries')
    .select('date, mood')
    .eq('user_id', uid)
    .gte('date', monday)
    .lte('date', shiftDay(monday, 6))

const writtenIn = (pages: { date: string; mood: string | null }[]) => ({
  daysWritten: new Set(pages.map(({ date }) => date)).size,
  heavyDays: pages.filter(({ mood }) => isLow(mood)).length,
})

/** Whether the week that begins on this Monday is a heavy one, as far as that can be told. */
export async function isHeavyWeek(uid: string, monday: string): Promise<boolean> {
  const pages = await ask(pagesOf(uid, monday))
  return pages.state === 'ready' && wasHeavy(writtenIn(pages.value))
}

/** Null when not all of it could be read. */
export async function loadWeekStats(uid: string, monday: string): Promise<WeekStats | null> {
  const sunday = shiftDay(monday, 6)
  const count = { count: 'exact', head: true } as const
  try {
    const [pages, ticks, steps] = await Promise.all([
      pagesOf(uid, monday),
      backend
        .from('habit_logs')
        .select('*', count)
        .match({ user_id: uid, status: 'done' })
        .gte('date', monday)
        .lte('date', sunday),
      backend
        .from('plan_tasks')
        .select('*', count)
        .match({ completed_by_user_id: uid, is_done: true })
        .gte('completed_at', dayWindow(monday).from)
        .lt('completed_at', dayWindow(sunday).to),
    ])
    if (pages.error || ticks.error || steps.error) return null
    return {
      ...writtenIn(pages.data),
      habitTicks: ticks.count ?? 0,
      planSteps: steps.count ?? 0,
    }
  } catch {
    return null
  }
}

export const isLow = (mood: string | null): boolean => ['low', 'rough'].includes(moodValence(mood) ?? '')

/** More than half of the written days were heavy. One day alone never makes a heavy week. */
export const wasHeavy = ({ daysWritten, heavyDays }: Pick<WeekStats, 'daysWritten' | 'heavyDays'>): boolean =>
  daysWritten >= 2 && heavyDays * 2 > daysWritten

const counted = (n: number, word: string) => `${n} ${word}${n === 1 ? '' : 's'}`

export function weekSentence({ daysWritten, habitTicks, planSteps }: WeekStats): string {
  const wrote = daysWritten === 0 ? 'You did not write this week' : `You wrote on ${counted(daysWritten, 'day')}`
  return `${wrote}, kept ${counted(habitTicks, 'habit tick')} and did ${counted(planSteps, 'plan step')}.`
}
