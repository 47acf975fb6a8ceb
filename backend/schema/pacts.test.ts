import { shiftDay } from '../../src/core/days'
import { newPerson, operate, type Person, runDue, whileHeld } from '../testing'

const today = new Date().toISOString().slice(0, 10)
const ago = (days: number) => shiftDay(today, -days)

let ann: Person
let bob: Person
let eve: Person
beforeEach(async () => {
  ;[ann, bob, eve] = await Promise.all([newPerson(undefined, 'Ann'), newPerson(undefined, 'Bob'), newPerson()])
})

type Args = Record<string, unknown>
/** What a procedure answers, or the word of its refusal. */
const call = async (who: Person, name: string, args: Args) => {
  const { data, error } = await who.client.rpc(name, args)
  return error ? (error.hint ?? error.message) : data || 'done'
}
const usernameOf = async (who: Person) =>
  (await who.client.from('users').select('username').eq('id', who.id).single()).data?.username
const invite = async (from: Person, to: Person, more: Args = {}) =>
  call(from, 'invite_to_pact', {
    _title: 'Walks',
    _action: 'Walk',
    _username: await usernameOf(to),
    _conversation_id: null,
    _today: today,
    ...more,
  })
const askOf = async (who: Person) =>
  (await who.client.from('mutual_streak_invites').select('id').eq('to_user_id', who.id).eq('status', 'pending'))
    .data?.[0]?.id
const accept = async (who: Person, _invite_id?: string, _today = today) =>
  call(who, 'accept_pact_invite', { _invite_id: _invite_id ?? (await askOf(who)), _today })
const newPact = async () => {
  const id = await invite(ann, bob)
  expect(await accept(bob)).toBe('done')
  return id as string
}
const log = (who: Person, _streak_id: string, _today = today, _status = 'done', _reason: string | null = null) =>
  call(who, 'log_pact_day', { _streak_id, _status, _reason, _today })
const on = (who: Person, name: string, _streak_id: string, more: Args = {}) =>
  call(who, name, { _streak_id, _today: today, ...more })
/** Days that both kept, so many days ago. */
const keep = (pact: string, ...days: number[]) =>
  operate(
    `insert into mutual_streak_logs (streak_id, user_id, date) select $1, u, d from unnest($2::uuid[]) u, unnest($3::date[]) d`,
    [pact, [ann.id, bob.id], days.map(ago)],
  )
const stored = async (pact: string) =>
  (
    await operate(
      'select current_count as run, best_count as best, broken_at is not null as broken from mutual_streaks where id = $1',
      [pact],
    )
  )[0]

test('an ask is made once, answered once, and never pressed on anybody', async () => {
  const pact = await invite(ann, bob)
  expect(await invite(ann, bob)).toBe(pact)
  expect(await log(ann, pact)).toBe('pact_waiting')
  // The words of a try whose answer got lost are mended for some minutes; after that they stand.
  expect(await invite(ann, bob, { _title: 'Wlaks' })).toBe(pact)
  expect(await invite(ann, bob)).toBe(pact)
  await operate(`update mutual_streaks set created_at = created_at - interval '11 minutes' where id = $1`, [pact])
  expect([
    await invite(ann, bob, { _title: 'Runs' }),
    await invite(ann, ann),
    await invite(ann, bob, { _username: 'no' }),
  ]).toEqual([...['pact_already_asked', 'pact_self', 'pact_no_person']])
  expect(await invite(ann, bob, { _username: null, _conversation_id: crypto.randomUUID() })).toBe('pact_no_chat')
  const ask = await askOf(bob)
  expect(await accept(eve, ask)).toBe('pact_no_invite')
  const both = await Promise.all([accept(bob, ask), accept(bob, ask)])
  expect([...both, await accept(bob, ask)]).toEqual(['done', 'done', 'done'])
  const notices = async (who: Person) => (await who.client.from('notifications').select('summary')).data
  expect([await notices(bob), await notices(ann)]).toEqual([
    [{ summary: 'asked you to keep a pact: Walks' }],
    [{ summary: 'said yes to your pact: Walks' }],
  ])
  // The yes may come before the answer to the ask, which is then sent once more.
  const _id = crypto.randomUUID()
  expect([await invite(ann, eve, { _id }), await accept(eve), await invite(ann, eve, { _id })]).toEqual([
    _id,
    'done',
    _id,
  ])
  // A no counts for a while, and so do asks that were taken back. Neither stays among the notices.
  await invite(bob, eve)
  expect(await notices(eve)).toHaveLength(2)
  await call(eve, 'decline_pact_invite', { _invite_id: await askOf(eve) })
  expect(await notices(eve)).toEqual([{ summary: 'asked you to keep a pact: Walks' }])
  expect(await invite(bob, eve, { _title: 'Runs' })).toBe('pact_said_no')
  for (const _title of ['One', 'Two'])
    expect(await on(eve, 'leave_pact', await invite(eve, ann, { _title }), { _today: undefined })).toBe('done')
  expect(await notices(ann)).not.toContainEqual({ summary: expect.stringContaining('asked you') })
  expect(await invite(eve, ann)).toBe('pact_slow_down')
})

