import { within } from '@/core/cut-text'
import { moodValence } from '@/features/moods/mood-rules'

/** An open plan of one's own. */
export type PlanPulse = {
  title: string
  /** Today's day of the plan; null on a rest day, outside its days, and where it can't be judged fairly. */
  dayNumber: number | null
  durationDays: number
  /** Tasks done and habits ticked, of all that the whole plan asks for. */
  tasksDone: number
  tasksTotal: number
  /** It asked for something that day, and all of it is done. */
  doneToday?: boolean
}

/** What the evening line is worked out from. */
export type GrowthPulse = {
  plans: PlanPulse[]
  /** Null without a diary page. */
  daysSinceLastEntry: number | null
  recentMood: string | null
  moodLoggedAt: string | null
  /** A circle's habit whose shared run ends tonight, unless everybody ticks it. */
  circleAtRisk: { title: string; count: number; people?: number; someTicked?: boolean } | null
  todayStep: { body: string } | null
}

export type EveningLine = { title: string; body: string }

/** An older mood says nothing about tonight. */
export const MOOD_FRESHNESS_HOURS = 24

const QUIET_DAYS = 3
const BEHIND = 0.75
const FAR_BEHIND = 0.25

/** How much of what a plan asks for up to today is done, from 0 to 1; null when that can't be said. */
export function planShortfall({ dayNumber, durationDays, tasksDone, tasksTotal }: PlanPulse): number | null {
  if (dayNumber === null || tasksTotal <= 0 || durationDays <= 0) return null
  const expected = Math.min(1, dayNumber / durationDays) * tasksTotal
  return expected <= 0 ? null : Math.min(1, tasksDone / expected)
}

export const isBehind = (plan: PlanPulse): boolean => (planShortfall(plan) ?? 1) < BEHIND

type Judged = { plan: PlanPulse; ratio: number }

/** The plan that is furthest behind, the first among equals. */
function worstOf(plans: PlanPulse[]): Judged | null {
  let worst: Judged | null = null
  for (const plan of plans) {
    const ratio = planShortfall(plan)
    if (ratio !== null && (!worst || ratio < worst.ratio)) worst = { plan, ratio }
  }
  return worst
}

/** The one true thing to say that evening, or nothing. It is only ever blunt on a good day, and where that was allowed. */
export function accountabilityLine(pulse: GrowthPulse, blunt = false, now = Date.now()): EveningLine | null {
  const { plans, daysSinceLastEntry, recentMood, moodLoggedAt, circleAtRisk, todayStep } = pulse
  const age = moodLoggedAt ? now - Date.parse(moodLoggedAt) : Number.NaN
  const mood = age <= MOOD_FRESHNESS_HOURS * 3_600_000 ? moodValence(recentMood) : null
  const direct = blunt && (mood === 'great' || mood === 'good')

  if (circleAtRisk && circleAtRisk.count > 0) {
    const { title, count, people = 2, someTicked } = circleAtRisk
    // The direct words say that nobody has: they would be wrong once somebody did.
    return direct && !someTicked
      ? {
          title: `${count} days, open until midnight`,
          body: `Nobody has checked in on ${title} today. One check in keeps it going.`,
        }
      : {
          title,
          body: `${count} days you ${people > 2 ? 'all ' : people === 2 ? 'both ' : ''}kept going. No pressure tonight, but it is still open if you want it.`,
        }
  }
  if (todayStep?.body && mood !== 'low' && mood !== 'rough') {
    const step = todayStep.body.replace(/[\s.!?]+$/, '')
    return { title: "Today's step", body: `Today's step is still open: ${step}. Five minutes counts.` }
  }
  // Whoever has done the day's part owes a plan nothing tonight, however far behind it is.
  const behind = worstOf(plans.filter((plan) => isBehind(plan) && !plan.doneToday))
  if (behind) return behindLine(behind, direct)
  if (daysSinceLastEntry !== null && daysSinceLastEntry >= QUIET_DAYS) {
    return direct
      ? { title: 'Your diary is open', body: 'Write one line tonight. That picks it back up.' }
      : { title: 'Still here', body: 'No catching up required. One line is a whole entry.' }
  }
  const worst = worstOf(plans)
  if (worst?.ratio === 1) {
    const { title, dayNumber, durationDays, tasksDone, tasksTotal } = worst.plan
    return {
      title: `${within(title)} is on track`,
      body: `Day ${dayNumber} of ${durationDays}, ${tasksDone} of ${tasksTotal} done. Keep it boring.`,
    }
  }
  return null
}

function behindLine({ plan, ratio }: Judged, direct: boolean): EveningLine {
  const { title, dayNumber, durationDays, tasksDone, tasksTotal } = plan
  const day = `day ${dayNumber} of ${durationDays}`
  if (!direct) return { title, body: `You are on ${day}. No pressure. One task tonight still counts.` }
  const done = `${tasksDone} of ${tasksTotal} done`
  return {
    title: `${within(title)}: ${day}`,
    body:
      ratio < FAR_BEHIND
        ? `${done} so far. One task tonight is a start.`
        : `${done}. Tonight is a good night for the next one.`,
  }
}
