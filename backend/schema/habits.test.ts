import { newPerson, operate, type Person } from '../testing'

let ann: Person
let bob: Person
let habit: string

beforeAll(async () => {
  ;[ann, bob] = await Promise.all([newPerson(), newPerson()])
})
beforeEach(async () => {
  const { data } = await ann.client.from('habits').insert({ name: 'Read' }).select('id').single()
  habit = data?.id
})

const write = (who: Person, row: object) =>
  who.client.from('habit_logs').upsert({ habit_id: habit, user_id: who.id, ...row }, { onConflict: 'habit_id,date' })

async function days() {
  const { data } = await ann.client
    .from('habit_logs')
    .select('date, status, paused')
    .eq('habit_id', habit)
    .order('date')
  return (data ?? []).map(({ date, status, paused }) => `${date.slice(8)} ${paused ? 'paused' : status}`)
}

async function newRule() {
  const { data } = await ann.client
    .from('habit_rules')
    .insert({ habit_id: habit, metric: 'steps', threshold: 8000 })
    .select('id')
    .single()
  return data?.id as string
}

test("nobody reads, ticks, rules or pauses another's habit", async () => {
  const rule = await newRule()
  await write(ann, { date: '2026-03-10' })
  for (const table of ['habits', 'habit_logs', 'habit_rules']) {
    expect((await bob.client.from(table).select('id')).data).toEqual([])
  }
  const refused = [
    await write(bob, { date: '2026-03-11' }),
    await write(bob, { date: '2026-03-10' }),
    await bob.client.from('habit_rules').insert({ habit_id: habit, metric: 'steps', threshold: 1 }),
    await bob.client.from('habit_rule_skips').insert({ rule_id: rule, date: '2026-03-10' }),
    await bob.client.rpc('pause_habit', { _habit_id: habit, _from: '2026-03-11', _days: 3 }),
    await bob.client.rpc('resume_habit', { _habit_id: habit, _today: '2026-03-11' }),
    await ann.client.from('habits').update({ paused_from: '2026-03-11' }).eq('id', habit),
  ]
  // A day that is logged and one that isn't are refused alike, or it would tell which are.
  expect(refused.map(({ error }) => error?.code)).toEqual(Array(refused.length).fill('42501'))
})

test('a pause skips its open days, and resuming opens the ones to come', async () => {
  await write(ann, { date: '2026-03-10' })
  const pause = (from: string, days: number) =>
    ann.client.rpc('pause_habit', { _habit_id: habit, _from: from, _days: days })
  await pause('2026-03-09', 14)
  expect(await days()).toHaveLength(14)
  await pause('2026-03-09', 4)
  await write(ann, { date: '2026-03-11', status: 'skipped' })
  expect(await days()).toEqual(['09 paused', '10 done', '11 skipped', '12 paused'])

  // Ticked by mistake, and taken back. A day that was never ticked is cleared as well.
  await write(ann, { date: '2026-03-12' })
  for (const date of ['2026-03-12', '2026-03-09']) {
    await ann.client.from('habit_logs').delete().match({ habit_id: habit, date })
  }
  expect(await days()).toEqual(['09 paused', '10 done', '11 skipped', '12 paused'])

  await ann.client.rpc('resume_habit', { _habit_id: habit, _today: '2026-03-12' })
  expect(await days()).toEqual(['09 paused', '10 done', '11 skipped'])
  const read = () => ann.client.from('habits').select('paused_from, paused_until').eq('id', habit).single()
  expect((await read()).data).toEqual({ paused_from: '2026-03-09', paused_until: '2026-03-11' })

  await pause('2026-03-14', 3)
  await ann.client.rpc('resume_habit', { _habit_id: habit, _today: '2026-03-14' })
  expect((await read()).data).toEqual({ paused_from: null, paused_until: null })
})

test('an account goes with the days that were kept during a pause', async () => {
  const { id, client } = await newPerson()
  const { data } = await client.from('habits').insert({ name: 'Read' }).select('id').single()
  await client.rpc('pause_habit', { _habit_id: data?.id, _from: '2026-03-09', _days: 3 })
  await client.from('habit_logs').update({ status: 'done' }).eq('date', '2026-03-10')
  await operate('delete from auth.users where id = $1', [id])
  expect(await operate('select date from habit_logs where user_id = $1', [id])).toEqual([])
})

test.each(['infinity', '294276-12-31', '1899-12-31'])('a pause from %s is refused at once', async (_from) => {
  const pause = await ann.client.rpc('pause_habit', { _habit_id: habit, _from, _days: 3 })
  const log = await write(ann, { date: _from })
  expect([pause.error?.code, log.error?.code]).toEqual(['23514', '23514'])
})

test("a rule's tick stays the rule's until the person writes over it", async () => {
  const rule = await newRule()
  await ann.client
    .from('habit_logs')
    .insert(
      ['2026-03-10', '2026-03-11'].map((date) => ({ habit_id: habit, date, rule_id: rule, ticked_by_rule: true })),
    )
  // As the day's own screens send it, which know nothing of rules.
  await write(ann, { date: '2026-03-11', status: 'done', note: null })
  await ann.client.from('habit_rules').delete().eq('id', rule)
  const { data } = await ann.client
    .from('habit_logs')
    .select('rule_id, ticked_by_rule')
    .eq('habit_id', habit)
    .order('date')
  expect(data).toEqual([
    { rule_id: null, ticked_by_rule: true },
    { rule_id: null, ticked_by_rule: false },
  ])
})

test('a skipped day kept no small version and no count', async () => {
  await write(ann, { date: '2026-03-10', status: 'done', kept_small: true, amount: 8 })
  await write(ann, { date: '2026-03-10', status: 'skipped' })
  const { data } = await ann.client.from('habit_logs').select('kept_small, amount').eq('habit_id', habit).single()
  expect(data).toEqual({ kept_small: false, amount: null })
})
