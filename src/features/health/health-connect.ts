import { shiftDay } from '@/core/days'
import {
  BACKGROUND,
  declaredPermissions,
  type HealthClient,
  type HealthRecord,
  type HealthSpan,
  type HealthType,
  healthClient,
  healthStatus,
  openHealthSettings,
} from '@/platform/health'
import { openUrl } from '@/platform/links'
import { isConnected } from './connected'
import { dateStart } from './health-rules'
import { readAll } from './read-all'
import type { SleepSession } from './sleep-rules'
import { momentThen, type Placed, partsOfDay, placed, type Stay } from './zone-rules'
import { knownStays } from './zones'

// Reads the phone's health records and never writes them. A phone without them, one that somebody else has connected, a
// refused permission and a failed read all answer alike: nothing.

const PERMISSIONS: Record<HealthType, string> = {
  Steps: 'READ_STEPS',
  SleepSession: 'READ_SLEEP',
  HeartRate: 'READ_HEART_RATE',
  RestingHeartRate: 'READ_RESTING_HEART_RATE',
  Weight: 'READ_WEIGHT',
  ExerciseSession: 'READ_EXERCISE',
  Distance: 'READ_DISTANCE',
}

export const HC_TYPES = Object.keys(PERMISSIONS) as HealthType[]

const isDeclared = (permission: string) => declaredPermissions().includes(`android.permission.health.${permission}`)

export type HcAvailability = 'available' | 'update' | 'unavailable'
/** It belongs to the day on which it ended. */
export type HcSleepSession = SleepSession & Placed & { date: string }
export type HcReading = { time: number; value: number; date: string }
export type HeartRange = { min: number; avg: number; max: number }
export type HcWorkout = {
  id: string
  type: number
  title: string | null
  /** On which it began. */
  date: string
  start: number
  end: number
  distanceM: number | null
}

// Whether, and what, the app may read ------------------------------------------------------------------------------

export async function hcStatus(): Promise<HcAvailability> {
  const status = await healthStatus().catch(() => 0)
  if (status === 3) return 'available'
  return status === 2 ? 'update' : 'unavailable'
}

/**
 * Runs a question with a client of its own; without one, or when it fails, `nothing` is the answer. It hears where the phone
 * was before, as days from there keep what was measured on them.
 */
async function ask<T>(nothing: T, question: (client: HealthClient, stays: readonly Stay[]) => Promise<T>): Promise<T> {
  try {
    const client = (await isConnected()) && (await healthClient())
    return client ? await question(client, await knownStays()) : nothing
  } catch {
    return nothing
  }
}

export const grantedTypes = (): Promise<Set<HealthType>> =>
  ask(new Set(), async (client) => {
    const granted = await client.granted()
    return new Set(HC_TYPES.filter((type) => granted.includes(type)))
  })

/** What this build may ask for at all. */
export const declaredTypes = (): HealthType[] =>
  declaredPermissions().length === 0 ? ['Steps'] : HC_TYPES.filter((type) => isDeclared(PERMISSIONS[type]))

export const backgroundDeclared = (): boolean => isDeclared('READ_HEALTH_DATA_IN_BACKGROUND')

export const backgroundGranted = (): Promise<boolean> =>
  ask(false, async (client) => (await client.granted()).includes(BACKGROUND))

/** Asks the person. Broken: this install can't even ask. */
export async function requestTypes(
  types: HealthType[],
  whileAway = true,
): Promise<{ granted: Set<HealthType>; broken: boolean }> {
  const broken = await ask(false, async (client) => {
    try {
      await client.request(whileAway && backgroundDeclared() ? [...types, BACKGROUND] : types)
      return false
    } catch (error) {
      console.info('[health] permission request failed', (error as { message?: string } | null)?.message)
      return true
    }
  })
  return { granted: await grantedTypes(), broken }
}

// Reading ----------------------------------------------------------------------------------------------------------

/** Of one day: no phone writes more. */
const MOST_PAGES = 50

