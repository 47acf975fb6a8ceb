/*
 * Runs the health stores against a backend, with a new signed-in person for each test. The tests
 * write through the stores, read back through them or straight from the tables, and compare. Many
 * of them cover the awkward moments: an answer that gets lost, two calls that race, a write
 * repeated with the same id, or one that still waits on the phone. Several also keep a copy of a
 * day first and expect it to be gone after the change, since it would show old numbers.
 */
import { backend } from '@/core/data/backend'
import { keepCopy, readCopy } from '@/core/data/copies'
import { queueWrite } from '@/core/data/outbox'
import { isoDay, shiftDay } from '@/core/days'
import { uuidv4 } from '@/core/ids'
import { store } from '@/platform/store'
import { newPerson, whileHeld } from '../../../backend/testing'
import { loadProfile, loadWeightOnDay, saveProfile, setWeightOnDay } from './body-store'
import { byDate, latestWeightKg, loadDayNumbers, loadDayNumbersOn } from './day-numbers-store'
import { closeLongFast, endFast, FAST_RUNNING, loadFasts, startFast } from './fasts-store'
import { heavyDay } from './heavy-day'
import {
  clearManual,
  keepsCopies,
  loadDiary,
  loadGoals,
  loadSessions,
  loadStored,
  resumeCopies,
  saveGoals,
  saveMetric,
  sessionInterval,
  stopCopies,
} from './metrics-store'
import {
  goToBed,
  loadLogged,
  loadOpenNight,
  loadSleepLogs,
  logNight,
  NIGHT_OPEN,
  NIGHT_TOO_LONG,
  rateNight,
  removeNight,
  wakeUp,
} from './nights-store'
import { keepHcWorkout, logCalm, quickWorkout } from './quick-workout'
import { cachedShowCalories, knownShowCalories, loadShowCalories, setShowCalories } from './show-calories'
import { addWater, loadNumbersAndGlasses, loadWater, loadWaterDays, removeWater } from './water-store'

const today = isoDay(new Date())
const HOUR = 3_600_000
/**
 * Reckoned anew from the clock at each call; negative hours lie ahead, so ago(-13) is 13 hours
 * from now.
 */
const ago = (hours: number) => new Date(Date.now() - hours * HOUR)
let uid: string

// A person of one's own for each test keeps the rows of one test out of the counts of the next.
beforeEach(async () => {
  const { email, password, id } = await newPerson()
  uid = id
  await backend.auth.signInWithPassword({ email, password })
})

/** The next write arrives, but its answer never comes. */
function loseAnswer() {
  // Taken before the spy is set, as send would otherwise be the spy and call itself.
  const send = globalThis.fetch
  const lost = jest.spyOn(globalThis, 'fetch').mockImplementation(async (url, init) => {
    const answer = await send(url, init)
    // Reads get their answers and leave the spy in place, so the loss waits for the first request
    // that writes.
    if ((init?.method ?? 'GET') === 'GET') return answer
    // Restored before the throw, so whatever the store asks next to find out what happened gets
    // through.
    lost.mockRestore()
    throw new TypeError('Failed to fetch')
  })
}

/** What was typed for today, and the copy that counts. */
async function metricsOf() {
  const stored = (await loadStored(uid, today, today)).days.get(today)
  // Leaves out own and others, so that tests compare only the numbers by source. A day with
  // nothing stored stays undefined.
  return stored && Object.fromEntries(Object.entries(stored).map(([key, { own, others, ...number }]) => [key, number]))
}

