import type { HubData, SeriesPoint } from '../series/types'
import { installSentence, listOf } from './connect-rules'
import { hubOn } from './hub-day'
import { METRICS } from './metrics'

const series = (...values: (number | null)[]): SeriesPoint[] =>
  values.map((value, at) => ({ date: `2026-03-0${at + 1}`, value, source: value === null ? null : 'manual' }))

test("after midnight yesterday's numbers are yesterday's", () => {
  const numbers = series(1, null, 3)
  const hub: HubData = {
    today: '2026-03-03',
    status: 'available',
    granted: ['Steps'],
    steps: numbers,
    sleep: numbers,
    restingHr: numbers,
    exercise: numbers,
    weight: numbers,
    lastNight: { minutes: 3, source: 'manual' },
    heartToday: { min: 50, avg: 60, max: 70 },
    workouts: [],
    mood: 'calm',
    goals: null,
    partial: [],
    copies: [{ date: '2026-03-03', metric: 'steps', value: 3, at: null }],
  }
  const next = hubOn(hub, '2026-03-04')
  expect(next.steps.map(({ date, value }) => [date, value])).toEqual([
    ['2026-03-02', null],
    ['2026-03-03', 3],
    ['2026-03-04', null],
  ])
  expect(next).toMatchObject({ lastNight: { minutes: 3 }, heartToday: null, mood: null, copies: [] })
  expect(hubOn(hub, '2026-03-05').lastNight).toBeNull()
})

test('numbers are read as people write them', () => {
  const read = (metric: keyof typeof METRICS, text: string) => METRICS[metric].read(text)
  expect([read('steps', '8,420'), read('steps', '8 420'), read('steps', '10.000')]).toEqual([8420, 8420, 10_000])
  expect([read('weight', '72,5'), read('restingHr', '62 bpm'), read('sleep', '7,5')]).toEqual([72.5, 62, 450])
})

test('kinds of records are told as a sentence tells them', () => {
  expect([listOf([]), listOf(['Steps']), listOf(['Steps', 'Weight'])]).toEqual(['', 'steps', 'steps and weight'])
  expect(installSentence(['Steps'])).toBe(
    'Sleep, heart rate, resting heart rate, weight and workouts from Health Connect come with the next Wendlow install.',
  )
  expect(
    installSentence(['Steps', 'SleepSession', 'HeartRate', 'RestingHeartRate', 'Weight', 'ExerciseSession']),
  ).toBeNull()
})
