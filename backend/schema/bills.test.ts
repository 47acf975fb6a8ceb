import { newPerson, operate, type Person, whileHeld } from '../testing'

let ann: Person
let bob: Person
let cat: Person
let eve: Person
let circle: string
beforeEach(async () => {
  ;[ann, bob, cat, eve] = await Promise.all([
    newPerson(undefined, 'Ann'),
    newPerson(undefined, 'Bob'),
    newPerson(undefined, 'Cat'),
    newPerson(),
  ])
  const made = await ann.client
    .rpc('create_circle_v2', { circle_name: 'Crew' })
    .single<{ id: string; join_code: string }>()
  circle = made.data?.id ?? ''
  for (const who of [bob, cat]) await who.client.rpc('join_circle', { code: made.data?.join_code })
})

type Args = Record<string, unknown>
/** What a procedure answers, or the word of its refusal. */
const call = async (who: Person, name: string, args: Args) => {
  const { data, error } = await who.client.rpc(name, args)
  return error ? error.message : (data ?? 'nothing')
}
const parts = (...shares: [Person, number][]) => shares.map(([{ id }, share_minor]) => ({ user: id, share_minor }))
const add = (who: Person, more: Args = {}) =>
  call(who, 'create_circle_bill', {
    _circle: circle,
    _title: ' Dinner ',
    _currency: 'USD',
    _total_minor: 1000,
    _paid_by: ann.id,
    _shares: parts([ann, 334], [bob, 333], [cat, 333]),
    ...more,
  })
const on = (who: Person, name: string, _bill: string, _user?: Person) =>
  call(who, name, { _bill, ...(_user && { _user: _user.id }) })
const balances = async (who: Person) =>
  (
    (await who.client.rpc('circle_balances', { _circle: circle })).data as { other_name: string; net_minor: number }[]
  ).map(({ other_name, net_minor }) => `${other_name} ${net_minor}`)
type Bill = { id: string; title: string; parts: { user_id: string; settled_at: string | null }[] }
const bills = async (who: Person) => (await call(who, 'open_circle_bills', { _circle: circle })) as Bill[]

test('a bill needs a name, a payer and parts that add up, of people who are there', async () => {
  const cases: [string, Args][] = [
    ['title', { _title: ' \n ' }],
    ['title', { _title: 'x'.repeat(81) }],
    ['currency', { _currency: 'usd' }],
    ['total', { _total_minor: 0 }],
    ['payer', { _paid_by: eve.id }],
    ['people', { _shares: [] }],
    ['people', { _shares: null }],
    ['people', { _shares: Array(51).fill({ user: bob.id, share_minor: 1 }) }],
    ['person', { _shares: parts([ann, 500], [eve, 500]) }],
    ['person', { _shares: parts([bob, 500], [bob, 500]) }],
    ['share', { _shares: parts([ann, 1001], [bob, -1]) }],
    ['share', { _shares: parts([ann, 999.5], [bob, 0.5]) }],
    ['sum', { _shares: parts([ann, 500], [bob, 499]) }],
    ['nobody_owes', { _shares: parts([ann, 1000], [bob, 0]) }],
  ]
  const answers = await Promise.all(cases.map(([, args]) => add(bob, args)))
  expect(answers).toEqual(cases.map(([word]) => `bill:${word}`))
  expect(await add(eve)).toBe('bill:not_member')
  expect(await bills(ann)).toEqual([])

  await operate(`insert into daily_counts (user_id, what, times) values ($1, 'bills', 100)`, [bob.id])
  expect(await add(bob)).toBe('bill:slow_down')
  await operate(`insert into user_restrictions (user_id, kind) values ($1, 'ban')`, [bob.id])
  expect(await add(bob)).toBe('restricted:ban:forever')
})

test('only a block between the payer and somebody who would owe them stands in the way', async () => {
  await bob.client.from('blocks').insert({ blocker_id: bob.id, blocked_id: cat.id })
  expect(await add(ann)).toMatch(/^\w{8}-/)
  expect(await add(ann, { _paid_by: cat.id })).toBe('nothing')
  expect(await add(ann, { _paid_by: cat.id, _shares: parts([ann, 1000], [bob, 0]) })).toMatch(/^\w{8}-/)
  expect(await bills(ann)).toHaveLength(2)
})

