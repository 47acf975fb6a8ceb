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
jest.mock('@/ui/motion/toast', () => ({ toast: { show: ({ text }: { text: string }) => mockTold.push(text) } }))

// Circles have no tables of their own yet, so this file brings the ones that ticking reads, on its own server.
const TABLES = [
  'create table circles (id uuid primary key default gen_random_uuid(), name text, kind text)',
  'create table circle_members (circle_id uuid references circles, user_id uuid, primary key (circle_id, user_id))',
  `create table circle_habits (id uuid primary key default gen_random_uuid(), circle_id uuid references circles,
     name text, source text, archived_at timestamptz)`,
  `create table circle_habit_checkins (habit_id uuid references circle_habits, user_id uuid, local_date date,
     primary key (habit_id, user_id, local_date))`,
  'create table circle_prompt_answers (circle_id uuid, user_id uuid, date date)',
  'create table circle_away (circle_id uuid, user_id uuid, from_date date, until_date date)',
  'grant select, insert, delete on all tables in schema public to authenticated',
]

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
  for (const sql of TABLES) await operate(sql, [], server.url)
})
afterAll(() => server?.stop())
beforeEach(async () => {
  me = await newPerson(server.url)
  mockAsked.length = 0
})

async function newCircle(name: string, source: string | null = 'walk') {
  const [row] = await operate<{ circle: string; habit: string }>(
    `with c as (insert into circles (name, kind) values ($1, 'fitness') returning id),
       m as (insert into circle_members select id, $2 from c)
     insert into circle_habits (circle_id, name, source) select id, 'Move', $3 from c returning circle_id as circle, id as habit`,
    [name, me.id, source],
    server.url,
  )
  if (!row) throw new Error('No circle')
  return row
}

const forget = () => operate('truncate circles cascade', [], server.url)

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
  expect((await app.loadCircleToday(crew.circle, me.id, today)).done).toEqual(new Set())
  expect(await app.tickFromLog(me.id, 'walk', shiftDay(today, -1))).toEqual([])
  await forget()
})

test('what waits in the circles: habits first, then questions, and nothing where one is away', async () => {
  const app = await launch(server.url, me)
  expect(await app.loadWaitingToday(me.id, today)).toEqual({ kind: 'hidden' })
  const [b, a, gone] = [await newCircle('B'), await newCircle('A'), await newCircle('Gone')]
  await operate('insert into circle_away values ($1, $2, $3, null)', [gone.circle, me.id, today], server.url)
  const tick = () => app.setHabitDone(a.habit, me.id, today, true)
  expect([await tick(), await tick()]).toEqual([{ ok: true }, { ok: true }])
  expect(await app.loadWaitingToday(me.id, today)).toMatchObject({
    kind: 'ready',
    rows: [
      { circleName: 'B', kind: 'fitness', what: 'habit', habitId: b.habit },
      { circleName: 'A', what: 'question', habitId: null },
    ],
  })
  expect(await app.loadCircleToday(a.circle, me.id, today)).toMatchObject({
    kind: 'fitness',
    habit: { id: a.habit },
    done: new Set([me.id]),
    answered: false,
    failed: false,
  })
  await forget()
})

test('a server without circles ticks nothing and has nothing waiting', async () => {
  const bare = await startBackend()
  try {
    const person = await newPerson(bare.url)
    const app = await launch(bare.url, person)
    expect(await app.tickAndTell(person.id, 'walk')).toEqual([])
    expect(await app.loadWaitingToday(person.id, today)).toEqual({ kind: 'hidden' })
    expect(await app.habitSourceState()).toBe('off')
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