test('a typed number takes the place of the one before, a copy stands beside it', async () => {
  const rows = () => backend.from('health_metrics').select('value, created_at').order('created_at')
  expect(await saveMetric(uid, today, 'sleep', 450, 'manual')).toBeNull()
  const first = (await rows()).data
  // Sleep goes in as minutes and is stored as hours: 450 minutes are 7.5.
  expect(first).toMatchObject([{ value: 7.5 }])
  await saveMetric(uid, today, 'sleep', 7, 'manual')
  await saveMetric(uid, today, 'sleep', 400, 'health_connect')
  // Kept after the saves, so that it is clearManual that has to drop it.
  await keepCopy(uid, `day:${today}`, ['Slept 0.1 h'])
  // The typed row keeps its created_at, so it was changed and not replaced. Two decimals are
  // enough to get the minutes back: 7 minutes are stored as 0.12 h, which is 7.2 minutes and reads
  // as 7, and 400 are stored as 6.67 h, which is 400.2.
  expect((await rows()).data).toMatchObject([{ value: 0.12, created_at: first?.[0]?.created_at }, { value: 6.67 }])
  expect(await metricsOf()).toEqual({ sleep: { manual: 7, healthConnect: 400 } })
  expect(await clearManual(uid, today, 'sleep')).toBeNull()
  expect([await metricsOf(), await readCopy(uid, `day:${today}`)]).toEqual([{ sleep: { healthConnect: 400 } }, null])
})

test('no steps on the phone give way to an older count, and what was logged quickly counts as typed', async () => {
  const row = { user_id: uid, date: today, metric_type: 'steps', unit: 'steps' }
  await backend.from('health_metrics').insert({ ...row, value: 900, source: 'health_connect' })
  // Comes after the 900 and from the same source. A phone's 0 must not hide the count that was
  // there before it.
  await backend.from('health_metrics').insert({ ...row, value: 0, source: 'health_connect' })
  await backend.from('health_metrics').insert({ ...row, value: 5, source: 'quick_log' })
  await saveMetric(uid, today, 'steps', 0, 'manual')
  expect(await metricsOf()).toEqual({ steps: { manual: 0, healthConnect: 900 } })
  const { data } = await backend.from('health_metrics').select('source, value').neq('source', 'health_connect')
  // The typed 0 went into the quick_log row in place of its 5, and that row kept its source.
  // Unlike a phone's 0, a typed one counts.
  expect(data).toEqual([{ source: 'quick_log', value: 0 }])
})

test('copies end and begin again with their switch, and the goals stay', async () => {
  expect(await loadGoals(uid)).toEqual({ steps: 6000, sleepMin: 480, keepCopies: true, editable: true })
  // Each call names one goal only, and the other must keep its value. Steps are rounded to whole
  // ones, 8000.4 to 8000.
  await saveGoals(uid, { sleepMin: 450 })
  await saveGoals(uid, { steps: 8000.4 })
  await saveMetric(uid, today, 'weight', 72.456, 'manual')
  await saveMetric(uid, today, 'steps', 4000, 'health_connect')
  expect(await stopCopies(uid)).toBeNull()
  // With the switch off a copy is passed over without an error: null comes back, yet the steps are
  // not among the metrics below. The typed weight stays, rounded to 72.46.
  expect(await saveMetric(uid, today, 'steps', 5000, 'health_connect')).toBeNull()
  expect(await metricsOf()).toEqual({ weight: { manual: 72.46 } })
  expect(await loadGoals(uid)).toMatchObject({ steps: 8000, sleepMin: 450, keepCopies: false })
  await resumeCopies(uid)
  expect(await keepsCopies(uid)).toBe(true)
})

test('a copy that is just being written ends with the others', async () => {
  // Plain SQL, because the insert has to be held open while stopCopies runs. A delete that saw
  // only finished rows would miss this one, and a copy would outlive the switch.
  const copy = `insert into health_metrics (user_id, date, metric_type, value, source)
    values ($1, $2, 'steps', 1, 'health_connect') returning id`
  expect(await whileHeld(copy, [uid, today], () => stopCopies(uid))).toBeNull()
  expect(await metricsOf()).toBeUndefined()
})