test('sent again it is one bill with the newest words, and what was settled meanwhile stays', async () => {
  const _id = crypto.randomUUID()
  expect([await add(ann, { _id }), await add(ann, { _id })]).toEqual([_id, _id])
  await on(bob, 'settle_share', _id, bob)
  await on(cat, 'settle_share', _id, cat)
  expect(await add(ann, { _id, _title: 'Supper', _shares: parts([ann, 300], [bob, 333], [cat, 367]) })).toBe(_id)
  const [bill, ...more] = await bills(ann)
  expect([bill?.title, more]).toEqual(['Supper', []])
  expect(bill?.parts.filter((part) => part.settled_at).map((part) => part.user_id)).toEqual([bob.id])
  expect(await balances(ann)).toEqual(['Cat 367'])
  // Nobody writes over another one's bill.
  expect(await add(bob, { _id })).toBe('bill:not_allowed')
  await on(ann, 'close_bill', _id)
  expect(await add(ann, { _id, _title: 'Lunch' })).toBe('bill:closed')
})

test('payer and debtor settle a part and open it again, and nobody else does', async () => {
  const bill = await add(cat)
  expect(await balances(ann)).toEqual(['Bob 333', 'Cat 333'])
  expect(await balances(bob)).toEqual(['Ann -333'])
  expect([
    await on(cat, 'settle_share', bill, bob),
    await on(ann, 'settle_share', bill, ann),
    await on(ann, 'settle_share', bill, eve),
    await on(eve, 'settle_share', bill, eve),
    await on(ann, 'settle_share', crypto.randomUUID(), bob),
  ]).toEqual(['bill:not_allowed', 'bill:own_part', 'bill:not_found', 'bill:not_member', 'bill:not_found'])
  for (const who of [bob, ann]) expect(await on(who, 'settle_share', bill, bob)).toBe('nothing')
  expect(await balances(ann)).toEqual(['Cat 333'])
  expect(await operate('select settled_by from circle_bill_shares where settled_at is not null')).toContainEqual({
    settled_by: bob.id,
  })
  await on(ann, 'unsettle_share', bill, bob)
  // Debts in both directions are set off, each currency by itself.
  await add(bob, { _paid_by: bob.id, _total_minor: 1333, _shares: parts([ann, 1333]) })
  await add(bob, { _paid_by: bob.id, _currency: 'EUR', _total_minor: 5, _shares: parts([ann, 5]) })
  expect(await balances(bob)).toEqual(['Ann 5', 'Ann 1000'])
})

test('whoever added a bill and who leads the circle close and delete it', async () => {
  const [first, second] = [await add(bob), await add(bob)]
  expect([await on(cat, 'close_bill', first), await on(cat, 'delete_bill', first)]).toEqual(
    Array(2).fill('bill:not_allowed'),
  )
  expect([await on(ann, 'close_bill', first), await on(bob, 'close_bill', first)]).toEqual(['nothing', 'nothing'])
  expect(await on(bob, 'settle_share', first, bob)).toBe('bill:closed')
  expect([(await bills(cat)).map((bill) => bill.id), await balances(cat)]).toEqual([[second], ['Ann -333']])
  expect(await on(bob, 'delete_bill', second)).toBe('nothing')
  expect(await on(bob, 'delete_bill', second)).toBe('bill:not_found')
})

test('a part is not settled on a bill that is being closed', async () => {
  const bill = await add(ann)
  const closing = 'update circle_bills set closed_at = now() where id = $1 returning id'
  expect(await whileHeld(closing, [bill], () => on(bob, 'settle_share', bill, bob))).toBe('bill:closed')
})