/** So many at a time, the answers in the items' order. */
async function eachOf<T, R>(items: T[], atOnce: number, work: (item: T) => Promise<R>): Promise<R[]> {
  const answers: R[] = []
  for (let at = 0; at < items.length; at += atOnce) {
    answers.push(...(await Promise.all(items.slice(at, at + atOnce).map(work))))
  }
  return answers
}

/** From a day's first moment on, wherever that was. */
const since = (day: string, now: Date, stays: readonly Stay[]): HealthSpan => {
  const starts = partsOfDay(day, stays).map(({ start }) => start)
  return { start: new Date(Math.min(dateStart(day).getTime(), ...starts)), end: now }
}

/** A local day as far as it has passed. It has no parts when it is still to come, and two when it began again after a flight. */
const daySpans = (day: string, now: Date, stays: readonly Stay[]): HealthSpan[] =>
  partsOfDay(day, stays)
    .filter(({ start }) => start <= now.getTime())
    .map(({ start, end }) => ({ start: new Date(start), end: new Date(Math.min(end, now.getTime())) }))

const instant = (value: unknown) => (typeof value === 'string' ? Date.parse(value) : Number.NaN)
const spanOf = (record: HealthRecord) => ({ start: instant(record.startTime), end: instant(record.endTime) })
const isNumber = (value: unknown): value is number => Number.isFinite(value)
const isSpan = ({ start, end }: { start: number; end: number }) => isNumber(start) && isNumber(end) && end > start

/** Phone and watch count the same steps: the app that counted most is believed. */
async function addedSteps(client: HealthClient, span: HealthSpan): Promise<number | null> {
  const sums = new Map<unknown, number>()
  for (const { count, metadata } of await readAll(client, 'Steps', span, MOST_PAGES)) {
    const app = (metadata as { dataOrigin?: string } | undefined)?.dataOrigin
    sums.set(app, (sums.get(app) ?? 0) + (isNumber(count) ? count : 0))
  }
  return sums.size === 0 ? null : Math.max(0, Math.round(Math.max(...sums.values())))
}

/** Null where nobody counted, which is not the same as no steps. */
async function stepsIn(client: HealthClient, span: HealthSpan): Promise<number | null> {
  const total = await client.total('Steps', span).catch(() => null)
  if (Array.isArray(total?.dataOrigins) && total.dataOrigins.length === 0) return null
  return isNumber(total?.COUNT_TOTAL)
    ? Math.max(0, Math.round(total.COUNT_TOTAL))
    : addedSteps(client, span).catch(() => null)
}

/** Steps of each day that has any app's count. */
export const readStepsByDay = (dates: string[], now = new Date()): Promise<Map<string, number>> =>
  ask(new Map(), async (client, stays) => {
    const counts = await eachOf(dates, 4, async (date) => {
      const parts = await Promise.all(daySpans(date, now, stays).map((span) => stepsIn(client, span)))
      const counted = parts.filter((steps) => steps !== null)
      return counted.length === 0 ? [] : [[date, counted.reduce((sum, steps) => sum + steps, 0)] as const]
    })
    return new Map(counts.flat())
  })

/** From the evening before the first day on, since that night ends on it. */
export const readSleep = (from: string, now = new Date()): Promise<HcSleepSession[]> =>
  ask([], async (client, stays) => {
    const records = await readAll(client, 'SleepSession', since(shiftDay(from, -1), now, stays))
    return records
      .map((record) => {
        if (!Array.isArray(record.stages)) return spanOf(record)
        const stages = record.stages.map((stage) => ({ ...spanOf(stage), stage: Number(stage.stage) }))
        return { ...spanOf(record), stages: stages.filter(({ start, end }) => isNumber(start) && isNumber(end)) }
      })
      .filter(isSpan)
      .map((session) => ({ ...session, ...placed(session, stays), date: momentThen(session.end, stays).date }))
  })

