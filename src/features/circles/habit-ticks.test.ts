import { isoDay, shiftDay } from '@/core/days'
import type { DialogQuestion } from '@/platform/dialog'
import { type Backend, newPerson, operate, type Person, startBackend } from '../../../backend/testing'
import { habitsToTick, tickedLine } from './habit-rules'

const mockAsked: DialogQuestion[] = []
/** What the person does with the next questions: a button's name, or nothing for closing it. */
const mockAnswers: (string | null)[] = []

jest.mock('@/platform/dialog', () => ({
  showDialog(question: DialogQuestion) {
    mockAsked.push(question)
    const button = question.buttons?.find(({ text }) => text === mockAnswers[0])
    const answer = mockAnswers.shift() ? button?.onPress : question.onDismiss
    answer?.()
  },
}))

const mockTold: string[] = []
let mockUndo = async (): Promise<unknown> => undefined
jest.mock('@/ui/motion/toast', () => ({
  toast: {
    show({ text, undo }: { text: string; undo: typeof mockUndo }) {
      mockTold.push(text)
      mockUndo = undo
    },
    offers: (undo: unknown) => undo === mockUndo,
  },
}))

const today = isoDay(new Date())
type App = typeof import('./habit-ticks') & typeof import('./circle-today')

let server: Backend
let me: Person

/** The app as it starts anew on a phone that talks to the given server. */
async function launch(url: string, person: Person): Promise<App> {
  process.env.EXPO_PUBLIC_BACKEND_URL = url
  jest.resetModules()
  const { backend } = require('@/core/data/backend')
  await backend.auth.signInWithPassword(person)
  return { ...require('./habit-ticks'), ...require('./circle-today') }
}

beforeAll(async () => {
  server = await startBackend()
})
afterAll(() => server?.stop())
beforeEach(async () => {
  me = await newPerson(server.url)
  mockAsked.length = 0
})

async function newCircle(name: string, source: string | null = 'walk') {
  const made = await me.client.rpc('create_circle_v2', { circle_name: name }).single<{ id: string }>()
  const circle = made.data?.id ?? ''
  await me.client.rpc('set_circle_kind', { _circle_id: circle, _kind: 'fitness' })
  const habit = await me.client
    .from('circle_habits')
    .insert({ circle_id: circle, name: 'Move', source })
    .select('id')
    .single()
  return { circle, habit: habit.data?.id as string }
}

test('a log ticks where the person agreed, asks once where they never said, and can be taken back', async () => {
  const app = await launch(server.url, me)
  const [crew, club, team] = [await newCircle('Crew'), await newCircle('Club'), await newCircle('Team')]
  await newCircle('Readers', 'reading')
  await app.setAutoTick(me.id, crew.circle, true)
  mockAnswers.push('Not now', null)
  const ticks = await app.tickFromLog(me.id, 'walk')
  expect(ticks).toEqual([{ habitId: crew.habit, circleId: crew.circle, circleName: 'Crew', date: today }])
  expect(mockAsked.map(({ title }) => title).sort()).toEqual(['Tick Club when you log?', 'Tick Team when you log?'])
  const kept = [await app.loadAutoTick(me.id, club.circle), await app.loadAutoTick(me.id, team.circle)]
  expect(kept.map(String).sort()).toEqual(['false', 'null'])

  // Only the closed question comes again.
  mockAnswers.push('Yes')
  expect(await app.tickAndTell(me.id, 'walk', today, 'Saved.')).toHaveLength(1)
  expect(mockTold).toEqual([expect.stringMatching(/^Saved\. Also ticked in (Club|Team)$/)])
  expect(mockAsked).toHaveLength(3)
  await app.untickAll(me.id, ticks)
  expect(await app.loadCircleToday(crew.circle, me.id, today)).toMatchObject({ value: { done: [] } })
  expect(await app.tickFromLog(me.id, 'walk', shiftDay(today, -1))).toEqual([])
})

