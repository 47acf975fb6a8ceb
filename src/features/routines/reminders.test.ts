import { backend } from '@/core/data/backend'
import { isoDay, shiftDay } from '@/core/days'
import { uuidv4 } from '@/core/ids'
import { forgetNudgesOnThisPhone } from '@/features/notifications/nudges'
import { laidNotices } from '@/platform/notifications'
import { store } from '@/platform/store'
import { newPerson } from '../../../backend/testing'
import { answerStep } from './answer-step'
import type { RoutineAway } from './away-rules'
import { reminderTimes, remindOf, syncRoutineReminders } from './reminders'
import type { Routine } from './routine-rules'
import { archiveRoutine, startAway } from './routines-store'
import { ensureRun, finishRun } from './runs-store'
import { newStep, saveRoutine } from './save-routine'

const SATURDAY = '2026-03-07'

const away = (kind: RoutineAway['kind'], startsOn: string, endsOn: string): RoutineAway => ({
  id: '',
  routineId: null,
  kind,
  reason: null,
  startsOn,
  endsOn,
})

test('reminders come on days with steps, outside of breaks, and at their own time in Ramadan', () => {
  const step = { id: 's', days: [], sortOrder: 0 }
  const routine = { id: 'r', days: [1, 2, 3, 4, 5], remindAt: '07:30', archivedAt: null, steps: [step] }
  const times = (changes: object, aways: RoutineAway[] = [], finished = false) =>
    reminderTimes({ ...routine, ...changes } as unknown as Routine, {
      aways,
      ramadanAt: '04:15',
      today: SATURDAY,
      finished,
    }).map(({ at }) => `${isoDay(at).slice(8)} ${at.getHours()}`)
  expect(times({})).toHaveLength(10)
  expect(times({}, [away('away', '2026-03-09', '2026-03-12')])).toHaveLength(6)
  expect(times({ remindAt: null }, [away('ramadan', '2026-03-08', '2026-03-10')])).toEqual(['09 4', '10 4'])
  expect(times({ steps: [{ ...step, days: [3] }] })).toEqual(['11 7', '18 7'])
  expect([times({ days: [] }), times({ days: [] }, [], true)].map((laid) => laid.length)).toEqual([14, 13])
  expect(times({ archivedAt: SATURDAY })).toEqual([])
})

test('what is laid follows routines, breaks and runs, and comes back after signing in again', async () => {
  const { email, password, id: uid } = await newPerson()
  await backend.auth.signInWithPassword({ email, password })
  await store.set('wendlow.browser.notices', 'granted')
  const today = isoDay(new Date())
  const laid = async () => {
    await syncRoutineReminders(uid)
    return (await laidNotices()).map(({ identifier }) => identifier.slice(-10)).sort()
  }
  const id = uuidv4()
  const steps = [newStep({ title: 'Water' })]
  // Ahead today as well, whenever this runs but in the last minute of a day.
  const routine = {
    id,
    isNew: true,
    name: 'Tea',
    part: 'evening',
    kind: 'routine',
    emoji: '🌙',
    remindAt: '23:59',
  } as const
  await saveRoutine(uid, { ...routine, anchor: null, days: [], steps, knownSteps: [] })
  const set = store.set
  const full = jest
    .spyOn(store, 'set')
    .mockImplementation((key, value) =>
      key.includes('.notice:') ? Promise.reject(new Error('full')) : set(key, value),
    )
  expect(await remindOf(uid, id)).toBe(false)
  full.mockRestore()
  expect(await remindOf(uid, id)).toBe(true)
  const days = await laid()
  expect([days.length, days[0]]).toEqual([14, today])
  const [notice] = await laidNotices()
  expect(notice?.content).toMatchObject({
    title: '🌙 Tea',
    body: 'Tea is ready when you are. 1 step.',
    data: { url: `/routine-run?id=${id}` },
  })

  await forgetNudgesOnThisPhone()
  expect(await laidNotices()).toEqual([])
  expect(await laid()).toEqual(days)

  const run = await ensureRun(uid, id, today)
  const [step] = steps
  const answer = async (status: 'done' | null) => {
    if (run && step) await answerStep(uid, run, step, status, { habits: true, routineName: 'Tea' })
    return (await laid())[0]
  }
  // Nobody has to press "Finish" for it.
  expect([await answer('done'), await answer(null)]).toEqual([shiftDay(today, 1), today])
  if (run) await finishRun(run)
  expect((await laid())[0]).toBe(shiftDay(today, 1))
  const rest = { id: uuidv4(), routineId: id, kind: 'away', reason: null, startsOn: today, endsOn: shiftDay(today, 3) }
  await startAway(uid, rest as RoutineAway)
  expect(await laid()).toHaveLength(10)
  // On another phone.
  await archiveRoutine(id)
  expect(await laid()).toEqual([])
})
