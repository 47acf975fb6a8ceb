/*
 * Runs the stores of plans, rests and week steps against the backend, as people made for each
 * test. Each test is one long story: a step builds on the rows that earlier ones left, so their
 * order matters. What was written is read back through the loaders that the app uses. Near the end
 * another person signs in and tries to change the same rows, which has to be answered with "gone".
 */
import { backend } from '@/core/data/backend'
import { isoDay, mondayOf, shiftDay } from '@/core/days'
import { uuidv4 } from '@/core/ids'
import { linkHabitToPlan } from '@/features/habit-rows/habits-store'
import {
  loadWeekSteps,
  moveWeekStep,
  saveWeekSteps,
  setWeekStepDone,
  WEEK_IS_FULL,
} from '@/features/week-steps/steps-store'
import { loadPlanDays } from '@/features/week-steps/today-tasks'
import { loadToward } from '@/features/week-steps/toward-store'
import { newPerson } from '../../../backend/testing'
import { loadGrowth } from './habits-and-plans'
import { changePlan, createPlan, deletePlan, type NewPlan, startAgainFromHere, tickPlanTask } from './plan-writes'
import { changeRests, savePlanExtras } from './plans-store'
import { planProgress } from './progress-rules'
import { addRest } from './rests-rules'

const today = isoDay(new Date())
/**
 * Each call makes a new person and switches the shared client to them. The person is returned so
 * that a test can sign in as them again.
 */
const signIn = async () => {
  const person = await newPerson()
  await backend.auth.signInWithPassword(person)
  return person
}

/**
 * The spaces around "When" are there on purpose: the loaded plan has to show it trimmed.
 */
const fields = (more: Partial<NewPlan> = {}): NewPlan => ({
  id: uuidv4(),
  title: 'Run',
  description: '',
  type: 'fitness',
  duration_days: 30,
  start_date: today,
  vision_id: null,
  if_then: ' When ',
  obstacle_plan: null,
  template_id: null,
  ...more,
})
const task = (day_number: number, task_text: string) => ({ day_number, task_text, sort_order: 0, recurring_key: null })
const habit = () => ({ id: uuidv4(), name: 'Walk', icon: 'Target', color: 'amber' })

test('a plan is made, worked on, finished and begun again; nobody else can change it, and refusals are told', async () => {
  const me = await signIn()
  // Days of a plan count from 1, so a start two days ago makes today day 3. That day has two
  // tasks, and those of days 1 and 2 are still open, hence `openEarlier`.
  const plan = fields({ start_date: shiftDay(today, -2) })
  const walk = habit()
  const tasks = [task(1, 'One'), task(2, 'Two'), task(3, 'Three'), task(3, 'Four')]
  expect(await createPlan(plan, tasks, [walk])).toEqual({ state: 'ready', value: plan.id })

  // Hands back the whole answer when loading fails, so that a failed comparison shows why.
  const days = async (day = today) => {
    const found = await loadPlanDays(me.id, day)
    return found.state === 'ready' ? found.value : found
  }
  const [now] = (await days()) as Exclude<Awaited<ReturnType<typeof days>>, { state: string }>
  expect(now).toMatchObject({ day: 3, openEarlier: true, tasks: [{ done: false }, { done: false }] })
  expect(await tickPlanTask(now?.tasks[0]?.id ?? '', true, me.id)).toMatchObject({ state: 'ready' })
  // No status is given, and the log counts as done below.
  await backend.from('habit_logs').insert({ habit_id: walk.id, date: today })

  const growth = await loadGrowth(me.id)
  expect(growth?.plans).toMatchObject([{ ifThen: 'When', taskDone: 1, taskTotal: 4, memberCount: 1, role: 'owner' }])
  // Habits of the first evening count from that day on, wherever the phone is.
  const progress = growth?.plans[0] && planProgress(growth.plans[0], growth.habits, today)
  // The habit was made today, on day 3 of 30, so days 3 to 30 are owed: 28. Only today's is owed
  // so far.
  expect(progress).toMatchObject({ habitDone: 1, habitOwed: 28, habitOwedToDate: 1 })

  // On a day of rest nothing is asked. Two phones that add rests at once keep both.
  const later = shiftDay(today, 9)
  await Promise.all([today, later].map((day) => changeRests(plan.id, (rests) => addRest(rests, day, 1))))
  expect((await loadGrowth(me.id))?.plans[0]?.rests).toMatchObject([{ from: today }, { from: later }])
  expect(await days()).toEqual([])
  // Today was day 3 before it became a rest. Tomorrow is day 3 now, as a rest pushes the plan's
  // days back.
  expect(await days(shiftDay(today, 1))).toMatchObject([{ day: 3 }])
  expect(await changePlan(plan.id, { outcome: 'worked' })).toMatchObject({ state: 'ready' })

  const again = uuidv4()
  expect(await startAgainFromHere(plan.id, again, today)).toMatchObject({ state: 'ready' })
  // One task of the old plan was ticked, yet all four are open in the new one.
  expect((await loadGrowth(me.id))?.plans.find(({ id }) => id === again)).toMatchObject({ taskDone: 0, taskTotal: 4 })

  // From here on the client acts as somebody who isn't in the plan.
  const other = await signIn()
  const gone = { state: 'failed', why: 'gone' }
  expect(await changePlan(plan.id, { outcome: 'flopped' })).toMatchObject(gone)
  expect(await startAgainFromHere(plan.id, uuidv4(), today)).toMatchObject(gone)
  expect(await savePlanExtras(plan.id, { ifThen: 'Mine' }, [])).toMatchObject(gone)
  expect(await changeRests(plan.id, (rests) => addRest(rests, today, 3))).toMatchObject(gone)
  expect(await linkHabitToPlan(walk.id, null)).toMatchObject(gone)
  // An empty list, not null: the plans could be read, and there are none.
  expect((await loadGrowth(other.id))?.plans).toEqual([])

  await backend.auth.signInWithPassword(me)
  expect(await deletePlan(again)).toEqual({ state: 'ready', value: true })
  // Deleting what is already gone is no failure; the value only tells whether a row went.
  expect(await deletePlan(again)).toEqual({ state: 'ready', value: false })
})

