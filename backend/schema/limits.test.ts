import { newPerson, operate, type Person } from '../testing'

const today = new Date().toISOString().slice(0, 10)

let ann: Person
let bob: Person
beforeEach(async () => {
  ;[ann, bob] = await Promise.all([newPerson(), newPerson()])
})

const goals = (count: number, words: object = {}) =>
  Array.from({ length: count }, () => ({ id: crypto.randomUUID(), title: 'Swim', ...words }))
const send = async (table: string, rows: object | object[]) =>
  (await ann.client.from(table).insert(rows)).error?.message
const nextDay = () => operate(`update daily_counts set since = since - interval '1 day' where user_id = $1`, [ann.id])

test('nobody is invited more than three times a day by one person, also if it is taken back in between', async () => {
  const open = goals(4)
  expect(await send('team_visions', open)).toBeUndefined()
  const invite = (at: number) => send('team_vision_invites', { vision_id: open[at]?.id, invited_user_id: bob.id })
  expect([await invite(0), await invite(1), await invite(2)]).toEqual([undefined, undefined, undefined])
  await ann.client.from('team_vision_invites').delete().eq('invited_user_id', bob.id)
  expect(await invite(3)).toBe('team_vision_invites:limit_today')
  await nextDay()
  expect(await invite(3)).toBeUndefined()
})

test('some hundreds hear of one person a day, wherever they react', async () => {
  const ids = async (sql: string) =>
    (await operate<{ id: string }>(`${sql} returning id`, [bob.id])).map(({ id }) => id)
  await operate('update accounts set is_private = false where id = $1', [bob.id])
  const thoughts = await ids(`insert into thoughts (user_id, content) select $1, 'x' from generate_series(1, 300)`)
  const [page] = await ids(
    `insert into journal_entries (user_id, date, content, is_published) values ($1, '2026-03-01', 'x', true)`,
  )
  const react = thoughts.map((thought_id) => ({ thought_id, kind: 'felt' }))
  expect([
    await send('thought_reactions', [...react, { thought_id: thoughts[0], kind: 'thanks' }]),
    await send('thought_reactions', react),
    await send('entry_reactions', { entry_id: page, kind: 'felt' }),
  ]).toEqual(['reactions:limit_today', undefined, 'reactions:limit_today'])
})

test('one request fills neither the notices of a circle nor the lists of everybody', async () => {
  const { data } = await ann.client.rpc('create_circle_v2', { circle_name: 'Crew' }).single<{ id: string }>()
  const challenge = { title: 'Walk', kind: 'days', target: 1, starts_on: today, ends_on: today }
  const inCircle = (row: object, count: number) =>
    Array.from({ length: count }, () => ({ circle_id: data?.id, ...row }))
  expect([
    await send('challenges', inCircle(challenge, 21)),
    await send('circle_goals', inCircle({ title: 'Walks', action: 'Walk' }, 31)),
    await send('team_visions', goals(21)),
  ]).toEqual(['challenges:limit_today', 'circle_goals:limit', 'team_visions:limit_today'])
  // Twenty open goals at a time, however many days it took.
  expect(await send('team_visions', goals(20, { is_public: true }))).toBeUndefined()
  await nextDay()
  expect(await send('team_visions', goals(1, { is_public: true }))).toBe('open_goals:limit')
  expect(await send('team_visions', goals(1))).toBeUndefined()
})

test('one member fills neither the Plans pages of a circle nor the list of somebody who is asked to be a buddy', async () => {
  const { data } = await bob.client
    .rpc('create_circle_v2', { circle_name: 'Crew' })
    .single<{ id: string; join_code: string }>()
  await ann.client.rpc('join_circle', { code: data?.join_code })
  const insert = `insert into plans (owner_id, title, duration_days, start_date, circle_id)
    select $1, $2, 30, $3, $4 from generate_series(1, $5::int) returning id`
  const plans = (who: Person, title: string, count: number, circle: string | null = null) =>
    operate<{ id: string }>(insert, [who.id, title, today, circle, count])
  const own = await plans(ann, 'Mine', 21)
  const offer = async (ids: string[]) =>
    (await ann.client.from('plans').update({ circle_id: data?.id }).in('id', ids)).error?.message
  const ids = own.map(({ id }) => id)
  expect([await offer(ids), await offer(ids.slice(1))]).toEqual(['offered_plans:limit_today', undefined])

  const ask = async (_plan: string | undefined) => {
    const asked = await ann.client.rpc('invite_plan_buddy', { _plan, _buddy: bob.id })
    return asked.data ?? asked.error?.message
  }
  const asked: string[] = []
  for (const id of ids.slice(0, 6)) asked.push(await ask(id))
  expect(asked).toEqual([...Array(5).fill('invited'), 'plan_buddies:limit_today'])

  // However many days it took.
  await plans(ann, 'More', 60, data?.id)
  const cat = await newPerson()
  await cat.client.rpc('join_circle', { code: data?.join_code })
  await operate("update plans set start_date = '2199-01-01' where owner_id = $1", [ann.id])
  await plans(bob, 'Run', 1, data?.id)
  const titles = ((await cat.client.rpc('joinable_circle_plans')).data as { title: string }[]).map(({ title }) => title)
  expect([titles.length, titles.indexOf('Run')]).toEqual([30, 3])
  await operate('insert into plan_buddy_invites (plan_id, buddy_id) select unnest($1::uuid[]), $2', [
    ids.slice(5),
    bob.id,
  ])
  expect((await bob.client.rpc('my_buddy_plans')).data).toHaveLength(3)
})