test("the diary's numbers come as numbers, and only one's own", async () => {
  const page = (date: string, numbers: object) =>
    backend
      .from('journal_entries')
      .upsert({ user_id: uid, date, mood: 'calm' }, { onConflict: 'user_id,date' })
      .then(() => backend.from('journal_entries').update(numbers).eq('user_id', uid).eq('date', date))
  // Only the time of going to bed is given here. The diary below therefore yields 7.25 h as 435
  // minutes, but no span, as that needs both ends.
  await page('2026-03-01', { weight_kg: 71.5, sleep_hrs: 7.25, sleep_at: '23:30' })
  await page('2026-03-02', { calories: 2200 })
  await page('2026-03-03', { weight_kg: 70 })

  // A null start leaves the range open at that end. The page of 3 March falls outside it, while
  // latestWeightKg, which takes no range, finds its 70.
  const { rows, error } = await loadDayNumbers(uid, null, '2026-03-02')
  expect(error).toBeNull()
  expect([...byDate(rows).keys()]).toEqual(['2026-03-01', '2026-03-02'])
  expect(rows[0]).toMatchObject({ weight_kg: 71.5, sleep_hrs: 7.25, sleep_at: '23:30', wake_at: null })
  expect(await loadDayNumbersOn(uid, '2026-03-09')).toEqual({ row: null, error: null })
  expect(await latestWeightKg(uid)).toEqual({ weightKg: 70, error: null })
  const diary = await loadDiary(uid, '2026-03-01', '2026-03-02')
  expect(diary.get('2026-03-01')).toEqual({ weight: 71.5, night: { minutes: 435, span: null }, mood: 'calm' })
  expect(diary.get('2026-03-02')).toEqual({ weight: null, night: null, mood: 'calm' })

  // A second person signs in and asks for the whole range: the pages of the first must not turn
  // up.
  const { email, password, id } = await newPerson()
  await backend.auth.signInWithPassword({ email, password })
  expect(await loadDayNumbers(id, null, null)).toEqual({ rows: [], error: null })
})

test('the profile begins with its defaults, whichever choice comes first', async () => {
  const unset = { heightCm: null, showBmi: false, glassMl: 250, waterGoalMl: 2000, fastingOn: false }
  expect(await loadProfile(uid)).toEqual({ profile: unset, available: true, failed: false })
  expect(await loadWeightOnDay(uid)).toBe(true)
  await keepCopy(uid, 'day:2026-03-01', ['Weighed 71 kg'])
  // The choice is made before any profile was saved, so it can't rely on a stored one. It also
  // drops the kept day, which speaks of a weight.
  expect([await setWeightOnDay(uid, false), await readCopy(uid, 'day:2026-03-01')]).toEqual([null, null])
  expect(await saveProfile(uid, { height_cm: 175.5 })).toBeNull()
  expect((await loadProfile(uid)).profile).toEqual({ ...unset, heightCm: 175.5 })
  // Saving the height afterwards must leave the earlier choice as it was.
  expect(await loadWeightOnDay(uid)).toBe(false)
  expect(await store.get(`wendlow:body:weight-on-day:${uid}`)).toBe('0')
})

test('a glass sent twice is one glass', async () => {
  const id = uuidv4()
  // The same id twice, as when a glass is sent again. 250.4 is rounded to 250, and the day's sum
  // stays 250, not 500.
  for (const ml of [250.4, 250]) expect(await addWater(uid, ml, id)).toEqual({ state: 'ready', value: { id } })
  const yesterday = shiftDay(today, -1)
  // Noon in local time, well away from both midnights, so the glass surely falls on yesterday.
  await addWater(uid, 500, uuidv4(), new Date(`${yesterday}T12:00`))
  expect((await loadWater(uid, today)).logs).toMatchObject([{ id, ml: 250 }])
  const { byDate: days } = await loadWaterDays(uid, shiftDay(today, -6), today)
  expect(Object.fromEntries(days)).toEqual({ [today]: 250, [yesterday]: 500 })
  // The diary's own number goes first.
  await backend.from('journal_entries').insert({ date: today, content: 'Hot', water_litres: 2 })
  // Yesterday has no diary number, so its 500 ml give 0.5 litres. Today the diary's 2 stands, and
  // the 250 ml are not added to it.
  const { rows } = await loadNumbersAndGlasses(uid, yesterday, today)
  expect(rows.map(({ date, water_litres }) => [date, water_litres]).sort()).toEqual([
    [yesterday, 0.5],
    [today, 2],
  ])
  await keepCopy(uid, `day:${today}`, ['Drank 0.25 L of water'])
  // Another one goes while it is still being saved.
  const poured = uuidv4()
  // The removal sets out before the glass has been saved. Whichever arrives first, the glass must
  // not be there in the end.
  await Promise.all([addWater(uid, 330, poured), removeWater(uid, poured, today)])
  await removeWater(uid, id, today)
  expect(await readCopy(uid, `day:${today}`)).toBeNull()
  expect((await loadWater(uid, today)).logs).toEqual([])
})

