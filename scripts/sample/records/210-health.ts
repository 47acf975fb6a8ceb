import type { Fill } from '../all-records.ts'
import { dateRows } from '../dating.ts'
import { chance, insertAll, must } from '../writing.ts'

const MINUTE = 60_000

/** Milliseconds after a day's midnight, some minutes around the hour given. */
const around = (day: string, hour: number, spread: number, word: string) =>
  (hour * 60 + (chance(day, word) - 0.5) * spread) * MINUTE
const iso = (time: number) => new Date(time).toISOString()

/** The night that begins on a day, as the sleep log and the watch know it. */
export const nightOf = (date: string, midnight = Date.parse(`${date}T00:00:00Z`)) => ({
  bed_at: iso(midnight + around(date, 23.25, 90, 'bed')),
  wake_at: iso(midnight + around(date, 24 + 6.75, 60, 'wake')),
})

/** Steps, nights and pulse as a watch counts them, a weight each week, water and sleep of the last months. */
export const fill: Fill = async (me, days) => {
  const user_id = me.id
  const now = Date.now()
  const past = days.slice(0, -1)
  const lately = days.slice(-60)

  const copy = (date: string, metric_type: string, unit: string, value: number) => {
    return { user_id, date, metric_type, unit, value, source: 'health_connect' }
  }
  const copies = days.flatMap((date) => [
    copy(date, 'steps', 'steps', Math.round(2500 + chance(date, 'steps') * 9000)),
    copy(date, 'sleep_hrs', 'hours', Math.round(620 + chance(date, 'slept') * 230) / 100),
    copy(date, 'resting_heart_rate', 'bpm', Math.round(58 + chance(date, 'pulse') * 8)),
  ])
  const weights = days
    .filter((_, at) => (days.length - 1 - at) % 7 === 0)
    .map((date, week, { length }) => {
      const value = Math.round((66.5 + (length - week) * 0.02 + chance(date, 'kg')) * 10) / 10
      return { ...copy(date, 'weight_kg', 'kg', value), source: 'manual' }
    })
  await insertAll(me, 'health_metrics', [...copies, ...weights])
  must(await me.client.from('health_goals').insert({ user_id, steps_goal: 7000, sleep_goal_min: 450 }))
  must(await me.client.from('body_profile').insert({ user_id, height_cm: 168, fasting_on: true }))

  const fasts = [2, 5, 9].flatMap((ago) => {
    const local_date = days.at(-ago)
    if (!local_date) return []
    const noon = Date.parse(`${local_date}T12:00:00Z`)
    const hours = 15.5 + chance(local_date, 'fast') * 2
    return { user_id, local_date, started_at: iso(noon - hours * 60 * MINUTE), ended_at: iso(noon), target_min: 960 }
  })
  await insertAll(me, 'fasts', fasts)

  const glasses = lately.flatMap((local_date) =>
    Array.from({ length: 3 + Math.floor(chance(local_date, 'water') * 6) }, (_, n) => ({
      local_date,
      hour: 8 + n * 1.5,
    })),
  )
  const drunk = glasses.filter(({ local_date, hour }) => Date.parse(`${local_date}T00:00:00Z`) + hour * 3_600_000 < now)
  await insertAll(
    me,
    'water_logs',
    drunk.map(({ local_date }) => ({ user_id, local_date, ml: 250 })),
  )
  const before =
    '(select count(*) from water_logs w where (w.user_id, w.local_date) = (l.user_id, l.local_date) and w.id < l.id)'
  await dateRows(me, 'water_logs l', `local_date + interval '8 hours' + ${before} * interval '90 minutes'`)

  const nights = past.slice(-40).map((date, at, { length }) => ({
    user_id,
    ...nightOf(date),
    local_date: past[past.length - length + at + 1] ?? days.at(-1),
    quality: 2 + Math.floor(chance(date, 'quality') * 4),
  }))
  await insertAll(
    me,
    'sleep_logs',
    nights.filter(({ wake_at }) => Date.parse(wake_at) < now),
  )
  await dateRows(me, 'sleep_logs', 'wake_at')
}
