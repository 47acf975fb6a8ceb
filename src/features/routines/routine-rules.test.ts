import type { RoutineAway } from './away-rules'
import { awayLine, awayOn, backEndsOn } from './away-rules'
import { fadeOfferDue, routineForNow, weekMarks, welcomeBackFor } from './rhythm-rules'
import {
  daysLabel,
  lighterSteps,
  nextStep,
  progress,
  type Routine,
  type RoutineStep,
  routineSummary,
  runSentence,
  stepsForDay,
} from './routine-rules'
import { hasStepIcon, LIBRARY, pickerKinds, routineIcon, stepIcon } from './step-icons'
import { startingPoints, templateSummary } from './templates'

const WEDNESDAY = '2026-03-04'

const routine = (fields: Partial<Routine> = {}): Routine => ({
  id: 'r',
  name: 'Morning',
  part: 'morning',
  kind: 'routine',
  emoji: null,
  anchor: 'After lunch',
  days: [],
  remindAt: '07:30',
  sortOrder: 0,
  archivedAt: null,
  createdOn: '2025-01-01',
  steps: [],
  ...fields,
})

const step = (id: string, fields: Partial<RoutineStep> = {}): RoutineStep => ({
  id,
  routineId: 'r',
  title: id,
  minutes: 4,
  note: null,
  days: [],
  essential: false,
  productId: null,
  product: null,
  habitId: null,
  habitName: null,
  sortOrder: 0,
  ...fields,
})

const ran = (localDate: string, finished = true, routineId = 'r') => ({
  routineId,
  localDate,
  finished,
  didSomething: true,
})

const away = (fields: Partial<RoutineAway>): RoutineAway => ({
  id: 'a',
  routineId: null,
  kind: 'away',
  reason: null,
  startsOn: '2026-03-01',
  endsOn: null,
  ...fields,
})

const march = (day: number) => `2026-03-${String(day).padStart(2, '0')}`

test('weekdays in words', () => {
  const labels = [[], [6, 0], [1, 2, 3, 4, 5], [5, 1, 3, 1], [3]].map((days) => daysLabel(days))
  expect(labels).toEqual(['Every day', 'Weekends', 'Weekdays', 'Mon, Wed, Fri', 'Wed'])
})

test('a day has its steps, and the lighter version the essential ones', () => {
  const steps = [step('c', { sortOrder: 2, essential: true }), step('a'), step('sunday', { days: [0] })]
  expect(stepsForDay(steps, WEDNESDAY).map(({ id }) => id)).toEqual(['a', 'c'])
  expect(lighterSteps(steps)?.map(({ id }) => id)).toEqual(['c'])
  expect([lighterSteps([step('a')]), lighterSteps([step('a', { essential: true })])]).toEqual([null, null])
})

test('a skipped step is answered, and steps that have gone are not counted', () => {
  const answer = (status: 'done' | 'skipped') => ({ status, at: '', tickedHabitId: null, tickedHabitLogId: null })
  const run = { steps: { a: answer('skipped'), gone: answer('done') } }
  const steps = [step('a'), step('b')]
  expect(nextStep(run, steps)?.id).toBe('b')
  expect(progress(run, steps)).toEqual({ done: 0, skipped: 1, total: 2, answered: 1, complete: false })
  expect(progress(null, []).complete).toBe(false)
})

test('sentences', () => {
  expect(routineSummary([step('a'), step('b')])).toBe('2 steps · about 8 min')
  expect(routineSummary([step('a'), step('b', { minutes: null })])).toBe('2 steps')
  const told = [
    [1, 1, false],
    [0, 3, false],
    [2, 3, false],
    [1, 3, true],
  ] as const
  expect(told.map(([done, total, lighter]) => runSentence('Tea', { done, total }, lighter))).toEqual([
    'Tea, all 1 step',
    'Tea, started',
    'Tea, 2 of 3 steps',
    'Tea, the lighter version',
  ])
  expect(awayLine(away({ reason: 'ill', endsOn: '2026-03-10' }))).toBe('Getting better, until Tue 10 Mar')
})

test('a week in marks', () => {
  const marks = (days: number[]) =>
    weekMarks({ days }, [ran(march(1)), ran(march(2), false)], WEDNESDAY, (day) => day === march(3)).map(
      ({ mark }) => mark,
    )
  expect(marks([])).toEqual(['done', 'some', 'off', 'none', 'future', 'future', 'future'])
  expect(marks([0])).toEqual(['done', 'some', 'off', 'off', 'future', 'future', 'future'])
})

