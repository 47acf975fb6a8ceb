import type { Routine } from '@/features/routines/routine-rules'
import { remindAround, reminderInstants, remindersWaiting, routineCovering, routineLine } from './reminder-rules'
import { routineTimesFrom } from './routine-times'
import type { Todo } from './todo-rules'

const TODAY = '2026-03-10'
const now = new Date(`${TODAY}T06:00:00`)
const todo = (dueOn: string, dueTime: string, fields: Partial<Todo> = {}) =>
  ({ id: `${dueOn} ${dueTime}`, title: '', dueOn, dueTime, remind: true, status: 'open', ...fields }) as Todo

const routine = {
  id: 'r',
  remindAt: '07:00',
  days: [],
  archivedAt: null,
  steps: [{ id: 's', days: [], sortOrder: 0 }],
} as unknown as Routine
const away = (kind: 'away' | 'ramadan') => [
  { id: '', routineId: null, kind, reason: null, startsOn: TODAY, endsOn: TODAY },
]

test('reminders are laid for open to-dos of the next two weeks, the nearest twenty', () => {
  const ids = (...todos: Todo[]) => reminderInstants(todos, now, null).map((due) => due.todo.id.slice(5))
  expect(
    ids(
      todo('2026-03-24', '06:00'),
      todo('2026-03-24', '06:01'),
      todo(TODAY, '06:00'),
      todo(TODAY, '06:01'),
      todo(TODAY, '09:00', { status: 'done' }),
      todo(TODAY, '09:00', { remind: false }),
    ),
  ).toEqual(['03-10 06:01', '03-24 06:00'])
  const many = Array.from({ length: 25 }, (_, n) => todo(TODAY, `08:${10 + n}`))
  expect(ids(...many.reverse())).toHaveLength(20)
  expect(remindersWaiting([...many, todo('2026-05-01', '09:00'), todo(TODAY, '05:00')], now, many[0]?.id)).toBe(25)
})

test("a routine's reminder within the hour comes instead", () => {
  const times = routineTimesFrom([routine], [], TODAY)
  expect(times).toHaveLength(17)
  const laid = (time: string, routines = times) => reminderInstants([todo(TODAY, time)], now, routines).length
  expect([laid('07:45'), laid('08:00'), laid('08:01')]).toEqual([0, 0, 1])
  expect(routineCovering(todo(TODAY, '07:45'), times, now)?.time).toBe('07:00')
  // One that has come already reminds of nothing that was added since.
  const after = new Date(`${TODAY}T07:10:00`)
  expect(reminderInstants([todo(TODAY, '07:45')], after, times)).toHaveLength(1)
  // Nobody would be reminded at all by a routine that rests, is finished, or has nothing to do.
  for (const quiet of [
    routineTimesFrom([routine], away('away'), TODAY),
    routineTimesFrom([routine], away('ramadan'), TODAY),
    routineTimesFrom([routine], [], TODAY, ['r']),
    routineTimesFrom([{ ...routine, steps: [] }], [], TODAY),
  ])
    expect(laid('07:45', quiet)).toBe(1)
})

test('reminders are told in words', () => {
  expect([remindAround('18:00'), remindAround(null), routineLine('07:30')]).toEqual([
    'Remind me around 6 pm',
    'Remind me',
    'Your routine already reminds you at 7:30 am.',
  ])
})
