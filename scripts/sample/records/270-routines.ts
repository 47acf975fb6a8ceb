import { operate } from '../../../backend/testing.ts'
import type { Fill } from '../all-records.ts'
import { chance, insertAll, must } from '../writing.ts'

type Step = [title: string, minutes: number, essential?: boolean, habit?: string]

const ROUTINES = [
  {
    name: 'Morning',
    part: 'morning',
    emoji: '☀️',
    anchor: 'After I get out of bed',
    days: [],
    remind_at: '07:30',
    hour: 7,
    kept: 0.85,
    steps: [
      ['Glass of water', 1, true],
      ['Open the curtains, get some daylight', 2],
      ['Stretch', 5, false, 'Stretch 5 minutes'],
      ['Wash and dress', 10, true],
      ['Pick the one thing today is for', 2, true],
    ],
  },
  {
    name: 'Evening wind down',
    part: 'evening',
    emoji: '🌙',
    anchor: 'After I finish dinner',
    days: [],
    remind_at: '21:00',
    hour: 21,
    kept: 0.6,
    steps: [
      ['Ten minute tidy', 10],
      ["Set out tomorrow's things", 5],
      ['Screens away', 1, true, 'No phone in bed'],
      ["Write tonight's page", 10, true],
      ['Read', 15],
    ],
  },
  {
    name: 'Sunday reset',
    part: 'anytime',
    emoji: '🧺',
    anchor: 'After lunch',
    days: [0],
    remind_at: null,
    hour: 14,
    kept: 0.7,
    steps: [
      ['Laundry', 15],
      ['Change the sheets', 10],
      ['Grocery list', 5, true],
      ['Plan the week', 10, true],
    ],
  },
] satisfies { steps: Step[]; [field: string]: unknown }[]

/** Half a year of routines: mostly done whole, some days in part, some in the lighter version. Today's are still open. */
export const fill: Fill = async (me, days) => {
  const user_id = me.id
  const habits = must(await me.client.from('habits').select('id, name').eq('user_id', user_id)) ?? []
  const runDays = days.slice(-180, -1)

  for (const [sort_order, { hour, kept, steps, ...routine }] of ROUTINES.entries()) {
    const [row] =
      must(
        await me.client
          .from('routines')
          .insert({ ...routine, user_id, sort_order })
          .select('id'),
      ) ?? []
    const routine_id = row?.id
    const stepRows = steps.map(([title, minutes, essential = false, habit]: Step, place) => ({
      user_id,
      routine_id,
      title,
      minutes,
      essential,
      habit_id: habits.find(({ name }) => name === habit)?.id ?? null,
      sort_order: place,
    }))
    const stored =
      must(await me.client.from('routine_steps').insert(stepRows).select('id, essential, sort_order')) ?? []

    const isKept = (day: string) =>
      (routine.days.length === 0 || routine.days.includes(new Date(`${day}T12:00:00Z`).getUTCDay() as never)) &&
      chance(routine.name, day) < kept
    const runs = runDays.filter(isKept).map((local_date) => {
      const luck = chance(local_date, routine.name, 'how')
      return {
        id: crypto.randomUUID(),
        user_id,
        routine_id,
        local_date,
        lighter: luck > 0.85,
        finished_at:
          luck < 0.1 ? null : `${local_date}T${String(hour).padStart(2, '0')}:${20 + Math.floor(luck * 20)}:00Z`,
        note: luck > 0.4 && luck < 0.44 ? 'Slow, and good for it.' : null,
      }
    })
    await insertAll(me, 'routine_runs', runs)
    const answers = runs.flatMap(({ id, local_date, lighter, finished_at }) =>
      stored
        .filter((step) => (lighter ? step.essential : finished_at || step.sort_order < 2))
        .map((step) => ({
          run_id: id,
          step_id: step.id,
          user_id,
          status: chance(step.id, local_date) > 0.93 ? 'skipped' : 'done',
          at: `${local_date}T${String(hour).padStart(2, '0')}:1${step.sort_order}:00Z`,
        })),
    )
    await insertAll(me, 'routine_run_steps', answers)
    // The server dates rows by its own clock.
    const { supabaseUrl } = me.client as unknown as { supabaseUrl: string }
    await operate(
      `update routine_runs set started_at = local_date + make_interval(hours => $1) where routine_id = $2`,
      [hour, routine_id],
      supabaseUrl,
    )
    await operate(
      'update routines set created_at = $1 where id = $2',
      [`${runDays[0]}T06:00:00Z`, routine_id],
      supabaseUrl,
    )
  }
  const ago = (n: number) => days.at(-1 - n) ?? days[0]
  await insertAll(me, 'routine_away', [
    { user_id, kind: 'away', reason: 'travel', starts_on: ago(40), ends_on: ago(37) },
  ])
}
