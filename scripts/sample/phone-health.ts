import { nightOf } from './records/210-health.ts'
import { chance } from './writing.ts'

const DAY = 86_400_000
const HOUR = 3_600_000

/**
 * What the browser's store holds for a phone with a watch: the last two weeks of health records, free to be read by whoever
 * has connected them.
 */
export function healthEntries(now = Date.now(), granted?: string[], connected = ''): Record<string, string> {
  const midnight = new Date(now).setHours(0, 0, 0, 0)
  const days = Array.from({ length: 14 }, (_, ago) => midnight - ago * DAY)
  const metadata = { dataOrigin: 'watch' }
  const span = (start: number, minutes: number) => ({
    startTime: new Date(start).toISOString(),
    endTime: new Date(start + minutes * 60_000).toISOString(),
    metadata,
  })
  const past = <T extends { startTime?: string; endTime?: string; time?: string }>(records: T[]) =>
    records.filter((record) => Date.parse(record.endTime ?? record.time ?? '') < now)
  const runs = days.filter((day) => chance(String(day), 'run') > 0.7)

  const records = {
    Steps: past(
      days.flatMap((day) =>
        [0.2, 8, 13, 18].map((hour) => {
          return { ...span(day + hour * HOUR, 12), count: Math.round(900 + chance(String(day), `${hour}`) * 2400) }
        }),
      ),
    ),
    SleepSession: past(
      days.map((day) => {
        const evening = new Date(day - 12 * HOUR)
        const date = [evening.getFullYear(), evening.getMonth() + 1, evening.getDate()]
          .map((part) => String(part).padStart(2, '0'))
          .join('-')
        const { bed_at: startTime, wake_at: endTime } = nightOf(date, day - DAY)
        return { startTime, endTime, metadata }
      }),
    ),
    RestingHeartRate: past(
      days.map((day) => {
        const beatsPerMinute = 56 + Math.round(chance(String(day), 'rest') * 6)
        return { time: new Date(day).toISOString(), beatsPerMinute, metadata }
      }),
    ),
    HeartRate: past([{ ...span(midnight, 1), samples: [52, 64, 118].map((beatsPerMinute) => ({ beatsPerMinute })) }]),
    Weight: [],
    ExerciseSession: past(
      runs.map((day) => ({
        ...span(day + 18 * HOUR, 32),
        exerciseType: 56,
        title: 'Evening run',
        metadata: { ...metadata, id: `run-${day}` },
      })),
    ),
    Distance: past(runs.map((day) => ({ ...span(day + 18 * HOUR, 32), distance: { inMeters: 5240 } }))),
  }
  return {
    'wendlow:health:connected': connected,
    'wendlow.browser.health': JSON.stringify(records),
    'wendlow.browser.health.granted': JSON.stringify(
      granted ?? [...Object.keys(records), 'BackgroundAccessPermission'],
    ),
  }
}
