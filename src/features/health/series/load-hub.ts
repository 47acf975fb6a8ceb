import { isoDay } from '@/core/days'
import type { HealthType } from '@/platform/health'
import {
  grantedTypes,
  hcStatus,
  readDistances,
  readHeartRange,
  readRestingHr,
  readSleep,
  readStepsByDay,
  readWeights,
  readWorkouts,
} from '../health-connect'
import { lastDates } from '../health-rules'
import { metricsToCopy } from './copies'
import { copiesDue, nightOn, type Sources, seriesOf } from './day-values'
import { activeMinutes, recentWorkouts } from './hub-rules'
import { needOne } from './last-reads'
import { loggedPart } from './load-series'
import { diaryPart, goalsPart, sessionsPart, storedPart } from './parts'
import type { HubData, HubPart, HubWorkout, LastNight } from './types'

/** What the phone's records say, of the kinds that it shares. */
async function readPhone(fortnight: string[], month: string[], now: Date) {
  const status = await hcStatus()
  const granted = status === 'available' ? await grantedTypes() : new Set<HealthType>()
  const when = <T>(type: HealthType, read: () => Promise<T>, nothing: T) =>
    granted.has(type) ? read() : Promise.resolve(nothing)
  const [from = '', today = ''] = [fortnight[0], fortnight.at(-1)]
  const [steps, sleep, restingHr, weight, heartToday, workouts] = await Promise.all([
    when('Steps', () => readStepsByDay(fortnight, now), new Map<string, number>()),
    when('SleepSession', () => readSleep(from, now), []),
    when('RestingHeartRate', () => readRestingHr(from, now), []),
    when('Weight', () => readWeights(month[0] ?? '', now), []),
    when('HeartRate', () => readHeartRange(today, now), null),
    when('ExerciseSession', () => readWorkouts(from, now), []),
  ])
  return { status, granted: [...granted], live: { steps, sleep, restingHr, weight }, heartToday, workouts }
}

/** Only those that are listed are worth a question each. */
async function withDistances(listed: HubWorkout[], ends: Map<string, number>, granted: HealthType[]) {
  if (!granted.includes('Distance')) return listed
  const measured = listed.filter(({ source }) => source === 'health_connect')
  const metres = await readDistances(measured.map(({ key, start }) => ({ start: start ?? 0, end: ends.get(key) ?? 0 })))
  return listed.map((workout) => {
    const at = measured.indexOf(workout)
    return at < 0 ? workout : { ...workout, distanceM: metres[at] ?? null }
  })
}

/** Today's night, or else yesterday's. */
function lastNightOf(dates: string[], sources: Sources): LastNight | null {
  for (const date of dates.slice(-2).reverse()) {
    const { minutes, span, source } = nightOn(date, sources)
    if (minutes !== null) return { date, minutes, span, source }
  }
  return null
}

/** Everything that the health page shows. Rejects when nothing could be read. */
export async function loadHub(uid: string, now: Date = new Date()): Promise<HubData> {
  const today = isoDay(now)
  const [fortnight, month] = [lastDates(14, today), lastDates(30, today)]
  const range = (dates: string[]) => ({ uid, from: dates[0] ?? today, to: today, days: dates.length })
  const [stored, sessions, diary, goals, logged, phone] = await Promise.all([
    storedPart(range(month)),
    sessionsPart(range(fortnight)),
    diaryPart(range(month)),
    goalsPart(uid),
    loggedPart(uid, fortnight, today),
    readPhone(fortnight, month, now),
  ])
  needOne(stored, sessions, diary, goals)
  const parts: Record<HubPart, boolean> = {
    stored: stored.ok && logged.ok,
    sessions: sessions.ok,
    diary: diary.ok,
    goals: goals.ok,
  }
  const sources = {
    live: phone.live,
    stored: stored.value ?? new Map(),
    diary: diary.value ?? new Map(),
    sessions: sessions.value ?? [],
    logged: logged.value ?? new Map(),
  }
  const ends = new Map(phone.workouts.map(({ id, end }) => [`hc:${id}`, end]))
  const workouts = recentWorkouts(sources.sessions, phone.workouts)
  return {
    today,
    status: phone.status,
    granted: phone.granted,
    steps: seriesOf('steps', fortnight, sources),
    sleep: seriesOf('sleep', fortnight, sources),
    restingHr: seriesOf('restingHr', fortnight, sources),
    exercise: activeMinutes(fortnight, sources.sessions, phone.workouts),
    weight: seriesOf('weight', month, sources),
    lastNight: lastNightOf(fortnight, sources),
    heartToday: phone.heartToday,
    workouts: await withDistances(workouts, ends, phone.granted),
    mood: sources.diary.get(today)?.mood ?? null,
    goals: goals.value,
    partial: (Object.keys(parts) as HubPart[]).filter((part) => !parts[part]),
    copies: stored.ok && goals.ok ? copiesDue(fortnight, metricsToCopy(phone.granted, goals.value), sources) : [],
  }
}
