import { journey } from './stage.ts'

journey('Past workouts show their sets, are named, and tell how a lift has gone', async (stage) => {
  const { person, open, see, press, write } = stage
  const day = (ago: number) => new Date(Date.now() - ago * 86_400_000).toISOString().slice(0, 10)
  const add = async (table: string, row: object) =>
    (await person.client.from(table).insert(row).select('id').single()).data?.id
  for (let ago = 22; ago > 1; ago -= 1) {
    const session_id = await add('activity_sessions', { kind: 'gym', local_date: day(ago), duration_s: 2700 })
    const exercise_id = await add('activity_exercises', { session_id, name: 'Bench Press' })
    await add('activity_sets', { exercise_id, set_number: 1, reps: 8, weight_kg: 82 - ago })
  }
  await open('/workouts')
  await see('8 × 80kg')
  await press('Show earlier workouts')
  await see('1 × 8 at 60kg')
  await press('Name this workout')
  await write('Like Push day or Legs A', 'Push day')
  await press('Save the name')
  await see(/^Push day · 45 min/)
  await press(/^Bench Press.*80kg/)
  await see('Your best working set each time, newest first.')
  await see('1 set, 640 kg')
})
