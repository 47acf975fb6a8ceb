import { backend } from '@/core/data/backend'
import { readDay } from '@/core/day/day-rows'
import { isoDay, shiftDay } from '@/core/days'
import { uuidv4 } from '@/core/ids'
import { store } from '@/platform/store'
import { newPerson } from '../../../../backend/testing'
import { askToShare } from '../connect'
import { CONNECTED_KEY } from '../connected'
import daySource from '../day-source'
import { formatMinutes } from '../health-rules'
import { loadStored, saveMetric, stopCopies } from '../metrics-store'
import { timesOf } from '../zone-rules'
import { knownStays } from '../zones'
import { copyLately, keepCopies } from './copies'
import { loadHub } from './load-hub'
import { lastWeightKg, loadNights, loadSeries } from './load-series'

const now = new Date()
now.setHours(20, 0, 0, 0)
const today = isoDay(now)
const yesterday = shiftDay(today, -1)
const at = (day: string, hour: number, minute = 0) =>
  new Date(`${day}T${String(hour).padStart(2, '0')}:${String(minute).padStart(2, '0')}:00`).toISOString()
const metadata = { dataOrigin: 'watch', id: 'w' }
const span = (day: string, from: number, to: number) => ({
  startTime: at(day, Math.floor(from), (from % 1) * 60),
  endTime: at(day, Math.floor(to), (to % 1) * 60),
  metadata,
})

let uid: string

/** A browser keeps health records as a phone would, and lets them be read at once. */
const share = (records: object, granted = Object.keys(records)) =>
  store.setMany([
    ['wendlow.browser.health', JSON.stringify(records)],
    ['wendlow.browser.health.granted', JSON.stringify(granted)],
    [CONNECTED_KEY, uid],
  ])

beforeEach(async () => {
  const { email, password, id } = await newPerson()
  uid = id
  await backend.auth.signInWithPassword({ email, password })
  await store.remove(...(await store.keys('wendlow.browser.health')))
})

test('the phone wins for steps, the person for everything else', async () => {
  await share({
    Steps: [
      { ...span(today, 9, 10), count: 8000 },
      { ...span(today, 9, 10), count: 7000, metadata: { dataOrigin: 'phone' } },
    ],
    Weight: [{ time: at(today, 8), weight: { inKilograms: 71 }, metadata }],
  })
  await saveMetric(uid, today, 'steps', 100, 'manual')
  await saveMetric(uid, today, 'weight', 72.5, 'manual')
  await saveMetric(uid, yesterday, 'steps', 4200, 'health_connect')
  const hub = await loadHub(uid, now)
  expect(hub.steps.slice(-3)).toEqual([
    { date: shiftDay(today, -2), value: null, source: null },
    { date: yesterday, value: 4200, source: 'health_connect' },
    { date: today, value: 8000, source: 'health_connect' },
  ])
  expect(hub.weight.at(-1)).toMatchObject({ value: 72.5, source: 'manual' })
  expect(await lastWeightKg(uid)).toBe(72.5)
  expect([hub.partial, hub.copies.map(({ metric, value }) => [metric, value])]).toEqual([
    [],
    [
      ['steps', 8000],
      ['weight', 71],
    ],
  ])
})

test('moving counts once, sitting still not at all, and a kept workout is told once', async () => {
  await share({
    ExerciseSession: [
      { ...span(today, 10, 10.5), exerciseType: 79, metadata: { id: 'same' } },
      { ...span(today, 12, 12.5), exerciseType: 56, metadata: { id: 'run' } },
      { ...span(today, 15, 17), exerciseType: 33, metadata: { id: 'breath' } },
    ],
    Distance: [{ ...span(today, 12, 12.25), distance: { inMeters: 4000 } }],
  })
  const walk = { started_at: at(today, 10), ended_at: at(today, 11), local_date: today, duration_s: 3600 }
  await backend.from('activity_sessions').insert({ user_id: uid, kind: 'walk', steps: 900, ...walk })
  const hub = await loadHub(uid, now)
  expect(hub.exercise.at(-1)?.value).toBe(90)
  expect(hub.steps.at(-1)).toMatchObject({ value: 900, source: 'wendlow' })
  expect(hub.workouts.map(({ name, minutes, distanceM }) => [name, minutes, distanceM])).toEqual([
    ['Guided breathing', 120, null],
    ['Running', 30, 4000],
    ['Walk', 60, null],
  ])

  // Written down one right after the other, both end at that moment. The run was measured as well.
  const typed = (start: number, end: number) => ({
    ...{ user_id: uid, local_date: today, kind: 'gym', duration_s: (end - start) * 3600 },
    ...{ started_at: span(today, start, end).startTime, ended_at: span(today, start, end).endTime },
  })
  await backend.from('activity_sessions').insert([typed(11.5, 12.5), typed(12, 12.5)])
  expect((await loadHub(uid, now)).exercise.at(-1)?.value).toBe(60 + 60 + 30)
})

