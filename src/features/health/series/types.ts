import type { HealthType } from '@/platform/health'
import type { Copy } from '../copies-store'
import type { ActivityKind } from '../exercise-types'
import type { HcAvailability, HeartRange } from '../health-connect'
import type { HealthSource } from '../health-rules'
import type { HealthGoals } from '../metrics-store'
import type { LoggedSleep, Night } from '../night-rules'

/** One day of a series, in the units that screens show. The source is null exactly when the value is. */
export type SeriesPoint = {
  date: string
  value: number | null
  source: HealthSource | null
}

/** A night belongs to the day on which it ended. Instants are in milliseconds. */
export type SleepNight = Night & {
  date: string
  /** What the sleep log has of the day, naps as well. What the phone kept before this was told lacks it. */
  logged?: LoggedSleep[]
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

/** Today's, or else yesterday's. What the phone kept before these were told lacks the day and the times. */
export type LastNight = Pick<Night, 'source'> & { date?: string; minutes: number; span?: Night['span'] }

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
