import { type Answer, failed } from '@/core/data/answer'
import { daysBetween, isoDay, shiftDay } from '@/core/days'
import type { HealthType } from '@/platform/health'
import { grantedTypes, hcStatus, readRestingHr, readSleep, readStepsByDay, readWeights } from '../health-connect'
import { lastDates, type MetricKey } from '../health-rules'
import { loadDiary, loadStored } from '../metrics-store'
import { loadSleepLogs, type SleepLog } from '../nights-store'
import { longestNights } from '../sleep-rules'
import { type Live, NOTHING_LIVE, seriesOf } from './day-values'
import { needOne, orLast, type Part } from './last-reads'
import { loggedMinutes, nightOf } from './night-rules'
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

/** With the nights around these days: one of them may have been typed over one of those. */
const nightsAround = (uid: string, from: string, to: string) => loadSleepLogs(uid, shiftDay(from, -1), shiftDay(to, 1))

export async function logsPart(uid: string, dates: string[], today: string): Promise<Part<SleepLog[]>> {
  const { logs: value, ok } = await nightsAround(uid, dates[0] ?? today, today)
  return orLast(`nights:${uid}:${dates.length}`, { value, ok })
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
  const [stored, diary, sessions, logs, live] = await Promise.all([
    storedPart(range),
    metric === 'sleep' || metric === 'weight' ? diaryPart(range) : null,
    metric === 'steps' ? sessionsPart(range) : null,
    metric === 'sleep' ? logsPart(uid, dates, today) : null,
    measured().then((is) => (is ? readLive(metric, dates, now) : null)),
  ])
  const parts = [stored, diary, sessions, logs].filter((part) => part !== null)
  needOne(...parts)
  const nights = longestNights(logs?.value ?? [])
  const points = seriesOf(metric, dates, {
    live: live ?? NOTHING_LIVE,
    stored: stored.value ?? new Map(),
    diary: diary?.value ?? new Map(),
    sessions: sessions?.value ?? [],
    logged: loggedMinutes(logs?.value ?? []),
  })
  return {
    today,
    days: points,
    nights:
      metric === 'sleep' ? points.map((point) => nightOf(point, live ?? NOTHING_LIVE, nights.get(point.date))) : [],
    partial: parts.some(({ ok }) => !ok),
    measured: live !== null,
  }
}

/** Minutes slept, by day, as far as that is stored: the same as the Sleep page says of them. */
export async function loadNights(uid: string, from: string, to: string): Promise<Answer<Map<string, number>>> {
  const [stored, diary, logs] = await Promise.all([
    loadStored(uid, from, to),
    loadDiary(uid, from, to).catch(() => null),
    nightsAround(uid, from, to),
  ])
  if (!stored.ok || !diary || !logs.ok) return failed('offline')
  const dates = lastDates(daysBetween(from, to) + 1, to)
  const sources = { live: NOTHING_LIVE, stored: stored.days, diary, sessions: [], logged: loggedMinutes(logs.logs) }
  const nights = seriesOf('sleep', dates, sources).flatMap(({ date, value }) =>
    value === null ? [] : [[date, value] as const],
  )
  return { state: 'ready', value: new Map(nights) }
}