test('one night is open at a time and closes once', async () => {
  expect(await goToBed(uid, ago(8))).toBeNull()
  expect(await goToBed(uid)).toBe(NIGHT_OPEN)
  const { open } = await loadOpenNight(uid)
  if (!open) throw new Error('No night is open')
  expect(await wakeUp(open)).toEqual({ error: null, kept: true })
  // A second closing changes nothing and says so, with kept false.
  expect(await wakeUp(open)).toEqual({ error: 'That night was already closed.', kept: false })
  expect(await rateNight(open.id, 4, ' deep ')).toBeNull()
  // Without a note the second rating changes only the quality; the trimmed "deep" stays.
  expect(await rateNight(open.id, 5)).toBeNull()
  const { logs } = await loadSleepLogs(uid, today, today)
  expect(logs).toMatchObject([{ id: open.id, minutes: 480, quality: 5, note: 'deep', local_date: today }])
  // A phone that still shows the night as open is asked the evening after: what it takes for too long stays.
  expect(await wakeUp(open, ago(-13))).toEqual({ error: 'That night was already closed.', kept: false })
  // Bed 8 hours ago and waking 13 hours ahead would make 21 hours, long enough for an open night
  // to be dropped. This one is closed and must come through unchanged.
  expect((await loadSleepLogs(uid, today, today)).logs).toEqual(logs)
})

test('what was no night is dropped, and the next one can begin', async () => {
  for (const [hours, sentence] of [
    [21, NIGHT_TOO_LONG],
    [0, 'That night was under a minute, so it was not kept.'],
  ] as const) {
    // On the second round this also shows that the night of the first is gone, as goToBed would
    // answer NIGHT_OPEN otherwise.
    expect(await goToBed(uid, ago(hours))).toBeNull()
    const { open } = await loadOpenNight(uid)
    expect(open && (await wakeUp(open))).toEqual({ error: sentence, kept: false })
  }
  // Two minutes ahead is refused, while the 30 seconds in the last case pass: a little difference
  // between clocks is no mistake.
  expect(await logNight(uid, Date.now() - 8 * HOUR, Date.now() + 120_000, 3)).toBe(
    'That wake time has not happened yet.',
  )
  expect(await logNight(uid, Date.now(), Date.now() - HOUR, 3)).toBe(
    'Bedtime must be before waking, and under 20 hours.',
  )
  expect(await logNight(uid, Date.now() - 8 * HOUR, Date.now() + 30_000, 3)).toBeNull()
})

test('getting up counts once, also where only the answer to "I\'m up" got lost', async () => {
  await goToBed(uid, ago(8))
  const { open } = await loadOpenNight(uid)
  // Set only after the night was begun and read, so the write that loses its answer is the one of
  // wakeUp. Its outcome must not be mistaken for a night that somebody closed earlier.
  loseAnswer()
  expect(open && (await wakeUp(open))).toEqual({ error: null, kept: true })
})

test('what arrived and only got no answer is never said to have failed, nor stored twice', async () => {
  // Functions and not promises, so that each write begins only after loseAnswer has been set for
  // it. Their order matters too: clearManual needs the steps saved just before.
  for (const write of [
    () => saveMetric(uid, today, 'steps', 4000, 'manual'),
    () => clearManual(uid, today, 'steps'),
    () => stopCopies(uid),
    () => saveProfile(uid, { height_cm: 175 }),
    () => setShowCalories(uid, false),
    () => logNight(uid, ago(9).getTime(), ago(1).getTime(), null),
  ]) {
    loseAnswer()
    expect(await write()).toBeNull()
  }
  // One row shows that logNight, having lost its answer, did not store the night again.
  expect((await backend.from('sleep_logs').select('id')).data).toHaveLength(1)
})