const readings = (
  records: HealthRecord[],
  read: (record: HealthRecord) => unknown,
  [low, high]: [low: number, high: number],
  stays: readonly Stay[],
) =>
  records.flatMap((record): HcReading[] => {
    const [time, value] = [instant(record.time), read(record)]
    const isSound = isNumber(time) && isNumber(value) && value > low && value < high
    return isSound ? [{ time, value, date: momentThen(time, stays).date }] : []
  })

export const readRestingHr = (from: string, now = new Date()): Promise<HcReading[]> =>
  ask([], async (client, stays) => {
    const records = await readAll(client, 'RestingHeartRate', since(from, now, stays))
    return readings(records, (record) => record.beatsPerMinute, [20, 250], stays)
  })

const KILOGRAMS: Record<string, number> = { kilograms: 1, grams: 0.001, pounds: 0.45359237 }

function kilogramsOf({ weight }: HealthRecord): number {
  const { inKilograms, value, unit } = (weight ?? {}) as { inKilograms?: number; value?: number; unit?: string }
  return inKilograms ?? (value ?? Number.NaN) * (KILOGRAMS[unit ?? ''] ?? Number.NaN)
}

export const readWeights = (from: string, now = new Date()): Promise<HcReading[]> =>
  ask([], async (client, stays) => {
    const records = await readAll(client, 'Weight', since(from, now, stays))
    return readings(records, kilogramsOf, [0, 500], stays)
  })

export const readHeartRange = (date: string, now = new Date()): Promise<HeartRange | null> =>
  ask(null, async (client, stays) => {
    const span = daySpans(date, now, stays).at(-1)
    const total = span && (await client.total('HeartRate', span))
    if (!total?.MEASUREMENTS_COUNT) return null
    const [min, avg, max] = [total.BPM_MIN, total.BPM_AVG, total.BPM_MAX].map((bpm) =>
      isNumber(bpm) && bpm > 0 ? Math.round(bpm) : null,
    )
    return min && avg && max ? { min, avg, max } : null
  })

/** Newest first, without their distances: these take a question each. */
export const readWorkouts = (from: string, now = new Date()): Promise<HcWorkout[]> =>
  ask([], async (client, stays) => {
    const records = await readAll(client, 'ExerciseSession', since(from, now, stays), 2)
    return records
      .map((record) => {
        const id = (record.metadata as { id?: string } | undefined)?.id || String(record.startTime)
        const title = typeof record.title === 'string' ? record.title.trim() || null : null
        return { id, type: Number(record.exerciseType ?? 0), title, ...spanOf(record), distanceM: null }
      })
      .filter(isSpan)
      .map((workout): HcWorkout => ({ ...workout, date: momentThen(workout.start, stays).date }))
      .sort((a, b) => b.start - a.start)
  })

/** How many metres each of these spans covered, or null where nobody measured. */
export const readDistances = (spans: { start: number; end: number }[]): Promise<(number | null)[]> =>
  ask(
    spans.map(() => null),
    (client) =>
      eachOf(spans, 3, async ({ start, end }) => {
        const total = await client.total('Distance', { start: new Date(start), end: new Date(end) }).catch(() => null)
        const metres = (total?.DISTANCE as { inMeters?: number } | undefined)?.inMeters
        return isNumber(metres) && metres > 0 ? metres : null
      }),
  )

export async function withDistances(workouts: HcWorkout[]): Promise<HcWorkout[]> {
  const metres = await readDistances(workouts)
  return workouts.map((workout, at) => ({ ...workout, distanceM: metres[at] ?? null }))
}

// Elsewhere on the phone -------------------------------------------------------------------------------------------

export function openHcSettings() {
  try {
    openHealthSettings()
  } catch {}
}

const STORE_ID = 'com.google.android.apps.healthdata'

/** Where Health Connect can be installed or updated. */
export const openHcStore = (): Promise<void> =>
  openUrl(`market://details?id=${STORE_ID}`)
    .catch(() => openUrl(`https://play.google.com/store/apps/details?id=${STORE_ID}`))
    .catch(() => undefined)
