import { deepEqual } from 'node:assert/strict'
import { journey } from './stage.ts'

journey('A program leads through a workout set by set, and knows the next day', async (stage) => {
  const { page, person, open, see, press } = stage
  const tap = (name: string | RegExp) => page.getByRole('button', { name, exact: true }).click()
  await open('/workout')
  await see('Workouts that you log with their sets show here, ready to do again in one tap.')
  await press(/^Beginner full body\./)
  await see('Day A, next')
  await press('Start Full body A')
  await see('Exercise 1 of 5')
  await see('Set 1 of 3, aim 8 reps')
  await tap('2.5 kg more')
  await tap('One rep more')
  await tap('Set 1 done')
  await see('Back Squat, set 2')
  await tap('Skip rest')
  await see('Set 2 of 3, aim 8 reps')
  for (const _exercise of [1, 2, 3, 4]) await tap('Skip this exercise')
  await see('Exercise 5 of 5')
  for (const set of [1, 2, 3]) {
    await tap(`Set ${set} done`)
    if (set < 3) await tap('Skip rest')
  }
  await see('That is the workout')
  await see(/^4 sets done, 0 min\./)
  await press('Go back to what I skipped')
  await see('Back Squat, set 2')
  await press('See the list')
  await page.getByRole('button', { name: 'Finish', exact: true }).click()
  await see('11 sets are not ticked')
  await press('Leave them out')
  await press('30 min')
  await page.getByRole('heading', { name: 'Workout' }).waitFor({ state: 'detached' })

  const { data } = await person.client
    .from('activity_sessions')
    .select('label, activity_exercises(name, activity_sets(reps, weight_kg, duration_s))')
    .order('sort_order', { referencedTable: 'activity_exercises' })
  const held = { reps: null, weight_kg: null, duration_s: 45 }
  deepEqual(data, [
    {
      label: 'Full body A',
      activity_exercises: [
        { name: 'Back Squat', activity_sets: [{ reps: 9, weight_kg: 2.5, duration_s: null }] },
        { name: 'Plank', activity_sets: [held, held, held] },
      ],
    },
  ])

  await open('/workout')
  await see('Next: Full body B')
  await press('Your workouts')
  await press('Do this workout again')
  await see(/^Last time's sets are in grey\./)

  // Begun without a connection, a program's day finds last time's weights once there is one.
  await tap('Remove Back Squat')
  await tap('Remove Plank')
  await see('Next: Full body B')
  await stage.offline()
  await press(/^Beginner full body\./)
  await press('Day A')
  await press('Start Full body A')
  await see('0 kg')
  await stage.online()
  await see('5 kg')
})