test('a night that was closed too late is the typed one from then on, with its rating', async () => {
  await goToBed(uid, ago(12))
  const { open } = await loadOpenNight(uid)
  // Bed 12 hours ago and up 1 hour ago are 660 minutes. The typed night below ends 5 hours ago and
  // has 420.
  expect(open && (await wakeUp(open, ago(1)))).toMatchObject({ kept: true })
  await rateNight(open?.id ?? '', 4)
  const [bed, wake] = [ago(12).getTime(), ago(5).getTime()]
  expect(await logNight(uid, bed, wake, null)).toBeNull()
  // Asks for yesterday as well, because the hour at which the test runs decides on which day the
  // night ended.
  const counted = async () => [...((await loadLogged(uid, shiftDay(today, -1), today)) ?? new Map()).values()].flat()
  const [typed, ...others] = await counted()
  // Only the typed night counts. It names the one it corrects and takes over its rating of 4,
  // since it was given none itself.
  expect([typed, others]).toMatchObject([{ minutes: 420, quality: 4, corrects: [expect.anything()] }, []])

  await keepCopy(uid, `day:${typed?.date}`, ['Slept 7 h'])
  expect([await removeNight(typed?.id ?? ''), await readCopy(uid, `day:${typed?.date}`)]).toEqual([null, null])
  // The closed night was only set aside, not deleted: once the typed one is removed, its 660
  // minutes count again.
  expect(await counted()).toMatchObject([{ minutes: 660, isTyped: false }])
})

test('last night typed again corrects the typed one, and no other', async () => {
  const nightsFrom = async (day: string) =>
    (await loadSleepLogs(uid, day, day)).logs.map(({ bed_at, wake_at, quality }) => [bed_at, wake_at, quality])
  const at = (time: string) => new Date(`2026-03-0${time}:00Z`)
  // A half hour written straight to the table, without a word on whether it was typed. It lies
  // within the nights typed below and must still be left alone.
  await backend.from('sleep_logs').insert({
    ...{ user_id: uid, bed_at: at('3T21:00').toISOString(), wake_at: at('3T21:30').toISOString() },
    local_date: '2026-03-04',
  })
  expect(await logNight(uid, at('3T20:10').getTime(), at('4T05:05').getTime(), 4)).toBeNull()
  // Same bedtime, an earlier waking and no rating: this replaces the 05:05 typed before and keeps
  // its 4.
  expect(await logNight(uid, at('3T20:10').getTime(), at('4T04:05').getTime(), null)).toBeNull()
  const day = isoDay(at('4T04:05'))
  // The day of waking depends on the time zone. Where it is 4 March already, the set keeps that
  // day from being read twice.
  const nights = [...new Set([day, '2026-03-04'])]
  const all = (await Promise.all(nights.map(nightsFrom))).flat()
  expect(all.map(([, wake, quality]) => [new Date(wake ?? 0).toISOString().slice(11, 16), quality]).sort()).toEqual([
    ['04:05', 4],
    ['21:30', null],
  ])
})

test("a server that doesn't know which nights were typed takes them all the same, and corrects them", async () => {
  const send = globalThis.fetch
  const older = jest.spyOn(globalThis, 'fetch').mockImplementation(async (url, init) => {
    // Looks in the address and the body, so that both a filter on the column and a row that holds
    // it are refused, as by a server without it.
    if (`${url}${init?.body}`.includes('is_typed')) {
      const unknown = { code: 'PGRST204', message: "Could not find the 'is_typed' column in the schema cache" }
      return new Response(JSON.stringify(unknown), { status: 400 })
    }
    const answer = await send(url, init)
    const text = await answer.text()
    // Takes the column out of the answers too. An empty text becomes null, because a Response with
    // a status such as 204 throws when it is given a body, even an empty one.
    return new Response(text.replaceAll(/,"is_typed":\w+/g, '') || null, answer)
  })
  try {
    const at = (clock: string) => Date.parse(`2026-03-04T${clock}`)
    // The second night has the same bedtime and takes the place of the first, leaving a single one
    // of 360 minutes.
    for (const wake of ['07:00', '06:00']) expect(await logNight(uid, at('00:00'), at(wake), null)).toBeNull()
    expect((await loadSleepLogs(uid, '2026-03-04', '2026-03-04')).logs).toMatchObject([{ minutes: 360 }])
  } finally {
    // Also after a failed expectation, or the later tests would talk to the older server.
    older.mockRestore()
  }
})

