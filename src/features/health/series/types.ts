import type { HealthType } from '@/platform/health'
import type { Copy } from '../copies-store'
import type { ActivityKind } from '../exercise-types'
import type { HcAvailability, HeartRange } from '../health-connect'
import type { HealthSource } from '../health-rules'
import type { HealthGoals } from '../metrics-store'

/** One day of a series, in the units that screens show. The source is null exactly when the value is. */
export type SeriesPoint = {
  date: string
  value: number | null
  source: HealthSource | null
  /** A night of the sleep log: it is taken off there. */
  isLogged?: true
}

/** A night belongs to the day on which it ended. Instants are in milliseconds. */
export type SleepNight = {
  date: string
  minutes: number | null
  start: number | null
  end: number | null
  /** "log": its times come from the sleep log. */
  source: HealthSource | 'log' | null
  quality: number | null
  logId: string | null
}

export type MetricSeries = {
  today: string
  /** Oldest first, ending today. */
  days: SeriesPoint[]
  /** For sleep one a day, in the same order. */
  nights: SleepNight[]
  /** Something couldn't be read: what is shown may lack numbers. */
  partial: boolean
  /** The phone's health records tell this metric. */
  measured: boolean
}

/** Today's, or else yesterday's. What the phone kept before this was told lacks the day. */
export type LastNight = Pick<SleepNight, 'start' | 'end' | 'source'> & { date?: string; minutes: number }

export type HubWorkout = {
  key: string
  name: string
  kind: ActivityKind
  start: number | null
  date: string
  minutes: number | null
  distanceM: number | null
  source: 'wendlow' | 'health_connect'
  /** Its own session's id, which one from the phone's records doesn't have. */
  sessionId: string | null
}

/** What may fail by itself while the hub loads, in the order in which it is told. */
export type HubPart = 'stored' | 'sessions' | 'diary' | 'goals'

export type HubData = {
  today: string
  status: HcAvailability
  granted: HealthType[]
  /** These four are of 14 days, oldest first, ending today. */
  steps: SeriesPoint[]
  sleep: SeriesPoint[]
  restingHr: SeriesPoint[]
  /** Active minutes. */
  exercise: SeriesPoint[]
  /** Of 30 days. */
  weight: SeriesPoint[]
  lastNight: LastNight | null
  heartToday: HeartRange | null
  /** The newest six. */
  workouts: HubWorkout[]
  /** The mood of today's page. */
  mood: string | null
  /** Null: never read, so nothing may be measured against them. */
  goals: HealthGoals | null
  partial: HubPart[]
  /** To be written by whoever shows the hub: a load never writes. */
  copies: Copy[]
}
