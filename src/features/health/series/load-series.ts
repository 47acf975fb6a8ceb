import { type Answer, failed } from '@/core/data/answer'
import { daysBetween, isoDay, shiftDay } from '@/core/days'
import type { HealthType } from '@/platform/health'
import { latestWeightKg } from '../day-numbers-store'
import { grantedTypes, hcStatus, readRestingHr, readSleep, readStepsByDay, readWeights } from '../health-connect'
import { dateStart, lastDates, type MetricKey } from '../health-rules'
import { loadDiary, loadStored } from '../metrics-store'
import type { LoggedSleep } from '../night-rules'
import { loadLogged } from '../nights-store'
import { type Live, NOTHING_LIVE, nightOn, seriesOf } from './day-values'
import { needOne, orLast, type Part } from './last-reads'
import { diaryPart, sessionsPart, storedPart } from './parts'
import type { MetricSeries } from './types'

export const RECORD_TYPE: Record<MetricKey, HealthType> = {
  steps: 'Steps',
  sleep: 'SleepSession',
  restingHr: 'RestingHeartRate',
  weight: 'Weight',
}

async function readLive(metric: MetricKey, dates: string[], now: Date): Promise<Live> {
  const from = dates[0] ?? isoDay(now)
  if (metric === 'steps') return { ...NOTHING_LIVE, steps: await readStepsByDay(dates, now) }
  if (metric === 'sleep') return { ...NOTHING_LIVE, sleep: await readSleep(from, now) }
  if (metric === 'restingHr') return { ...NOTHING_LIVE, restingHr: await readRestingHr(from, now) }
  return { ...NOTHING_LIVE, weight: await readWeights(from, now) }
}

export async function loggedPart(
  uid: string,
  dates: string[],
  today: string,
): Promise<Part<Map<string, LoggedSleep[]>>> {
  const value = await loadLogged(uid, dates[0] ?? today, today)
  return orLast(`nights:${uid}:${dates.length}`, { value, ok: value !== null })
}

/** One number a day over the days that end with today. Rejects when nothing could be read. */
export async function loadSeries(
  uid: string,
  metric: MetricKey,
  days = 30,
  now: Date = new Date(),
): Promise<MetricSeries> {
  const today = isoDay(now)
  const dates = lastDates(days, today)
  const range = { uid, from: dates[0] ?? today, to: today, days }
  const measured = async () => (await hcStatus()) === 'available' && (await grantedTypes()).has(RECORD_TYPE[metric])
  const [stored, diary, sessions, logged, live] = await Promise.all([
    storedPart(range),
    metric === 'sleep' || metric === 'weight' ? diaryPart(range) : null,
    metric === 'steps' ? sessionsPart(range) : null,
    metric === 'sleep' ? loggedPart(uid, dates, today) : null,
    measured().then((is) => (is ? readLive(metric, dates, now) : null)),
  ])
  const parts = [stored, diary, sessions, logged].filter((part) => part !== null)
  needOne(...parts)
  const sources = {
    live: live ?? NOTHING_LIVE,
    stored: stored.value ?? new Map(),
    diary: diary?.value ?? new Map(),
    sessions: sessions?.value ?? [],
    logged: logged?.value ?? new Map(),
  }
  const nights = dates.map((date) => ({ date, ...nightOn(date, sources), logged: sources.logged.get(date) ?? [] }))
  return {
    today,
    days: seriesOf(metric, dates, sources),
    nights: metric === 'sleep' ? nights : [],
    partial: parts.some(({ ok }) => !ok),
    measured: live !== null,
  }
}

/** What somebody weighed last, wherever that was noted. Of what is older than a month the diary alone is asked. */
export async function lastWeightKg(uid: string): Promise<number | null> {
  const { days } = await loadSeries(uid, 'weight')
  return days.findLast(({ value }) => value)?.value ?? (await latestWeightKg(uid)).weightKg
}

/** What the phone's health records say of the nights that ended between two days, both included. */
export async function sleepMeasured(from: string, to: string, now = new Date()): Promise<Live> {
  const isShared = (await hcStatus()) === 'available' && (await grantedTypes()).has(RECORD_TYPE.sleep)
  if (!isShared) return NOTHING_LIVE
  // A day later, as the last one may have ended elsewhere.
  const end = Math.min(now.getTime(), dateStart(shiftDay(to, 2)).getTime())
  return { ...NOTHING_LIVE, sleep: await readSleep(from, new Date(end)) }
}

/** Minutes slept, by day: the same as the Sleep page says of them. */
export async function loadNights(uid: string, from: string, to: string): Promise<Answer<Map<string, number>>> {
  const [live, stored, diary, logged] = await Promise.all([
    sleepMeasured(from, to),
    loadStored(uid, from, to),
    loadDiary(uid, from, to).catch(() => null),
    loadLogged(uid, from, to),
  ])
  if (!stored.ok || !diary || !logged) return failed('offline')
  const sources = { live, stored: stored.days, diary, sessions: [], logged }
  const nights = lastDates(daysBetween(from, to) + 1, to).flatMap((date) => {
    const { minutes } = nightOn(date, sources)
    return minutes === null ? [] : [[date, minutes] as const]
  })
  return { state: 'ready', value: new Map(nights) }
}