test('one fast runs at a time, and one left running ends after 36 hours', async () => {
  // 600 minutes are 10 hours, too few. The 1440 of the next line are 24 hours, the upper limit,
  // which is allowed.
  expect(await startFast(uid, 600)).toBe('A target between 12 and 24 hours, or none.')
  expect(await startFast(uid, 1440, ago(40))).toBeNull()
  expect(await startFast(uid, null)).toBe(FAST_RUNNING)
  const { open } = await loadFasts(uid)
  if (!open) throw new Error('No fast is running')
  const start = Date.parse(open.started_at)
  // One millisecond short of 36 hours the fast is left running. By the real clock it is 40 hours
  // old and gets closed, once.
  expect(await closeLongFast(open, start + 36 * HOUR - 1)).toBe(false)
  expect(await closeLongFast(open)).toBe(true)
  expect(await closeLongFast(open)).toBe(false)
  expect(await endFast(open.id)).toBe('That fast had already ended.')
  const { past } = await loadFasts(uid)
  // It ends 36 hours after its start, not at the moment when somebody noticed.
  expect(Date.parse(past[0]?.ended_at ?? '') - start).toBe(36 * HOUR)
})

test('a quick workout tapped again is one, and once it was seen other minutes are another', async () => {
  const id = uuidv4()
  const at = new Date(2026, 2, 2, 0, 20)
  // The id is the same for every tap. The label has a leading space and 100 runners, each of them
  // two UTF-16 units, to show that it is trimmed and cut at 80 whole characters.
  const save = (minutes: number) => quickWorkout(uid, minutes, 'run', id, at, 5000.126, ` ${'🏃'.repeat(100)}`)
  for (const minutes of [40, 45, 45]) expect(await save(minutes)).toEqual({ state: 'ready', value: { id } })
  // Reading the sessions is what makes the workout seen. The tap with 30 minutes that follows must
  // leave the 45 minutes alone and become a row of its own.
  await loadSessions(uid, '2026-03-02', '2026-03-02')
  expect(await save(30)).toMatchObject({ state: 'ready' })
  const { rows } = await loadSessions(uid, '2026-03-02', '2026-03-02')
  expect(rows.map((row) => row.duration_s)).toEqual([1800, 2700])
  expect(rows[1]).toMatchObject({ id, kind: 'run', label: '🏃'.repeat(80), distance_m: 5000.13 })
  // The given moment is the end: 45 minutes before 00:20 is 23:35 on the day before, yet the
  // workout is listed under 2 March.
  expect(rows[1] && sessionInterval(rows[1])).toEqual({ start: at.getTime() - 45 * 60_000, end: at.getTime() })
  for (const minutes of [0.4, 600.5])
    expect(await quickWorkout(uid, minutes, 'gym', uuidv4())).toMatchObject({ message: 'workout:minutes' })
  expect(await quickWorkout(uid, 5, 'walk', id, at, 500_000.01)).toMatchObject({ message: 'workout:distance' })
})

test('a workout of the health records is kept once, also when two taps race', async () => {
  const start = new Date(2026, 2, 1, 23, 59).getTime()
  // 300 milliseconds, which would round to no seconds at all; the stored duration is 1 second.
  const times = { date: '2026-03-01', start, end: start + 300 }
  const workout = { ...times, name: `${'a'.repeat(79)}🏃`, kind: 'walk' as const, distanceM: null }
  // Both taps start before either is saved. Neither may report an error, and one row may remain.
  expect(await Promise.all([keepHcWorkout(uid, workout), keepHcWorkout(uid, workout)])).toEqual([null, null])
  // The id is made once for both calls, which makes the second a repetition. The end lies an hour
  // after 23:59, so this row belongs to 2 March.
  const calm = [uid, 'Sat quietly', 0.2, new Date(start), new Date(start + HOUR), uuidv4()] as const
  expect([await logCalm(...calm), await logCalm(...calm)]).toEqual([null, null])
  const { rows } = await loadSessions(uid, '2026-03-01', '2026-03-02')
  expect(rows.map(({ source, duration_s, local_date }) => [source, duration_s, local_date])).toEqual([
    ['manual', 1, '2026-03-02'],
    ['health_connect', 1, '2026-03-01'],
  ])
})

