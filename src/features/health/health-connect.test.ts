/*
 * Runs the readers of the phone's health records against a pretended phone. Each test fills
 * mockPhone with records, totals or grants, calls a reader with a fixed now, and checks what is
 * left after paging, filtering and rounding. Failures are thrown on purpose, since the readers
 * must turn them into an empty answer, a null or a flag and not let them through.
 */
import type { HealthRecord, HealthSpan } from '@/platform/health'
import { store } from '@/platform/store'
import { CONNECTED_KEY } from './connected'
import {
  declaredTypes,
  grantedTypes,
  hcStatus,
  readDistances,
  readHeartRange,
  readRestingHr,
  readSleep,
  readStepsByDay,
  readWeights,
  readWorkouts,
  requestTypes,
} from './health-connect'

/** A phone with health records; null is one without. */
let mockPhone: {
  records: HealthRecord[]
  total?: (type: string, span: HealthSpan) => HealthRecord
  granted?: string[]
} | null

// Jest lifts this call above the imports, and its factory may name an outer variable only if that
// begins with "mock". The functions look at mockPhone when they are called, so each test can set
// its own phone.
jest.mock('@/platform/health', () => ({
  BACKGROUND: 'BackgroundAccessPermission',
  healthStatus: async () => (mockPhone ? 3 : 1),
  declaredPermissions: () => [],
  healthClient: async () =>
    mockPhone && {
      granted: async () => mockPhone?.granted ?? [],
      // Throws on every request, so requestTypes answers broken whenever there is a phone.
      request: async () => {
        throw new Error('no screen')
      },
      // Pages of ten, whatever is asked for.
      read: async (_type: string, _span: HealthSpan, { token = '0' }) => {
        // The page token is the index of the next record as text: 25 records give pages from 0, 10
        // and 20, and the last carries no token.
        const from = Number(token)
        const more = from + 10 < (mockPhone?.records.length ?? 0)
        return { records: mockPhone?.records.slice(from, from + 10), pageToken: more ? String(from + 10) : undefined }
      },
      total: async (type: string, span: HealthSpan) => mockPhone?.total?.(type, span) ?? {},
    },
}))

// Both entries name the same user. Every reader goes through ask(), which gives up before it gets
// a client unless isConnected() holds.
beforeAll(() =>
  store.setMany([
    ['wendlow.session', JSON.stringify({ access_token: 'a', refresh_token: 'r', user: { id: 'me' } })],
    [CONNECTED_KEY, 'me'],
  ]),
)

const now = new Date(2026, 2, 3, 12)
/**
 * Minutes may run past the hour: at(1, 0, 190) is 03:10 on 1 March.
 */
const at = (day: number, hour: number, minute = 0) => new Date(2026, 2, day, hour, minute)
const span = (start: Date, end: Date) => ({ startTime: start.toISOString(), endTime: end.toISOString() })

test('a phone without health records answers with nothing', async () => {
  mockPhone = null
  expect(await hcStatus()).toBe('unavailable')
  expect([await grantedTypes(), await readSleep('2026-03-01'), await readHeartRange('2026-03-01')]).toEqual([
    new Set(),
    [],
    null,
  ])
  expect(await requestTypes(['Steps'])).toEqual({ granted: new Set(), broken: false })
  expect(declaredTypes()).toEqual(['Steps'])
})

test('a refused permission screen is told apart, and only record types are granted', async () => {
  // The background permission and Height are granted too, but grantedTypes lets through only what
  // HC_TYPES lists.
  mockPhone = { records: [], granted: ['Steps', 'BackgroundAccessPermission', 'Height'] }
  expect(await requestTypes(['Steps'])).toEqual({ granted: new Set(['Steps']), broken: true })
})

test('steps count from midnight to now, and a day that nobody counted has none', async () => {
  const asked: HealthSpan[] = []
  mockPhone = {
    records: [],
    // 1 March has a total without any origin, so nobody counted. 2 March fails and falls back to
    // adding up records, of which there are none. 3 March rounds 812.5 to 813. 4 March has not
    // begun, so it is not asked for.
    total: (_type, day) => {
      asked.push(day)
      if (day.start < at(2, 0)) return { COUNT_TOTAL: 0, dataOrigins: [] }
      if (day.start < at(3, 0)) throw new Error('no')
      return { COUNT_TOTAL: 812.5, dataOrigins: ['watch'] }
    },
  }
  const days = ['2026-03-01', '2026-03-02', '2026-03-03', '2026-03-04']
  expect(await readStepsByDay(days, now)).toEqual(new Map([['2026-03-03', 813]]))
  expect(asked.at(-1)).toEqual({ start: at(3, 0), end: now })
  expect(asked).toHaveLength(3)
})