test.each([
  ['at once', true],
  ['once its circle is named', false],
])('a log that is taken back %s leaves no tick of its own', async (_, isQuick) => {
  const app = await launch(server.url, me)
  const { circle } = await newCircle('Crew')
  await app.setAutoTick(me.id, circle, true)
  mockTold.length = 0
  const undo = jest.fn(async () => ({ state: 'ready' as const, value: true }))
  const told = app.tellAndTick(me.id, { text: 'Kept.', undo }, 'walk')
  if (isQuick) await mockUndo()
  await told
  expect(mockTold).toEqual(isQuick ? ['Kept.'] : ['Kept.', 'Kept. Also ticked in Crew'])
  if (!isQuick) await mockUndo()
  expect(undo).toHaveBeenCalledTimes(1)
  expect(await app.loadCircleToday(circle, me.id, today)).toMatchObject({ value: { done: [] } })
})

test('a note that has gone, or made way for a newer one, does not come back with the ticks', async () => {
  const app = await launch(server.url, me)
  const { circle } = await newCircle('Crew')
  await app.setAutoTick(me.id, circle, true)
  mockTold.length = 0
  const undo = jest.fn(async () => ({ state: 'ready' as const, value: true }))
  const told = app.tellAndTick(me.id, { text: 'Kept.', undo }, 'walk')
  mockUndo = async () => undefined
  await told
  expect(mockTold).toEqual(['Kept.', 'Also ticked in Crew'])
  await mockUndo()
  expect(undo).not.toHaveBeenCalled()
  expect(await app.loadCircleToday(circle, me.id, today)).toMatchObject({ value: { done: [] } })
})

test('what waits in the circles: habits first, then questions, and nothing where one is away', async () => {
  const app = await launch(server.url, me)
  expect(await app.loadWaitingToday(today)).toEqual({ state: 'ready', value: [] })
  const [b, a, gone] = [await newCircle('B'), await newCircle('A'), await newCircle('Gone')]
  await me.client.rpc('set_circle_away', { _circle: gone.circle, _until: null, _note: null, _today: today })
  const tick = () => app.setHabitDone(a.habit, me.id, today, true)
  expect([await tick(), await tick()]).toEqual([{ ok: true }, { ok: true }])
  expect(await app.loadWaitingToday(today)).toMatchObject({
    state: 'ready',
    value: [
      { circleName: 'B', kind: 'fitness', what: 'habit', habitId: b.habit },
      { circleName: 'A', what: 'question', habitId: null },
    ],
  })
  expect(await app.loadCircleToday(a.circle, me.id, today)).toEqual({
    state: 'ready',
    value: { kind: 'fitness', habit: { id: a.habit, name: expect.any(String) }, done: [me.id], answered: false },
  })
})

test('a server without circles ticks nothing and has nothing waiting', async () => {
  const bare = await startBackend()
  try {
    await operate('drop table circles, circle_members, circle_habits cascade', [], bare.url)
    await operate('drop function circles_today', [], bare.url)
    const person = await newPerson(bare.url)
    const app = await launch(bare.url, person)
    expect(await app.tickAndTell(person.id, 'walk')).toEqual([])
    expect(await app.loadWaitingToday(today)).toEqual({ state: 'missing' })
  } finally {
    await bare.stop()
  }
})

test('one habit a circle is ticked, the next one where the first is done', () => {
  const habit = (id: string, circleId: string, source = 'walk') => ({ id, circleId, source })
  const habits = [habit('1', 'a'), habit('2', 'a'), habit('3', 'b'), habit('4', 'c', 'reading')]
  const ids = (ticked: string[], away: string[]) =>
    habitsToTick(habits, 'walk', new Set(ticked), new Set(away)).map(({ id }) => id)
  expect([ids([], []), ids(['1'], ['b'])]).toEqual([['1', '3'], ['2']])
  expect([[], ['Crew'], ['Crew', 'Club']].map(tickedLine)).toEqual([
    null,
    'Also ticked in Crew',
    'Also ticked in 2 circles',
  ])
})
