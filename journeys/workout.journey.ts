import { deepEqual } from 'node:assert/strict'
import { atRest } from '../scripts/tools/phone.ts'
import { holdRequests } from './hold-answer.ts'
import { until } from './notices.ts'
import { journey, type Stage } from './stage.ts'

const finish = ({ page }: Stage) => page.getByRole('button', { name: 'Finish', exact: true }).click()

async function pick({ press, write }: Stage, typed: string, add: string | RegExp) {
  await press('Add an exercise')
  await write('Search, or type your own', typed)
  await press(add)
}

journey('A workout outlives the app and the connection, and stands in grey the next time', async (stage) => {
  const { page, person, open, see, press, write, offline, online } = stage
  await open('/workout')
  await see('Ready programs')
  await pick(stage, 'bench press', 'Add Bench Press')
  await write('Set 1 weight in kg', '62,5')
  // Before it holds a number, a tick leads there.
  await page.getByRole('checkbox', { name: 'Set 1 done' }).click()
  await page.keyboard.type('8')
  await page.getByRole('checkbox', { name: 'Set 1 done' }).click()
  await see('resting, 1:30 target')
  await page.clock.setSystemTime(Date.now() + 3_600_000)
  await see('over your rest')
  await page.clock.setSystemTime(Date.now() + 3_700_000)
  await page.getByRole('timer').waitFor({ state: 'detached' })
  await page.clock.setSystemTime(Date.now())
  await press('Add set')
  await see('2 × 8 at 62.5kg')

  // The app is closed and opened again.
  await open('/')
  await open('/workout')
  await see(/^Your workout from \d\d:\d\d is back, just as you left it\.$/)
  await see('2 × 8 at 62.5kg')
  await pick(stage, 'Приседания', /^Add$/)
  await page.getByRole('textbox', { name: 'Set 1 reps' }).last().fill('12')

  await write('Set 2 weight in kg', '65')
  await offline()
  await finish(stage)
  await press('45 min')
  await see(/^The workout is kept on this phone, and goes to your day/)
  await page.getByRole('heading', { name: 'Workout' }).waitFor({ state: 'detached' })
  await online()
  await open('/workout')
  await see('Ready programs')

  const query = () =>
    person.client
      .from('activity_sessions')
      .select('label, duration_s, activity_exercises(name, activity_sets(reps, weight_kg))')
      .order('sort_order', { referencedTable: 'activity_exercises' })
      .order('set_number', { referencedTable: 'activity_exercises.activity_sets' })
  const data = await until(
    async () => (await query()).data ?? [],
    (rows) => rows[0]?.activity_exercises.at(-1)?.activity_sets.length === 1,
  )
  const lifts = [
    [8, 62.5],
    [8, 65],
  ].map(([reps, weight_kg]) => ({ reps, weight_kg }))
  const squats = [{ reps: 12, weight_kg: null }]
  deepEqual(data, [
    {
      label: 'Bench Press and 1 more',
      duration_s: 2700,
      activity_exercises: [
        { name: 'Bench Press', activity_sets: lifts },
        { name: 'Приседания', activity_sets: squats },
      ],
    },
  ])

  await open('/workout')
  await pick(stage, 'bench press', 'Add Bench Press')
  await see('Last time: 2 sets, 16 reps, best 65kg')
  deepEqual(await page.getByRole('textbox', { name: 'Set 2 weight in kg' }).getAttribute('placeholder'), '65')

  // With its last exercise the workout is gone, and its rest.
  await press('Add set')
  await page.getByRole('timer').waitFor()
  await press('Remove Bench Press')
  await page.getByRole('timer', { includeHidden: true }).waitFor({ state: 'detached' })
})

journey('A workout is listed with its sets while they are still on their way', async (stage) => {
  const { page, open, see, press, write } = stage
  await open('/workout')
  await pick(stage, 'bench press', 'Add Bench Press')
  await write('Set 1 weight in kg', '60')
  await write('Set 1 reps', '8')
  const arrive = await holdRequests(stage, /rest\/v1\/activity_sets/)
  await finish(stage)
  await press('45 min')
  await press('Your workouts')
  await see('1 × 8 at 60kg')
  // What can be done with it has its room already.
  await page.getByRole('button', { name: /^Name this workout/, disabled: true }).waitFor()
  deepEqual(await page.getByText(/^(Will sync|No sets to show)/).count(), 0)
  arrive()
  await page.getByRole('button', { name: /^Name this workout/, disabled: false }).waitFor()
  await atRest(page)
  deepEqual(await page.getByText('1 × 8 at 60kg').count(), 1)
})

journey("A program's day is saved as planned, ticks a habit by its rule, and is offered again", async (stage) => {
  const { person, open, see, press } = stage
  const { data: habit } = await person.client.from('habits').insert({ name: 'Move' }).select('id').single()
  await person.client.from('habit_rules').insert({ habit_id: habit?.id, metric: 'active_min', threshold: 30 })
  await open('/activity')
  await press(/^Log a workout/)
  await press(/^Home, no equipment/)
  await press('Start Home workout')
  await see('Exercise 1 of 6')
  await finish(stage)
  await see('You did not tick any sets')
  await press(/^Save all 18$/)
  await press('45 min')
  await see('Ticked by your rule')
  await press('OK')
  await see("Today's sessions")
  const { data } = await person.client.from('habit_logs').select('status, ticked_by_rule')
  deepEqual(data, [{ status: 'done', ticked_by_rule: true }])

  await open('/workout')
  await press('Do Home workout again')
  await see('Last time: 3 sets, 30 reps')
  await press('Go set by set')
  await see('Set 1 of 3, aim 10 reps')
  await see('Every rep last time, so one more: 11 reps.')
  // Another one can't take its place, from wherever it comes.
  await press('Your workouts')
  await press('Do this workout again')
  await see('Finish or discard the workout below first, then repeat that one.')
  const { data: session } = await person.client.from('activity_sessions').select('id').single()
  await open(`/workout?repeat=${session?.id}`)
  await see('Finish or discard the workout below first, then repeat that one.')
  await press(/^Discard$/)
  await see('Ready programs')
  await press('Undo')
  await see(/^Your workout from/)
})
