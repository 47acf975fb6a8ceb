import { newPerson } from '../testing'

test('one review a week, which stays on its first day and names only plans of its person', async () => {
  const [ann, bob] = await Promise.all([newPerson(), newPerson()])
  const plan = { title: 'Swim', start_date: '2026-03-02', duration_days: 30 }
  const made = await bob.client.rpc('create_plan', { _plan: { ...plan, id: crypto.randomUUID() } })
  expect(made.error).toBeNull()
  const theirs = (await bob.client.from('plans').select('id').single()).data?.id ?? null

  const save = (local_date: string, note: string, week_start = '2026-03-02') =>
    ann.client
      .from('weekly_reviews')
      .upsert(
        { user_id: ann.id, week_start, local_date, note, plan_choices: [], focus_plan_id: theirs },
        { onConflict: 'user_id,week_start' },
      )
      .select('local_date, note, focus_plan_id')
  expect((await save('2026-03-08', 'A calm one')).data).toEqual([
    { local_date: '2026-03-08', note: 'A calm one', focus_plan_id: null },
  ])
  expect((await save('2026-03-09', 'A calm week')).data).toEqual([
    { local_date: '2026-03-08', note: 'A calm week', focus_plan_id: null },
  ])
  expect((await save('2026-03-09', 'No Monday', '2026-03-03')).error?.code).toBe('23514')
  expect((await bob.client.from('weekly_reviews').select()).data).toEqual([])
})