// Without a start and an end, a duration is needed for a span, and an end before the start gives
// none.
test.each([
  [{ created_at: '2026-03-01T10:00:00Z' }, null],
  [{ created_at: '2026-03-01T10:00:00Z', duration_s: 60 }, 60_000],
  [{ started_at: '2026-03-01T10:00:00Z', ended_at: '2026-03-01T09:00:00Z' }, null],
])('the span of %j', (row, length) => {
  const span = sessionInterval(row)
  expect(span && span.end - span.start).toBe(length)
})

test('whoever never chose sees calories, and a choice is known at once', async () => {
  // Must come before loadShowCalories: until then nothing is known, which is null and not the
  // default of true.
  expect([knownShowCalories(uid), await cachedShowCalories(uid)]).toEqual([null, null])
  expect(await loadShowCalories(uid)).toBe(true)
  await keepCopy(uid, 'day:2026-03-01', ['Lunch: Egg · 80 kcal'])
  expect(await setShowCalories(uid, false)).toBeNull()
  // The list is worked out from left to right, so knownShowCalories has to know the choice before
  // anything is loaded again.
  expect([knownShowCalories(uid), await cachedShowCalories(uid), await loadShowCalories(uid)]).toEqual([
    false,
    false,
    false,
  ])
  // The kept day had calories in its words, so it may not outlive the choice to hide them.
  expect(await readCopy(uid, 'day:2026-03-01')).toBeNull()
})

test("the newest mood of today makes a heavy day, and so does yesterday's page while it is fresh", async () => {
  expect(await heavyDay(uid)).toBe(false)
  const yesterday = shiftDay(today, -1)
  await backend.from('journal_entries').insert({ user_id: uid, date: yesterday, mood: 'down' })
  expect(await heavyDay(uid)).toBe(true)
  // Seen from 25 hours later, the same page is no longer fresh.
  expect(await heavyDay(uid, new Date(Date.now() + 25 * HOUR))).toBe(false)
  const checkin = (mood: string, at: Date) => ({ user_id: uid, local_date: today, mood, at: at.toISOString() })
  // The heavy mood is written last but was felt 6 minutes earlier. The time of the mood decides,
  // not the order of the rows, and a light mood today outweighs yesterday's page.
  await backend.from('mood_checkins').insert([checkin('happy', new Date()), checkin('tired', ago(0.1))])
  expect(await heavyDay(uid)).toBe(false)
  await backend.from('mood_checkins').insert(checkin('tired', new Date(Date.now() + 1000)))
  expect(await heavyDay(uid)).toBe(true)
})

test.each([
  ['a heavy mood', 'overwhelmed', true, true],
  ['a light mood', 'happy', false, null],
])('%s that waits on the phone counts', async (_, mood, isHeavy, unread) => {
  // The stored page says the opposite of the mood that will wait, so the answer has to turn round
  // once that mood is queued.
  await backend.from('journal_entries').insert({ user_id: uid, date: today, mood: isHeavy ? 'happy' : 'down' })
  expect(await heavyDay(uid)).toBe(!isHeavy)
  await queueWrite(uid, 'checkin', uuidv4(), { input: { mood, energy: null, tags: [], note: '', source: 'today' } })
  expect(await heavyDay(uid)).toBe(isHeavy)
  const line = jest.spyOn(globalThis, 'fetch').mockRejectedValue(new TypeError('Failed to fetch'))
  // Without a connection a waiting heavy mood is still enough for true. A light one gives null,
  // for not known, since the stored moods can't be read.
  expect(await heavyDay(uid)).toBe(unread)
  line.mockRestore()
})

test('the mood of a page that waits on the phone stands for the stored one', async () => {
  await backend.from('journal_entries').insert({ user_id: uid, date: today, mood: 'happy' })
  await queueWrite(uid, 'diary_page', today, { page: { mood: 'down' } })
  expect(await heavyDay(uid)).toBe(true)
  // Queued under the same day as the page before, so the newer one is what counts.
  await queueWrite(uid, 'diary_page', today, { page: { mood: 'happy' } })
  expect(await heavyDay(uid)).toBe(false)
})