/** Last night as each screen has it, and the lines of the day page and Today. */
async function told() {
  const [{ days, nights, partial }, hub, month, lines] = await Promise.all([
    loadSeries(uid, 'sleep', 30, now),
    loadHub(uid, now),
    loadNights(uid, yesterday, today),
    readDay(uid, yesterday, [daySource])(daySource),
  ])
  const { minutes, source, span } = hub.lastNight ?? {}
  const times = span ? timesOf(span) : ''
  expect(partial).toBe(false)
  expect([days.at(-2), hub.sleep.at(-2)]).toEqual([1, 2].map(() => ({ date: yesterday, value: minutes, source })))
  expect(nights.at(-2)).toMatchObject({ minutes, source, span })
  expect(month).toEqual({ state: 'ready', value: new Map([[yesterday, minutes]]) })
  expect(lines[0]).toMatchObject({ text: `Slept ${formatMinutes(minutes)}` })
  expect(lines[0]?.detail).toContain(times)
  return [minutes, source, times, ...lines.slice(1).map(({ text }) => text)]
}

test('whoever tells of a night tells the same one', async () => {
  const log = (bed: string, wake: string, is_typed: boolean) =>
    backend.from('sleep_logs').insert({ user_id: uid, bed_at: bed, wake_at: wake, local_date: yesterday, is_typed })
  await backend.from('journal_entries').insert({ user_id: uid, date: yesterday, sleep_hrs: 6 })
  expect(await told()).toEqual([360, 'diary', ''])
  await log(at(yesterday, 15), at(yesterday, 15, 20), false)
  expect(await told()).toEqual([360, 'diary', '', 'Napped 20 min'])
  await share({ SleepSession: [span(yesterday, 4, 8), span(yesterday, 16, 16.5)] })
  const naps = ['Napped 20 min', 'Napped 30 min']
  expect(await told()).toEqual([240, 'health_connect', '04:00 to 08:00', ...naps])
  await log(at(yesterday, 4, 30), at(yesterday, 7), true)
  expect(await told()).toEqual([150, 'log', '04:30 to 07:00', ...naps])
  await saveMetric(uid, yesterday, 'sleep', 145, 'manual')
  expect(await told()).toEqual([145, 'manual', '04:30 to 07:00', ...naps])
})

test('a night that a watch has cut before midnight is whole on each screen, and no copy of its beginning stays', async () => {
  const before = shiftDay(yesterday, -1)
  const begun = span(before, 22, 23.5)
  await share({ SleepSession: [begun] })
  await copyLately(uid, now)
  const kept = async () => {
    const stored = (await loadStored(uid, before, yesterday)).days
    return [before, yesterday].map((day) => stored.get(day)?.sleep?.healthConnect)
  }
  expect(await kept()).toEqual([90, undefined])
  await share({ SleepSession: [begun, span(yesterday, 0.25, 7)] })
  expect(await told()).toEqual([495, 'health_connect', '22:00 to 07:00'])
  await copyLately(uid, now)
  expect([await kept(), (await loadHub(uid, now)).copies]).toEqual([[undefined, 495], []])
  // On a phone without the watch.
  await share({})
  expect(await loadNights(uid, before, today)).toEqual({ state: 'ready', value: new Map([[yesterday, 495]]) })
})

test.each([true, false])(
  'two weeks of steps and nights stay on their days after a flight, noted: %s',
  async (isNoted) => {
    // Seventeen hours ahead of here or behind, until an hour ago.
    const here = -now.getTimezoneOffset() / 60
    const there = here + (here < -3 ? 17 : -17)
    const zone = `Etc/GMT${there > 0 ? '-' : '+'}${Math.abs(there)}`
    const days = [7, 6, 5].map((ago) => shiftDay(today, -ago))
    const atThere = (day: string, hour: number) =>
      new Date(Date.parse(`${day}T00:00:00Z`) + (hour - there) * 3_600_000).toISOString()
    // Who gets this version after the flight has only the records, which tell it too.
    const endZoneOffset = isNoted ? null : { totalSeconds: there * 3600 }
    await share({
      Steps: days.map((day, n) => ({
        startTime: atThere(day, 9),
        endTime: atThere(day, 10),
        count: 1000 * (n + 1),
        endZoneOffset,
        metadata,
      })),
      ExerciseSession: days.map((day) => ({ startTime: atThere(day, 9), endTime: atThere(day, 10), exerciseType: 56 })),
      SleepSession: days.map((day, n) => ({
        startTime: atThere(day, 3),
        endTime: atThere(day, 8 + n),
        endZoneOffset,
        metadata,
      })),
    })
    const noted = isNoted ? [{ zone, since: 0, until: Date.now() - 3_600_000 }] : []
    await store.set('wendlow:health:zones', JSON.stringify(noted))
    expect(await copyLately(uid, now)).toBe(true)
    const stored = (await loadStored(uid, days[0] ?? '', today)).days
    expect(
      [...stored].map(([day, { steps, sleep }]) => [day, steps?.healthConnect, sleep?.healthConnect]).sort(),
    ).toEqual(days.map((day, n) => [day, 1000 * (n + 1), 60 * (5 + n)]))
    const { copies, workouts } = await loadHub(uid, now)
    expect([copies, workouts.map(({ date }) => date).reverse()]).toEqual([[], days])
    await store.remove('wendlow:health:zones')
  },
)