test('a break holds for one routine or all, and ends yesterday', () => {
  expect(awayOn([away({ routineId: 'other' }), away({ kind: 'ramadan' })], 'r', WEDNESDAY)).toBeNull()
  expect(awayOn([away({ endsOn: WEDNESDAY })], 'r', WEDNESDAY)).not.toBeNull()
  expect([backEndsOn(away({}), march(1)), backEndsOn(away({}), march(2))]).toEqual([null, march(1)])
})

test('welcome back after five due days without anything', () => {
  const welcome = (last: number, routines = [routine()], aways: RoutineAway[] = []) =>
    welcomeBackFor(routines, [ran(march(last))], aways, march(20))
  expect([welcome(20), welcome(15), welcome(14)]).toEqual([null, null, march(14)])
  expect(welcome(10, [routine()], [away({ startsOn: march(11) })])).toBeNull()
  // A routine that is new wasn't left out before.
  expect(welcome(10, [routine({ days: [0] }), routine({ createdOn: march(19) })])).toBeNull()
  expect(welcomeBackFor([routine()], [], [], march(20))).toBeNull()
})

test('a reminder may fade when four of five due days went well', () => {
  const offer = (kept: number, due = 10) => {
    const runs = Array.from({ length: kept }, (_, ago) => ran(march(30 - ago)))
    return fadeOfferDue(routine({ createdOn: march(31 - due) }), runs, [], march(31))
  }
  expect([offer(8), offer(7), offer(9, 12), offer(9, 9)]).toEqual([true, false, false, false])
  expect(fadeOfferDue(routine({ anchor: ' ' }), [], [], march(31))).toBe(false)
})

test('the evening offers no morning routine', () => {
  const routines = [routine({ id: 'm' }), routine({ id: 'e', part: 'evening' }), routine({ id: 'a', part: 'anytime' })]
  const now = (part: 'morning' | 'evening', ...done: string[]) =>
    routineForNow(
      routines,
      done.map((id) => ran(WEDNESDAY, true, id)),
      WEDNESDAY,
      part,
    )?.id
  expect([now('morning'), now('morning', 'm'), now('morning', 'm', 'a')]).toEqual(['m', 'a', 'e'])
  expect([now('evening'), now('evening', 'e'), now('evening', 'e', 'a')]).toEqual(['e', 'a', undefined])
})

test('starting points tell what they are', () => {
  expect([startingPoints(false).length, startingPoints(true).length]).toEqual([9, 12])
  const summary = (key: string) => templateSummary(startingPoints(true).find((point) => point.key === key) as never)
  expect(['evening', 'before-work', 'gym-bag', 'sunday-reset'].map(summary)).toEqual([
    '5 steps · about 41 min · every day',
    '5 steps · about 34 min · weekdays',
    '4 steps · about 7 min · Mon, Wed, Fri',
    '6 steps · about 80 min · Sundays',
  ])
  expect(templateSummary({ steps: [] })).toBe('0 steps · every day')
})

test('icons by title', () => {
  const icons = {
    'Keys, phone, wallet': 'key-outline',
    'keys and phone': 'phone-portrait-outline',
    'BRUSH  teeth!!': 'brush-outline',
    'Walk the dog': 'paw-outline',
    'Drink water after yoga': 'water-outline',
    'Qur’an': 'book-outline',
    'Qur-an': 'book-outline',
    'spf30 top-up': 'sunny-outline',
    'Make up the bed': 'color-wand-outline',
    Reading: 'library-outline',
    'Bedtime story': 'book-outline',
    Isha: 'moon-outline',
    'Wash my face': 'water-outline',
  }
  expect(Object.fromEntries(Object.keys(icons).map((title) => [title, stepIcon(title)]))).toEqual(icons)
  expect([hasStepIcon('!?'), hasStepIcon('Кофе')]).toEqual([false, false])
  expect(LIBRARY).toHaveLength(67)
  expect(LIBRARY.filter(({ icon }) => icon === 'ellipse-outline')).toEqual([])
  expect([routineIcon(' 🌙 '), routineIcon('☕\uFE0F'), routineIcon(null)]).toEqual(['moon-outline', null, null])
  expect(pickerKinds('evening', false)).toEqual({ first: ['evening'], more: ['morning', 'anytime', 'skincare'] })
})
