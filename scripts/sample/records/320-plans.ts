/*
 * Sets up four plans at different stages, with their daily tasks, some check-ins and this week's
 * steps. One local helper creates each plan, dates it back from today, ticks the days gone by and
 * returns its id. What sets the plans apart, such as a rest, a circle or an outcome, is changed
 * afterwards through that id. The last of the given days counts as today, and the plans' dates are
 * reckoned from it.
 */
import { randomUUID } from 'node:crypto'
import { operate } from '../../../backend/testing.ts'
import type { Fill } from '../all-records.ts'
import { dateRows, mondayOf, shiftDay } from '../dating.ts'
import { chance, insertAll, must, pick } from '../writing.ts'

/**
 * Today is day begun + 1 of the plan. The keys of dated count from 1, and one past duration_days
 * would make no task.
 */
type Sample = {
  title: string
  description?: string
  type: string
  duration_days: number
  /** How many days ago it began. */
  begun: number
  if_then?: string
  obstacle_plan?: string
  template_id?: string
  /** On every day; without any it lives on its habits. */
  daily?: string[]
  /** By the plan's day. */
  dated?: Record<number, string>
  /**
   * Names of habits that should exist already; they are tied to the plan, not created.
   */
  habits?: string[]
}

/**
 * Begun 11 days ago, so today is day 12 and laying out the shoes is today's task, still open.
 */
const FOUNDATION: Sample = {
  title: '30-day foundation',
  description: 'A gentle 30-day ramp that builds a daily movement habit.',
  type: 'fitness',
  duration_days: 30,
  begun: 11,
  if_then: 'When I get home from work, I will move for 20 minutes.',
  obstacle_plan: 'If I miss it, then I will take a 10 minute walk before bed.',
  template_id: '30-day-fitness',
  dated: {
    7: 'Week 1 check-in: write what felt hard + what got easier',
    12: 'Lay out the shoes for tomorrow',
    14: 'Try a new exercise today',
    21: 'Take a progress photo',
    30: 'Reflect and celebrate',
  },
  habits: ['Walk 20 minutes', 'Stretch 5 minutes'],
}
const SPANISH: Sample = {
  title: 'Spanish before the summer',
  type: 'learning',
  duration_days: 60,
  begun: 20,
  if_then: 'When the kettle is on, I will do one lesson.',
  daily: ['One lesson', 'Five new words, said out loud'],
  dated: { 14: 'Write to Sara in Spanish' },
}
const KITCHEN: Sample = {
  title: 'Cook at home, together',
  description: 'One new recipe a day, and a photo of how it went.',
  type: 'wellness',
  duration_days: 21,
  begun: 4,
  daily: ['Cook something', 'Tell the others what'],
}
const MINDFUL: Sample = {
  title: 'Mindful month',
  type: 'wellness',
  duration_days: 30,
  begun: 75,
  template_id: 'mindful-month',
  daily: ['10-min meditation'],
  dated: { 15: "Halfway reflection: what's changed?" },
}