test('where the phone adds up nothing, the app that counted most steps is believed', async () => {
  const counted = (app: string, count: number) => ({ count, metadata: { dataOrigin: app } })
  // Without a total of its own the mock answers {}, which leads to the sums by app: 700 + 400 from
  // the watch beat 900 from the phone, and the two are never added together.
  mockPhone = { records: [counted('phone', 900), counted('watch', 700), counted('watch', 400)] }
  expect(await readStepsByDay(['2026-03-03'], now)).toEqual(new Map([['2026-03-03', 1100]]))
})

test('readings outside what a body can have are dropped, whatever their unit', async () => {
  const time = at(2, 9).toISOString()
  // Both limits are exclusive, so 20 and 250 themselves are dropped.
  mockPhone = { records: [20, 21, 249, 250].map((beatsPerMinute) => ({ time, beatsPerMinute })) }
  expect((await readRestingHr('2026-03-01', now)).map(({ value }) => value)).toEqual([21, 249])
  // 154 pounds times 0.45359237 are 69.85 kg and 70,500 grams are 70.5 kg. Stones have no factor
  // and become NaN, while 0 and 500 lie on the exclusive limits.
  const weights = [
    { inKilograms: 70 },
    { value: 154, unit: 'pounds' },
    { value: 70_500, unit: 'grams' },
    { value: 11, unit: 'stones' },
    { inKilograms: 0 },
    { inKilograms: 500 },
  ]
  mockPhone = { records: weights.map((weight) => ({ time, weight })) }
  const read = await readWeights('2026-03-01', now)
  expect(read.map(({ value }) => Math.round(value * 100) / 100)).toEqual([70, 69.85, 70.5])
  expect(read[0]?.date).toBe('2026-03-02')
})

test('a night keeps the stages that have times', async () => {
  const night = span(at(1, 23), at(2, 7))
  // The second stage has no times and is left out. A night without a list of stages keeps stages
  // undefined, and one that ends as it begins is no span.
  const stages = [{ ...span(at(2, 3), at(2, 4)), stage: 1 }, { stage: 4 }]
  mockPhone = { records: [{ ...night, stages }, night, span(at(2, 7), at(2, 7))] }
  const [first, second, ...rest] = await readSleep('2026-03-02', now)
  expect(first?.stages).toEqual([{ start: at(2, 3).getTime(), end: at(2, 4).getTime(), stage: 1 }])
  expect([second?.stages, rest]).toEqual([undefined, []])
})

test('all workouts are read, and their distances asked for apart', async () => {
  const records = Array.from({ length: 25 }, (_, n) => ({
    ...span(at(1, 0, n * 10), at(1, 0, n * 10 + 5)),
    exerciseType: 79,
    title: n % 2 ? '  ' : ' Lunch walk ',
    metadata: n === 0 ? undefined : { id: `w${n}` },
  }))
  mockPhone = {
    records,
    // Minute 190 is the start of record 19, the newest one read. Its failure gives null in its own
    // place and leaves the 400 metres of its neighbour alone.
    total: (_type, { start }) => {
      if (start.getTime() === at(1, 0, 190).getTime()) throw new Error('no')
      return { DISTANCE: { inMeters: 400 } }
    },
  }
  // Two pages are read at most, which hold the first twenty records here.
  const workouts = await readWorkouts('2026-03-01', now)
  expect(workouts).toHaveLength(20)
  expect(workouts[0]).toMatchObject({ id: 'w19', type: 79, title: null, distanceM: null })
  expect(workouts[1]).toMatchObject({ id: 'w18', title: 'Lunch walk' })
  expect(workouts[19]?.id).toBe(records[0]?.startTime)
  expect(await readDistances(workouts.slice(0, 2))).toEqual([null, 400])
})
