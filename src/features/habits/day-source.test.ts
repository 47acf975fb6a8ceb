import { backend } from '@/core/data/backend'
import { readDay } from '@/core/day/day-rows'
import { newPerson } from '../../../backend/testing'
import { type DayLog, habitLine } from './day-line-rules'
import source from './day-source'

const linesOf = (userId: string, day: string) => readDay(userId, day, [source])(source)

const day = '2026-03-10'
const at = new Date(`${day}T08:20:00`).toISOString()
const dayAfter = new Date('2026-03-11T00:10:00').toISOString()
const read: DayLog = {
  id: 'log',
  habit_id: 'read',
  status: 'done',
  completed_at: at,
  habits: { name: 'Read', icon: 'BookOpen', paused_from: null },
}

const cases: [log: Partial<DayLog>, line: object | null][] = [
  [{}, { text: 'Kept Read', at, emoji: '📖', href: '/habit/read' }],
  [{ kept_small: true }, { text: 'Kept the small version of Read' }],
  [{ completed_at: dayAfter }, { text: 'Kept Read (ticked later)', at: null }],
  [{ status: 'skipped' }, { text: 'Set aside Read', at, emoji: '💤', uncounted: true }],
  [
    { status: 'skipped', completed_at: dayAfter },
    { text: 'Set aside Read (later)', at: null },
  ],
  [{ habits: null }, { text: 'Kept a habit', emoji: '🎯', href: null }],
  [{ status: 'skipped', paused: true }, null],
  [
    { status: 'skipped', paused: true, habits: { name: 'Read', icon: null, paused_from: day } },
    { text: 'Paused Read', at: null, emoji: '⏸️', uncounted: true },
  ],
]

test.each(cases)('%j', (log, line) => {
  const told = habitLine({ ...read, ...log }, day)
  if (line) expect(told).toMatchObject(line)
  else expect(told).toBeNull()
})

test("a day's habits as the server has them", async () => {
  const me = await newPerson()
  await backend.auth.signInWithPassword(me)
  const habits = await backend
    .from('habits')
    .insert([{ name: 'Read' }, { name: 'Walk' }])
    .select('id')
  const [reading = '', walking = ''] = (habits.data ?? []).map(({ id }) => id)
  await backend.from('habit_logs').insert([
    { habit_id: reading, date: day, status: 'done' },
    { habit_id: walking, date: day, status: 'missed' },
    { habit_id: reading, date: '2026-03-11', status: 'done' },
  ])
  await backend.rpc('pause_habit', { _habit_id: walking, _from: '2026-03-12', _days: 3 })
  const texts = async (date: string) => (await linesOf(me.id, date)).map(({ text }) => text)
  expect(await texts(day)).toEqual(['Kept Read (ticked later)'])
  expect([await texts('2026-03-12'), await texts('2026-03-13')]).toEqual([['Paused Walk'], []])
})