/** One plan that runs on habits, one that rests, one with friends, a finished one, and the steps of this week. */
export const fill: Fill = async (me, days) => {
  const { supabaseUrl: url } = me.client as unknown as { supabaseUrl: string }
  const today = days.at(-1) ?? ''

  // Whatever is not taken out by name here goes to create_plan as it is. undone lists past days
  // whose tasks stay open.
  const make = async ({ begun, daily = [], dated = {}, habits = [], ...plan }: Sample, undone: number[] = []) => {
    const id = randomUUID()
    const start_date = shiftDay(today, -begun)
    // A day without a dated task adds an empty array, which flat removes. Day 14 of the Spanish
    // plan gets three tasks, with sort_order 0, 1 and 2; a foundation day outside dated gets none.
    const tasks = Array.from({ length: plan.duration_days }, (_, at) =>
      [...daily, dated[at + 1] ?? []]
        .flat()
        .map((task_text, sort_order) => ({ day_number: at + 1, task_text, sort_order })),
    ).flat()
    must(await me.client.rpc('create_plan', { _plan: { ...plan, id, start_date }, _tasks: tasks }))
    if (habits.length > 0) must(await me.client.from('habits').update({ plan_id: id }).in('name', habits))
    // Only days before today are ticked. With an empty undone the last condition holds for every
    // row.
    await operate(
      `update plan_tasks set is_done = true, completed_by_user_id = $2
       where plan_id = $1 and day_number <= $3 and day_number <> all ($4)`,
      [id, me.id, begun, undone],
      url,
    )
    // Each on the evening of its day. Said with the tick, what is older than two weeks would be of now.
    await operate(
      `update plan_tasks set
         completed_at = least(now(), $2::date + day_number - 1 + make_interval(hours => 18, mins => sort_order * 7))
       where plan_id = $1 and is_done`,
      [id, start_date],
      url,
    )
    await operate('update plans set created_at = $2 where id = $1', [id, `${start_date}T07:00Z`], url)
    // The last begun + 1 days without today, cut to the plan's length: for the foundation plan 11
    // days, from its start to yesterday, if days reaches back that far.
    return { id, checkIns: days.slice(-begun - 1, -1).slice(0, plan.duration_days) }
  }
  const change = async (id: string, words: object) => must(await me.client.from('plans').update(words).eq('id', id))

  const foundation = await make(FOUNDATION)
  const notes = ['Only to the corner, but out.', 'Legs like stone.', null, 'The long way round!']
  // feel runs from 1 to 3 as long as chance is at least 0 and below 1: 0.5 gives 1 + 1 = 2.
  await insertAll(
    me,
    'plan_checkins',
    foundation.checkIns
      .filter((day) => chance('plan', day) > 0.3)
      .map((local_date) => ({
        plan_id: foundation.id,
        user_id: me.id,
        local_date,
        feel: 1 + Math.floor(chance(local_date, 'feel') * 3),
        note: pick(notes, local_date, 'note'),
      })),
  )

  // Comes before the friend's check-in is added, so this call does not reach that one.
  await dateRows(me, 'plan_checkins', `local_date + interval '20 hours 40 minutes'`)

  const spanish = await make(SPANISH, [16, 17])
  await change(spanish.id, { rests: [{ from: today, to: shiftDay(today, 3), by: me.id }] })

  const kitchen = await make(KITCHEN, [2])
  const circles = must(await me.client.from('circles').select('id').order('created_at').limit(1)) ?? []
  const [circle] = circles as { id: string }[]
  // Without a circle the kitchen plan stays the person's own. Otherwise the earliest member apart
  // from the person joins and checks in for yesterday; if there is nobody else, friend is empty
  // and nothing is added.
  if (circle) {
    await change(kitchen.id, { circle_id: circle.id })
    await operate(
      `with friend as (
         insert into plan_members (plan_id, user_id)
         select $1, user_id from circle_members where circle_id = $2 and user_id <> $3 order by joined_at, user_id limit 1
         returning user_id
       )
       insert into plan_checkins (plan_id, user_id, local_date, feel, note)
       select $1, user_id, $4, 3, 'Lentils, and nobody complained.' from friend`,
      [kitchen.id, circle.id, me.id, shiftDay(today, -1)],
      url,
    )
  }

  const mindful = await make(MINDFUL, [4, 11, 23])
  // Begun 75 days ago, the plan had its 30th day 46 days ago, so it is closed on the day after.
  await change(mindful.id, {
    outcome: 'partial',
    outcome_reflection: 'Mornings never worked. Ten minutes before bed did, and I want to keep those.',
    completed_at: `${shiftDay(today, -45)}T19:30:00Z`,
  })

  const monday = mondayOf(today)
  // more comes last, so that it overrides the open defaults.
  const step = (body: string, plan_id: string, sort_order: number, more: object = {}) => ({
    user_id: me.id,
    week_start: monday,
    created_on: monday,
    planned_day: null,
    done_on: null,
    done_small: false,
    body,
    plan_id,
    sort_order,
    ...more,
  })
  // On a Monday the first step is still open; later in the week it counts as done on Monday.
  await insertAll(me, 'week_steps', [
    step('Put the running shoes by the door', foundation.id, 0, { done_on: monday === today ? null : monday }),
    step('Find a route that has no stairs', foundation.id, 1, { planned_day: today }),
    step('Ask Sara for her bean recipe', kitchen.id, 0),
  ])
}
