import { tellMeasured } from '@/core/day/measured'
import { isoDay } from '@/core/days'
import { tellWritten } from '@/core/session/follow'
import type { HealthType } from '@/platform/health'
import { type Copy, saveCopies } from '../copies-store'
import { grantedTypes, readRestingHr, readSleep, readStepsByDay, readWeights } from '../health-connect'
import { lastDates, type MetricKey } from '../health-rules'
import { type HealthGoals, loadGoals, loadStored } from '../metrics-store'
import { copiesDue } from './day-values'

/** Which numbers of the phone's health records are kept. An older server keeps steps only. */
export function metricsToCopy(granted: Iterable<HealthType>, goals: HealthGoals | null): MetricKey[] {
  if (!goals?.keepCopies || [...granted].length === 0) return []
  return goals.editable ? ['steps', 'sleep', 'restingHr', 'weight'] : ['steps']
}

/** Stores the phone's numbers among the person's own, and answers whether all were saved. */
export async function keepCopies(uid: string, copies: Copy[]): Promise<boolean> {
  const problem = copies.length > 0 ? await saveCopies(uid, copies) : null
  if (problem !== null) console.info('[health] copy failed', problem)
  return problem === null
}

/**
 * Keeps the last fortnight's numbers without showing anything, and answers whether that was done. Habits that follow them
 * are ticked as well, or a day on which nobody looks would break their run.
 */
export async function copyLately(uid: string, now: Date = new Date()): Promise<boolean> {
  const today = isoDay(now)
  const dates = lastDates(14, today)
  const [from = today] = dates
  const [granted, goals] = await Promise.all([grantedTypes(), loadGoals(uid)])
  const metrics = metricsToCopy(granted, goals)
  if (metrics.length === 0) return !goals.failed
  const [stored, steps, sleep, restingHr, weight] = await Promise.all([
    loadStored(uid, from, today),
    granted.has('Steps') ? readStepsByDay(dates, now) : new Map<string, number>(),
    granted.has('SleepSession') && metrics.includes('sleep') ? readSleep(from, now) : [],
    granted.has('RestingHeartRate') && metrics.includes('restingHr') ? readRestingHr(from, now) : [],
    granted.has('Weight') && metrics.includes('weight') ? readWeights(from, now) : [],
  ])
  const lately = Object.fromEntries(dates.slice(-2).map((date) => [date, { steps: steps.get(date) }]))
  if ((await tellMeasured(uid, lately)) > 0) await tellWritten(uid, 'habit_logs')
  if (!stored.ok) return false
  const live = { steps, sleep, restingHr, weight }
  const due = copiesDue(dates, metrics, { live, stored: stored.days, diary: new Map(), sessions: [] })
  return keepCopies(uid, due)
}