test('a day is one of now, two skips a week, and the partner hears of it once', async () => {
  const pact = await newPact()
  expect([await log(ann, pact), await log(ann, pact), await log(eve, pact)]).toEqual([
    'done',
    'done',
    'pact_not_member',
  ])
  expect([await log(ann, pact, ago(3)), await log(ann, pact, ago(-2))]).toEqual(['pact:not_today', 'pact:not_today'])
  expect([await on(ann, 'clear_pact_day', pact), await on(ann, 'clear_pact_day', pact), await log(ann, pact)]).toEqual([
    ...['done', 'pact_nothing_to_clear', 'done'],
  ])
  const heard = await bob.client.from('notifications').select('summary').eq('type', 'mutual_streak_partner_logged')
  expect(heard.data).toEqual([{ summary: 'did their part of Walks' }])

  const sunday = ago(new Date(`${today}T12:00Z`).getUTCDay())
  const skips = [0, 1, 2, 3].map((later) => shiftDay(sunday, later)).filter((day) => day !== today)
  await operate(
    `insert into mutual_streak_logs (streak_id, user_id, date, status) select $1, $2, d, 'skipped' from unnest($3::date[]) d`,
    [pact, bob.id, skips.slice(0, 2)],
  )
  expect(await log(bob, pact, today, 'skipped', 'Ill')).toBe('pact_skip_cap')
  await operate('delete from mutual_streak_logs where user_id = $1 and date = $2', [bob.id, skips[0]])
  expect(await log(bob, pact, today, 'skipped', ' Ill ')).toBe('done')
  expect(await log(bob, pact, today, 'skipped', 'Busy')).toBe('done')
  const seen = await ann.client.from('mutual_streak_logs').select('reason').match({ user_id: bob.id, date: today })
  expect(seen.data).toEqual([{ reason: 'Busy' }])
  expect((await eve.client.from('mutual_streak_logs').select()).data).toEqual([])
  expect((await ann.client.from('mutual_streak_logs').insert({ streak_id: pact, date: ago(1) })).error?.code).toBe(
    '42501',
  )
})

test('a freeze covers yesterday once; the best run counts only what is sure', async () => {
  const pact = await newPact()
  await keep(pact, 2, 3, 4, 5, 6, 7)
  await Promise.all([log(ann, pact), log(bob, pact)])
  expect(await stored(pact)).toEqual({ run: 7, best: 6, broken: false })
  expect(await on(ann, 'use_pact_freeze', pact)).toBe('pact_no_freeze')
  await keep(pact, 8)
  const spent = await whileHeld(`select private.take_turns('pact', $1)`, [pact], () =>
    Promise.all([on(ann, 'use_pact_freeze', pact), on(bob, 'use_pact_freeze', pact)]),
  )
  expect(spent).toEqual(['done', 'done'])
  expect(await operate('select date::text from mutual_streak_freezes where streak_id = $1', [pact])).toEqual([
    { date: ago(1) },
  ])
  expect(await stored(pact)).toEqual({ run: 8, best: 8, broken: false })
  // A tick by mistake is no record.
  await on(bob, 'clear_pact_day', pact)
  expect(await stored(pact)).toEqual({ run: 7, best: 7, broken: false })
  await log(bob, pact)
  expect((await ann.client.from('user_badges').select('badge_id').order('badge_id')).data).toEqual([
    ...[{ badge_id: 'pact_kept' }, { badge_id: 'pact_week' }],
  ])
})

test('a run that ended is told to both, once', async () => {
  const pact = await newPact()
  await keep(pact, 3, 4)
  await on(ann, 'recompute_mutual_streak', pact)
  await operate(`update mutual_streaks set current_count = 2, look_at = now() where id = $1`, [pact])
  await runDue()
  await operate(`update mutual_streaks set look_at = now() where id = $1`, [pact])
  await runDue()
  expect(await stored(pact)).toEqual({ run: 0, best: 2, broken: true })
  for (const [who, other] of [
    [ann, bob],
    [bob, ann],
  ] as const) {
    const told = await who.client.from('notifications').select('actor_id, summary').eq('type', 'mutual_streak_broken')
    expect(told.data).toEqual([
      { actor_id: other.id, summary: 'and you kept Walks for 2 days in a row. A new run can begin today.' },
    ])
  }
})