test('steps of a week are saved, moved and ticked, and say when a week is full or a step is gone', async () => {
  const me = await signIn()
  const monday = mondayOf(today)
  const plan = fields()
  await createPlan(plan, [], [])
  // Each call makes a new id, so a row counts as another step unless the same object is saved
  // again.
  const row = (body: string, plan_id = plan.id) => ({
    id: uuidv4(),
    user_id: me.id,
    week_start: monday,
    body,
    plan_id,
    vision_id: null,
    team_task_id: null,
    planned_day: today,
    carried_from: null,
    sort_order: 0,
    created_on: today,
    let_go_on: null,
  })
  const rows = ['One', 'Two', 'Three'].map((body) => row(body))
  expect(await saveWeekSteps(rows)).toMatchObject({ state: 'ready' })
  // Three steps fill the week, so the fourth is refused with a message of its own.
  expect(await saveWeekSteps([row('Four')])).toMatchObject({ message: expect.stringContaining(WEEK_IS_FULL) })
  // This one names a plan that doesn't exist. Only the failure is checked, not its reason.
  expect(await saveWeekSteps([row('Five', uuidv4())])).toMatchObject({ state: 'failed' })
  const id = rows[0]?.id ?? ''
  // The entries are awaited in turn: the step is ticked before it is moved.
  expect([await setWeekStepDone(id, today, true), await moveWeekStep(id, null)]).toMatchObject([
    { state: 'ready' },
    { state: 'ready' },
  ])
  // Saved again from another phone's sheet, it stays done.
  expect(await saveWeekSteps(rows.slice(0, 1))).toMatchObject({ state: 'ready' })
  const parent = { kind: 'plan', id: plan.id } as const
  // The row saved again carries today as its planned day, and that is found here next to the
  // earlier tick.
  expect(await loadWeekSteps(me.id, [monday], parent)).toMatchObject({
    value: expect.arrayContaining([expect.objectContaining({ id, doneOn: today, doneSmall: true, plannedDay: today })]),
  })
  expect(await loadToward(me.id, today)).toMatchObject([{ parent, title: 'Run', running: true }])
  await signIn()
  expect(await setWeekStepDone(id, null)).toMatchObject({ why: 'gone' })
})
