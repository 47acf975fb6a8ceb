import { backend } from '@/core/data/backend'
import { isoDay } from '@/core/days'
import { uuidv4 } from '@/core/ids'
import { newPerson } from '../../../../backend/testing'
import { sessionDetail, stepsOf, type TodaySession, typedSeconds } from './activity-rules'
import { loadSessionsOn, saveSession } from './activity-store'

const minutes: [typed: string, seconds: number | null][] = [
  [' ', null],
  ['45', 2700],
  ['4.5', 270],
  ['4,5', 270],
  ['1,200', 72_000],
  ['030', 1800],
  ['0', Number.NaN],
  ['.', Number.NaN],
]
test.each(minutes)('"%s" minutes', (typed, seconds) => {
  expect(typedSeconds(typed)).toBe(seconds)
})

const none = { id: '', label: null, duration_s: null, distance_m: null, steps: null, note: null, intensity: null }
const details: [session: Partial<TodaySession> & { kind: string }, detail: string][] = [
  [
    { kind: 'walk', duration_s: 30, distance_m: 1234, steps: 1600, intensity: 3 },
    '1 min · 1.23 km · 1,600 steps · Steady',
  ],
  [{ kind: 'skincare', duration_s: 0 }, 'Routine'],
  [{ kind: 'swim' }, 'Other'],
]
test.each(details)('the details of %o', (session, detail) => {
  expect(sessionDetail({ ...none, ...session })).toBe(detail)
})

test('steps of walks count where neither the phone nor the person says a number', () => {
  const walks = [
    { kind: 'walk', steps: 900 },
    { kind: 'walk', steps: 100 },
    { kind: 'run', steps: 5000 },
  ]
  expect(stepsOf({ manual: 5, healthConnect: 7 }, walks).value).toBe(7)
  expect(stepsOf({ manual: 5 }, walks).value).toBe(5)
  expect(stepsOf({}, walks)).toEqual({ value: 1000, source: 'wendlow' })
  expect(stepsOf(null, walks).value).toBeNull()
})

test('a session is stored once however often it is sent, and corrected until it may have been seen', async () => {
  const { email, password, id: uid } = await newPerson()
  await backend.auth.signInWithPassword({ email, password })
  const id = uuidv4()
  const today = isoDay(new Date())
  const stretch = { day: today, kind: 'stretch', label: ' ', seconds: 600, note: 'Stiff' } as const
  const ready = (at: string) => ({ state: 'ready', value: { id: at } })
  expect(await saveSession(uid, id, stretch)).toEqual(ready(id))
  expect(await saveSession(uid, id, stretch)).toEqual(ready(id))
  expect(await saveSession(uid, id, { ...stretch, seconds: 900 })).toEqual(ready(id))
  expect(await loadSessionsOn(uid, today)).toMatchObject({ value: [{ label: null, duration_s: 900, note: 'Stiff' }] })

  // It stands in the list by now: other words are another session.
  await saveSession(uid, id, { ...stretch, kind: 'gym' })
  expect(await loadSessionsOn(uid, today)).toMatchObject({ value: [{ kind: 'gym' }, { kind: 'stretch' }] })
})
