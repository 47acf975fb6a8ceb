/*
 * Checks the path of the plan form from a template or a blank start to the request that is sent.
 * Small builders make a valid form, so a test spells out only what it changes. Partial results of
 * begunWith and withoutHabit are spread over a form, as they hold changed fields and not a whole
 * form. The cases cover missing input, the first day, a template's tasks, habits, and switching
 * between templates.
 */
import {
  begunWith,
  habitsOf,
  newForm,
  type PlanForm,
  problemOf,
  requestOf,
  startDays,
  startText,
  tasksOf,
  withoutHabit,
  withTypedHabit,
} from './form-rules'
import { PLAN_TEMPLATES, type PlanTemplate } from './templates'

const TODAY = '2026-03-04'
const template = (id: string) => PLAN_TEMPLATES.find((one) => one.id === id) as PlanTemplate
/**
 * The title is filled in because problemOf looks at it first; with a blank one, no later problem
 * would show.
 */
const form = (more: Partial<PlanForm>): PlanForm => ({ ...newForm(null), title: 'Run', ...more })
const typed = (text: string) => ({ text, chosenOn: TODAY })

// The order of the checks matters: a blank title is reported even when the days are wrong too.
// '007' passes, since it is read as the number 7. 28 February was already past when it was chosen,
// so it is kept as a valid day.
test.each<[Partial<PlanForm>, string | null]>([
  [{}, null],
  [{ title: '  ', days: '0' }, 'plans.err.name'],
  [{ days: '' }, 'plans.err.duration'],
  [{ days: '0' }, 'plans.err.duration'],
  [{ days: '366' }, 'plans.err.duration'],
  [{ days: '007' }, null],
  [{ start: typed('2026-3-04') }, 'plans.err.startDate'],
  [{ start: typed('20260304') }, 'plans.err.startDate'],
  [{ start: typed('2026-02-30') }, 'plans.err.startDate'],
  [{ start: typed('2026-02-28') }, null],
])('what is missing in %j', (more, problem) => {
  expect(problemOf(form(more), TODAY)).toBe(problem)
})

test('a first day that has passed while the form lay there is today', () => {
  // This form has no start of its own, so it follows whichever day it is asked on.
  expect(startText(form({}), '2026-03-09')).toBe('2026-03-09')
  // Chosen on the 4th for the 5th, it holds through the 5th and turns into today once that day is
  // over.
  const tomorrow = form({ start: typed('2026-03-05') })
  expect([TODAY, '2026-03-05', '2026-03-09'].map((day) => startText(tomorrow, day))).toEqual([
    '2026-03-05',
    '2026-03-05',
    '2026-03-09',
  ])
  // Begun in the past on purpose.
  expect(startText(form({ start: typed('2026-03-01') }), '2026-03-09')).toBe('2026-03-01')
})

// 1 March 2026 is a Sunday, so tomorrow and next Monday are the same day and it is offered once.
// On Monday the 2nd, next Monday is the 9th, not today.
test.each([
  ['2026-03-01', ['2026-03-01', '2026-03-02']],
  ['2026-03-02', ['2026-03-02', '2026-03-03', '2026-03-09']],
  [TODAY, [TODAY, '2026-03-05', '2026-03-09']],
])('the days to begin on, seen from %s', (today, days) => {
  expect(startDays(today).map(({ day }) => day)).toEqual(days)
})

test("a template's tasks follow the plan's own length", () => {
  const builder = template('90-day-business')
  // Without the daily items, just the dated tasks up to day 30 are left.
  expect(tasksOf(builder, 30, false).map(({ day_number }) => day_number)).toEqual([1, 7, 30])
  const all = tasksOf(builder, 30, true)
  // One daily item on 30 days and the 3 dated tasks make 33. The daily item comes first within a
  // day, so the dated one on day 1 has sort_order 1.
  expect(all).toHaveLength(33)
  expect(all.slice(0, 3)).toEqual([
    {
      day_number: 1,
      sort_order: 0,
      task_text: 'Spend 1 hour building or learning',
      recurring_key: 'spend_1_hour_building_or_learning',
    },
    { day_number: 1, sort_order: 1, task_text: "Write down the idea + who it's for", recurring_key: null },
    expect.objectContaining({ day_number: 2, sort_order: 0 }),
  ])
  const hard = tasksOf(template('75-hard'), 75, true)
  expect(hard).toHaveLength(450)
  expect(hard[3]?.recurring_key).toBe('drink_1_gallon_3_8_l_of_water')
})

test('daily items become habits, tasks or nothing, and a typed habit comes along without a press on "Add"', () => {
  const begun = form({ ...begunWith(template('30-day-fitness'), form({})), habit: ' Sleep ' })
  // The `t:` marks a template's item, which is noted in takenOut; a key with `x:` is a typed
  // habit, which is removed from the list itself.
  const without = { ...begun, ...withoutHabit(begun, 't:Drink 2 L of water') }
  const all = withTypedHabit(without, () => 'a')
  expect(habitsOf(all).map(({ name }) => name)).toEqual(['Move for 20 minutes', '10 min stretch before bed', 'Sleep'])

  // Hands back the row's name as its id, so the expected ids can be read off.
  const idFor = (row = 'plan') => row
  const asHabits = requestOf(all, TODAY, idFor)
  expect(asHabits.tasks).toHaveLength(4)
  expect(asHabits.habits.at(-1)).toEqual({ id: 'habit x:a', name: 'Sleep', icon: 'Target', color: 'amber' })
  const asTasks = requestOf({ ...all, asHabits: false }, TODAY, idFor)
  // The 3 daily items on 30 days give 90 tasks, plus the 4 dated ones. The item taken out above is
  // among them, as takenOut applies to habits alone. The typed habit stays a habit.
  expect([asTasks.tasks.length, asTasks.habits.length]).toEqual([94, 1])
  expect(habitsOf({ ...all, ...withoutHabit(all, 'x:a') })).toHaveLength(2)

  // Spaces alone in a line are sent as null, and without a template there are no tasks.
  const blank = requestOf(
    form({ ...all, ...begunWith(null, all), title: ' Run ', ifThen: '  ', habits: [] }),
    TODAY,
    idFor,
  )
  expect(blank).toMatchObject({ plan: { title: 'Run', if_then: null, template_id: null }, tasks: [], habits: [] })
})

test('who looks at the other templates and comes back finds their own words', () => {
  const picked = (id: string | null, from: PlanForm) => ({ ...from, ...begunWith(id ? template(id) : null, from) })
  const mine = { ...picked('nano-writing', form({})), title: 'My book' }
  // The template is the same as before, so begunWith changes nothing and the edited title
  // survives. Another template, or none, overwrites it below.
  expect(picked('nano-writing', mine)).toMatchObject({ title: 'My book' })
  expect(picked('75-hard', mine)).toMatchObject({ title: '75-hard inspired', days: '75' })
  expect(picked(null, mine)).toMatchObject({ title: '', templateId: null, days: '30' })
})