test('every bill with something open is listed, however old', async () => {
  const oldest = await add(ann)
  const settled = await add(ann)
  for (const who of [bob, cat]) await on(who, 'settle_share', settled, who)
  for (const bill of [oldest, settled])
    await operate(`update circle_bills set created_at = now() - interval '3 years' where id = $1`, [bill])
  await operate(
    `with added as (
       insert into circle_bills (circle_id, title, currency, total_minor, paid_by)
       select $1, 'Taxi', 'USD', 5, $2 from generate_series(1, 39) returning id
     ) insert into circle_bill_shares (bill_id, user_id, share_minor) select id, $3, 5 from added`,
    [circle, ann.id, bob.id],
  )
  const listed = await bills(bob)
  expect([listed.length, listed.at(-1)?.id]).toEqual([40, oldest])
})

test('who found the circle later sees of earlier bills only those that they are on', async () => {
  const [own, old] = [await add(ann), await add(ann, { _shares: parts([ann, 500], [bob, 500]) })]
  const since = 'update circle_members set history_from = now(), role = $3 where (circle_id, user_id) = ($1, $2)'
  await operate(since, [circle, cat.id, 'member'])
  const fresh = await add(ann, { _shares: parts([ann, 500], [bob, 500]) })
  expect((await bills(cat)).map(({ id }) => id)).toEqual([fresh, own])
  expect((await cat.client.from('circle_bills').select('id')).data).toEqual([{ id: fresh }])
  // To close one, its circle's admins must see it.
  await operate(since, [circle, cat.id, 'admin'])
  expect((await bills(cat)).map(({ id }) => id)).toEqual([fresh, old, own])
})

test('one finds the own parts of a month, also after leaving', async () => {
  const [taxi, dinner] = [await add(ann, { _title: 'Taxi' }), await add(ann)]
  const zone = 'Pacific/Auckland'
  await operate('update accounts set timezone = $2 where id = $1', [bob.id, zone])
  await operate(`update circle_bills set created_at = '2026-01-31T12:00Z' where id = $1`, [taxi])
  const month = { _from: '2026-02-01', _to: '2026-02-28' }
  const found = { bill_id: taxi, circle_id: circle, title: 'Taxi', bill_date: '2026-02-01', share_minor: 333 }
  const state = { currency: 'USD', paid_by_me: false, settled_at: null, closed: false }
  expect(await call(bob, 'my_circle_bill_shares', month)).toEqual([{ ...found, ...state, circle_name: 'Crew' }])
  expect(await call(ann, 'my_circle_bill_shares', month)).toEqual([])

  await bob.client.from('circle_members').delete().match({ circle_id: circle, user_id: bob.id })
  expect(await call(bob, 'my_circle_bill_shares', month)).toEqual([{ ...found, ...state, circle_name: null }])
  expect([await on(bob, 'settle_share', dinner, bob), await bills(bob), await balances(bob)]).toEqual([
    ...['bill:not_member', 'bill:not_member'],
    [],
  ])
  // What he owes stays open, and Ann can settle it.
  expect(await balances(ann)).toEqual(['Bob 666', 'Cat 666'])
  expect(await on(ann, 'settle_share', dinner, bob)).toBe('nothing')
})

test('a bill goes with its payer, a part with its debtor, and none with who added it', async () => {
  const bill = await add(cat, { _paid_by: bob.id })
  await operate('delete from auth.users where id = $1', [cat.id])
  expect((await bills(ann)).map(({ id, parts }) => [id, parts.length])).toEqual([[bill, 2]])
  await operate('delete from auth.users where id = $1', [bob.id])
  expect(await bills(ann)).toEqual([])
})

test('members read the rows, strangers none, and nobody writes them', async () => {
  const bill = await add(ann)
  const read = async (who: Person) => [
    (await who.client.from('circle_bills').select('id')).data?.length,
    (await who.client.from('circle_bill_shares').select('user_id')).data?.length,
  ]
  expect([await read(cat), await read(eve)]).toEqual([
    [1, 3],
    [0, 0],
  ])
  const writes = [
    ann.client.from('circle_bills').update({ title: 'Mine' }).eq('id', bill),
    ann.client.from('circle_bills').delete().eq('id', bill),
    bob.client.from('circle_bill_shares').update({ share_minor: 1 }).eq('bill_id', bill),
    bob.client.from('circle_bill_shares').delete().eq('bill_id', bill),
  ]
  for (const { error } of await Promise.all(writes)) expect(error?.code).toBe('42501')
})
