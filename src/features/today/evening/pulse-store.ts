import { anyTable, backend } from '@/core/data/backend'
import { daysBetween, shiftDay } from '@/core/days'
import { circleStreak, type Tick } from '@/features/circles/run-rules'
import { mayHavePlans } from '@/features/growth/growth-plans'
import { loadGrowth } from '@/features/growth/growth-store'
import { aDayAgo, checkinsSince } from '@/features/moods/checkin-store'
import { newestCheckin } from '@/features/moods/mood-signal-rules'
import type { GrowthPulse } from './line-rules'
import { planPulses } from './plan-pulses'

/** The longest shared run that is counted. */
const RUN_DAYS = 40

type DiaryPulse = Pick<GrowthPulse, 'daysSinceLastEntry' | 'recentMood' | 'moodLoggedAt'>
const NO_DIARY: DiaryPulse = { daysSinceLastEntry: null, recentMood: null, moodLoggedAt: null }

/** The diary's and the circles' share of the pulse, as it will be on a day. What can't be read is left out. */
export async function buildPulse(userId: string, day: string): Promise<Omit<GrowthPulse, 'plans' | 'todayStep'>> {
  if (!userId) return { ...NO_DIARY, circleAtRisk: null }
  const [diary, circleAtRisk] = await Promise.all([
    readDiary(userId, day).catch(() => NO_DIARY),
    readCircleAtRisk(day).catch(() => null),
  ])
  return { ...diary, circleAtRisk }
}

/** The newest mood counts, whether it was said on a page or in a check-in. */
async function readDiary(userId: string, day: string): Promise<DiaryPulse> {
  const [{ data }, checkins] = await Promise.all([
    backend
      .from('journal_entries')
      .select('date, mood, created_at')
      .eq('user_id', userId)
      .order('date', { ascending: false })
      .limit(1),
    checkinsSince(userId, aDayAgo()),
  ])
  const [page] = data ?? []
  const diary: DiaryPulse = page
    ? {
        daysSinceLastEntry: Math.max(0, daysBetween(page.date, day)),
        recentMood: page.mood,
        moodLoggedAt: page.created_at,
      }
    : NO_DIARY
  const newest = newestCheckin(checkins.rows)
  const isNewer = newest && (!diary.moodLoggedAt || Date.parse(newest.at) > Date.parse(diary.moodLoggedAt))
  return isNewer ? { ...diary, recentMood: newest.mood, moodLoggedAt: newest.at } : diary
}

async function readCircleAtRisk(day: string): Promise<GrowthPulse['circleAtRisk']> {
  const { data: habits } = await anyTable('circle_habits')
    .select('id, name, circle_id')
    .is('archived_at', null)
    .limit(1)
  const habit: { id: string; name: string; circle_id: string } | undefined = habits?.[0]
  if (!habit) return null
  const since = shiftDay(day, -RUN_DAYS)
  const [members, checkins] = await Promise.all([
    anyTable('circle_members').select('user_id').eq('circle_id', habit.circle_id),
    anyTable('circle_habit_checkins').select('user_id, local_date').eq('habit_id', habit.id).gte('local_date', since),
  ])
  if (members.error || checkins.error) return null
  const ids: string[] = members.data.map((row: { user_id: string }) => row.user_id)
  const ticks: Tick[] = checkins.data.map((row: { user_id: string; local_date: string }) => ({
    userId: row.user_id,
    date: row.local_date,
  }))

  const count = circleStreak(ids, ticks, day)
  const tickedToday = new Set(ticks.filter(({ date }) => date === day).map(({ userId }) => userId))
  const done = ids.filter((id) => tickedToday.has(id)).length
  return count > 1 && done < ids.length ? { title: habit.name, count, someTicked: done > 0 } : null
}

/** Null: habits and plans aren't both known, and half of them would tell half the truth. */
export async function buildGrowthPulse(userId: string, day: string): Promise<GrowthPulse | null> {
  if (!userId) return null
  const [pulse, growth] = await Promise.all([buildPulse(userId, day), loadGrowth(userId)])
  if (!growth?.habitsLoaded || (!growth.plansLoaded && mayHavePlans())) return null
  // The week's steps come with the plans' own screens: until then none is open.
  return { ...pulse, plans: planPulses(growth, userId, day), todayStep: null }
}