test('away days change, end and stay; nudges wait for the morning and come once', async () => {
  const pact = await newPact()
  const away = (until: string) => on(bob, 'set_pact_away', pact, { _until: until })
  const spans = async () =>
    (await ann.client.from('mutual_streak_away').select('from_date, until_date').order('from_date')).data
  expect([await away(ago(-14)), await away(ago(1)), await away(ago(-13))]).toEqual([
    ...['pact_away_range', 'pact_away_range', 'done'],
  ])
  await operate('update mutual_streak_away set from_date = $2 where streak_id = $1', [pact, ago(3)])
  expect(await away(ago(-1))).toBe('done')
  expect(await spans()).toEqual([
    { from_date: ago(3), until_date: ago(1) },
    { from_date: today, until_date: ago(-1) },
  ])
  const nudge = () => on(ann, 'nudge_pact_partner', pact)
  expect(await nudge()).toBe('away')
  expect([await on(bob, 'end_pact_away', pact), await on(bob, 'end_pact_away', pact)]).toEqual([
    'done',
    'pact_not_away',
  ])
  expect(await spans()).toEqual([{ from_date: ago(3), until_date: ago(1) }])

  const hour = new Date().getUTCHours()
  const zoneAt = (wanted: number) => {
    // At noon it is the same day as here, also just after midnight.
    const ahead = ((wanted - hour + 35) % 24) - 11
    return ahead === 0 ? 'UTC' : `Etc/GMT${ahead > 0 ? '-' : '+'}${Math.abs(ahead)}`
  }
  await call(bob, 'tell_zone', { _zone: zoneAt(3) })
  expect(await nudge()).toBe('quiet')
  await call(bob, 'tell_zone', { _zone: zoneAt(12) })
  expect([await nudge(), await nudge()]).toEqual(['sent', 'already'])
  await call(bob, 'tell_zone', { _zone: 'UTC' })
  await log(bob, pact)
  expect(await nudge()).toBe('answered')
  await on(bob, 'leave_pact', pact, { _today: undefined })
  expect(await nudge()).toBe('waiting')
})

test('whoever leaves, even Wendlow, takes no day and no title from the other', async () => {
  const pact = await newPact()
  await keep(pact, 0, 1, 2)
  expect(await on(ann, 'leave_pact', pact, { _today: undefined })).toBe('done')
  await on(bob, 'recompute_mutual_streak', pact)
  expect(await stored(pact)).toMatchObject({ run: 0, best: 3 })
  await operate('delete from auth.users where id = $1', [ann.id])
  expect(await on(bob, 'leave_pact', pact, { _today: undefined })).toBe('done')
  const days = await bob.client.from('mutual_streak_logs').select('date, mutual_streaks(title)')
  expect(days.data).toEqual([2, 1, 0].map((n) => ({ date: ago(n), mutual_streaks: { title: 'Walks' } })))

  const next = await invite(bob, eve)
  await accept(eve)
  await operate(
    `insert into mutual_streak_logs (streak_id, user_id, date) select $1, u, $3::date from unnest($2::uuid[]) u`,
    [next, [bob.id, eve.id], today],
  )
  await operate('delete from auth.users where id = $1', [bob.id])
  expect(await stored(next)).toMatchObject({ best: 1 })
})

test('a block ends the pacts and the asks between two people', async () => {
  const pact = await newPact()
  await log(bob, pact, today, 'skipped', 'Ill')
  await invite(bob, ann, { _title: 'Runs' })
  await ann.client.from('blocks').insert({ blocked_id: bob.id })
  const mine = async (who: Person) =>
    (await who.client.rpc('pacts_today', { _today: today })).data?.map((row: { members: string[] }) => row.members)
  expect([await mine(ann), await mine(bob)]).toEqual([[], [[bob.id], [bob.id]]])
  expect([await askOf(ann), await log(bob, pact), await invite(bob, ann, { _title: 'New' })]).toEqual([
    ...[undefined, 'pact_waiting', 'pact_no_person'],
  ])
  expect((await ann.client.from('mutual_streak_logs').select()).data).toEqual([])
})

test('whoever is in a pause ticks and skips, and says nothing to the other', async () => {
  const pact = await newPact()
  await invite(ann, eve)
  await operate(`insert into user_restrictions (user_id, kind) select u, 'ban' from unnest($1::uuid[]) u`, [
    [bob.id, eve.id],
  ])
  const words = 'restricted:ban:forever'
  expect([
    await log(bob, pact),
    await log(bob, pact, today, 'skipped'),
    await log(bob, pact, today, 'skipped', 'Buy'),
  ]).toEqual([...['done', 'done', words]])
  expect([await on(bob, 'nudge_pact_partner', pact), await invite(bob, ann), await accept(eve)]).toEqual([
    words,
    words,
    words,
  ])
  const heard = await ann.client.from('notifications').select('summary').eq('type', 'mutual_streak_partner_logged')
  expect(heard.data).toEqual([])
})
