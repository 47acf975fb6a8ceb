import { backend } from '@/core/data/backend'
import { justLoaded } from '@/core/data/loads'
import { daysBetween, mondayOf } from '@/core/days'
import { loadMyCircles } from '@/features/circles/my-circles'
import { localToday } from '@/features/habit-rows/habits-store'
import { moodValence } from '@/features/moods/mood-rules'
import { newestCheckin } from '@/features/moods/mood-signal-rules'
import { mayHavePlans } from '@/features/plan-rows/plans-store'
import { stillYours, type WeekStep } from '@/features/week-steps/step-rules'
import { loadWeekSteps } from '@/features/week-steps/steps-store'
import { readTodayMemory } from '@/features/week-steps/today-memory'
import { pickToday, type TodayMemory, todaysCandidates } from '@/features/week-steps/today-rules'
import { loadPlanDays } from '@/features/week-steps/today-tasks'
import { loadToward } from '@/features/week-steps/toward-store'
import { loadHabits, loadMoods, partKey } from '../today-store'
import { type GrowthPulse, isBehind } from './line-rules'
import { planPulses } from './plan-pulses'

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
  const [{ data }, moods] = await Promise.all([
    backend
      .from('journal_entries')
      .select('date, mood, created_at')
      .eq('user_id', userId)
      .order('date', { ascending: false })
      .limit(1),
    justLoaded(partKey('moods', userId), () => loadMoods(userId)).catch(() => null),
  ])
  const [page] = data ?? []
  const diary: DiaryPulse = page
    ? {
        daysSinceLastEntry: Math.max(0, daysBetween(page.date, day)),
        recentMood: page.mood,
        moodLoggedAt: page.created_at,
      }
    : NO_DIARY
  // A page's good mood may be hours old by now: nobody is spoken to bluntly on the strength of it.
  const isGood = ['great', 'good'].includes(moodValence(diary.recentMood) ?? '')
  if (!moods && isGood) return { ...diary, recentMood: null, moodLoggedAt: null }
  const newest = newestCheckin(moods?.checkins ?? [])
  const isNewer = newest && (!diary.moodLoggedAt || Date.parse(newest.at) > Date.parse(diary.moodLoggedAt))
  return isNewer ? { ...diary, recentMood: newest.mood, moodLoggedAt: newest.at } : diary
}

/** The longest run that the person may still end today, by habits that they haven't kept yet where they aren't away. */
async function readCircleAtRisk(day: string): Promise<GrowthPulse['circleAtRisk']> {
  const circles = await loadMyCircles(day)
  if (circles.state !== 'ready') return null
  const open = circles.value.flatMap(({ away, habit }) =>
    !away && habit && !habit.mine && habit.done < habit.total ? habit : [],
  )
  const [longest] = open.sort((a, b) => b.streak - a.streak)
  return longest && longest.streak > 1
    ? { title: longest.name, count: longest.streak, people: longest.total, someTicked: longest.done > 0 }
    : null
}

/** Null: habits and plans aren't both known, and half of them would tell half the truth. */
export async function buildGrowthPulse(userId: string, day: string): Promise<GrowthPulse | null> {
  if (!userId) return null
  const [pulse, growth, steps, toward, memory] = await Promise.all([
    buildPulse(userId, day),
    justLoaded(partKey('habits', userId), () => loadHabits(userId, localToday())).catch(() => null),
    loadWeekSteps(userId, [mondayOf(day)]),
    loadToward(userId, day),
    readTodayMemory(userId, day),
  ])
  if (!growth || (!growth.plansLoaded && mayHavePlans())) return null
  let plans = planPulses(growth, userId, day)
  if (plans.some(isBehind)) {
    const days = await loadPlanDays(userId, day)
    if (days.state === 'failed') return null
    if (days.state === 'ready') plans = planPulses(growth, userId, day, days.value)
  }
  const own = steps.state === 'ready' && toward ? stillYours(steps.value, toward) : []
  return { ...pulse, plans, todayStep: openStep(own, memory) }
}

/** The step that Today offers on a day, unless one is done already. */
function openStep(steps: WeekStep[], memory: TodayMemory): GrowthPulse['todayStep'] {
  const { pick } = pickToday(todaysCandidates({ today: memory.date, steps }), memory)
  return pick && !pick.done && !memory.done ? { body: pick.text } : null
}
