import { anyTable, backend } from '@/core/data/backend'
import { daysBetween, isoDay, shiftDay } from '@/core/days'
import { circleStreak, type Tick } from '@/features/circles/run-rules'
import { type Growth, loadGrowth, localToday } from '@/features/growth/growth-store'
import type { GrowthPulse } from './line-rules'
import { planPulses } from './plan-pulses'

/** The longest shared run that is counted. */
const RUN_DAYS = 40

type DiaryPulse = Pick<GrowthPulse, 'daysSinceLastEntry' | 'recentMood' | 'moodLoggedAt'>
const NO_DIARY: DiaryPulse = { daysSinceLastEntry: null, recentMood: null, moodLoggedAt: null }

/** The diary's and the circles' share of the pulse. What can't be read is left out. */
export async function buildPulse(userId: string): Promise<Omit<GrowthPulse, 'plans' | 'todayStep'>> {
  if (!userId) return { ...NO_DIARY, circleAtRisk: null }
  const [diary, circleAtRisk] = await Promise.all([
    readDiary(userId).catch(() => NO_DIARY),
    readCircleAtRisk().catch(() => null),
  ])
  return { ...diary, circleAtRisk }
}

async function readDiary(userId: string): Promise<DiaryPulse> {
  const { data } = await backend
    .from('journal_entries')
    .select('date, mood, created_at')
    .eq('user_id', userId)
    .order('date', { ascending: false })
    .limit(1)
  const [page] = data ?? []
  if (!page) return NO_DIARY
  return {
    daysSinceLastEntry: Math.max(0, daysBetween(page.date, localToday())),
    recentMood: page.mood,
    moodLoggedAt: page.created_at,
  }
}

async function readCircleAtRisk(): Promise<GrowthPulse['circleAtRisk']> {
  const { data: habits } = await anyTable('circle_habits')
    .select('id, name, circle_id')
    .is('archived_at', null)
    .limit(1)
  const habit: { id: string; name: string; circle_id: string } | undefined = habits?.[0]
  if (!habit) return null
  const since = shiftDay(localToday(), -RUN_DAYS)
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

  const today = isoDay(new Date())
  const count = circleStreak(ids, ticks, today)
  const tickedToday = new Set(ticks.filter(({ date }) => date === today).map(({ userId }) => userId))
  const done = ids.filter((id) => tickedToday.has(id)).length
  return count > 1 && done < ids.length ? { title: habit.name, count, someTicked: done > 0 } : null
}

type KnownGrowth = Pick<Growth, 'habits' | 'plans' | 'habitsLoaded' | 'plansLoaded'>

/** Null: habits and plans aren't both known, and half of them would tell half the truth. */
export async function buildGrowthPulse(userId: string, growth?: KnownGrowth | null): Promise<GrowthPulse | null> {
  if (!userId) return null
  const [pulse, known] = await Promise.all([buildPulse(userId), growth ?? loadGrowth(userId)])
  if (!known?.plansLoaded || !known.habitsLoaded) return null
  // The week's steps come with the plans' own screens: until then none is open.
  return { ...pulse, plans: planPulses(known, userId, localToday()), todayStep: null }
}