test('a trip that only the records tell of leaves the days before it as they were', async () => {
  const ahead = now.getTimezoneOffset() < -300 ? -8 : 8
  const walked = (ago: number, hour: number, ahead = 0) => {
    const here = new Date(at(shiftDay(today, -ago), hour))
    const end = here.getTime() - ahead * 3_600_000
    const endZoneOffset = { totalSeconds: ahead * 3600 - here.getTimezoneOffset() * 60 }
    return { startTime: new Date(end - 60_000).toISOString(), endTime: new Date(end).toISOString(), endZoneOffset }
  }
  const atHome = [9, 8, 3].flatMap((ago) => [walked(ago, 2), walked(ago, 22)])
  const Steps = [...atHome, walked(6, 2, ahead), walked(6, 22, ahead)]
  await share({ Steps: Steps.map((span) => ({ ...span, count: 500, metadata })) })
  // The app was already open here before it could read them.
  await store.remove('wendlow:health:zones', CONNECTED_KEY)
  await knownStays()
  await askToShare(['Steps'], false)
  await copyLately(uid, now)
  const { days } = await loadStored(uid, shiftDay(today, -13), today)
  expect([...days].map(([day, { steps }]) => [day, steps?.healthConnect]).sort()).toEqual(
    [9, 8, 6, 3].map((ago) => [shiftDay(today, -ago), 1000]),
  )
  await store.remove('wendlow:health:zones')
})

test('what is kept follows the phone, and ends for good when somebody says so', async () => {
  await share({ Steps: [{ ...span(today, 9, 10), count: 800 }], SleepSession: [span(today, 3, 10.5)] })
  expect(await copyLately(uid, now)).toBe(true)
  const kept = async () => {
    const stored = (await loadStored(uid, yesterday, today)).days.get(today)
    return stored && [stored.steps?.healthConnect, stored.sleep?.healthConnect]
  }
  expect(await kept()).toEqual([800, 450])
  expect((await loadHub(uid, now)).copies).toEqual([])

  // Another phone, which doesn't know of the choice, has a load under way.
  const { copies } = await loadHub(uid, now).then(async (hub) => {
    await share({ Steps: [{ ...span(today, 9, 10), count: 900 }] })
    return { ...hub, copies: (await loadHub(uid, now)).copies }
  })
  expect(copies).toHaveLength(1)
  await stopCopies(uid)
  const row = { user_id: uid, date: today, metric_type: 'steps', value: 900, source: 'health_connect' }
  expect((await backend.from('health_metrics').insert(row)).error).toBeNull()
  expect([await keepCopies(uid, copies), await kept()]).toEqual([true, undefined])
  expect((await loadHub(uid, now)).copies).toEqual([])
})

test('what could not be read stays as it was, and no goal is made up', async () => {
  await saveMetric(uid, today, 'restingHr', 61, 'manual')
  const known = await loadHub(uid, now)
  expect(known.goals?.steps).toBe(6000)
  const send = globalThis.fetch
  const lost = jest.spyOn(globalThis, 'fetch')
  const lose = (what: RegExp) =>
    lost.mockImplementation((url, init) =>
      what.test(String(url)) ? Promise.reject(new TypeError('Failed to fetch')) : send(url, init),
    )
  try {
    lose(/health_metrics|health_goals/)
    const later = await loadHub(uid, now)
    expect([later.restingHr, later.goals]).toEqual([known.restingHr, known.goals])
    expect([later.partial, later.copies]).toEqual([['stored', 'goals'], []])
    expect((await loadHub(uuidv4(), now)).goals).toBeNull()
    // Without a connection the page keeps what it shows, and says how old that is.
    lose(/./)
    await expect(loadHub(uid, now)).rejects.toThrow()
    await expect(loadSeries(uid, 'weight', 30, now)).rejects.toThrow()
  } finally {
    lost.mockRestore()
  }
})
