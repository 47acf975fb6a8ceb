import { daysBetween, shiftDay } from '../../src/core/days'
import { newPerson, operate, type Person, whileHeld } from '../testing'

const today = new Date().toISOString().slice(0, 10)
const ago = (days: number) => shiftDay(today, -days)

let ann: Person
let bob: Person
let cat: Person
let eve: Person
let circle: { id: string; join_code: string }
beforeEach(async () => {
  ;[ann, bob, cat, eve] = await Promise.all([newPerson(), newPerson(), newPerson(), newPerson()])
  circle = (await ann.client.rpc('create_circle_v2', { circle_name: ' Crew ' }).single()).data as typeof circle
  for (const who of [bob, cat]) expect((await join(who)).data).toBe(circle.id)
})

const join = (who: Person, code = circle.join_code) => who.client.rpc('join_circle', { code })
const newestCode = async () =>
  (await ann.client.from('circles').select('join_code').eq('id', circle.id).single()).data?.join_code as string
const leave = (who: Person, by = who) =>
  by.client.from('circle_members').delete().match({ circle_id: circle.id, user_id: who.id }).select('user_id')
const roleOf = async (who: Person) =>
  (await operate('select role from circle_members where (circle_id, user_id) = ($1, $2)', [circle.id, who.id]))[0]?.role
const newHabit = async (name = 'Read', by = ann) =>
  by.client.from('circle_habits').insert({ circle_id: circle.id, name, created_by: by.id }).select('id').single()
const tick = (who: Person, habit_id: string, ...days: number[]) =>
  who.client.from('circle_habit_checkins').insert(days.map((n) => ({ habit_id, local_date: ago(n) })))
const rowOf = async (who: Person, _today = today) =>
  (await who.client.rpc('circles_today', { _today })).data?.find((row: { id: string }) => row.id === circle.id)
/** They have been in the circle for a year. */
const beenHere = (...who: Person[]) =>
  operate(
    `update circle_members set joined_at = joined_at - interval '1 year' where circle_id = $1 and user_id = any ($2)`,
    [circle.id, who.map(({ id }) => id)],
  )
const dayIn = (timeZone: string) => new Date().toLocaleDateString('sv-SE', { timeZone })
const refused = (answer: { error: { message: string } | null }) => answer.error?.message

test('a circle is made once, however often it is sent, and never over that of another one', async () => {
  const _id = crypto.randomUUID()
  const make = (who: Person) => who.client.rpc('create_circle_v2', { circle_name: 'Readers', _id })
  const [first, second] = await Promise.all([make(ann), make(ann)])
  expect(first.data).toEqual([{ id: _id, join_code: expect.stringMatching(/^[A-Z2-9]{8}$/), has_habit: false }])
  expect(second.data).toEqual(first.data)
  expect((await make(eve)).error?.code).toBe('42501')
  // They changed their mind before they pressed again. Once others are in it, only its settings change it.
  const again = (circle_name: string, _visibility: string) =>
    ann.client.rpc('create_circle_v2', { circle_name, _visibility, _id })
  const stored = async () => (await ann.client.from('circles').select('name, visibility').eq('id', _id).single()).data
  await again('Writers', 'public')
  expect(await stored()).toEqual({ name: 'Writers', visibility: 'public' })
  await again('Poets', 'private')
  await join(bob, first.data[0].join_code)
  await again('Open', 'public')
  expect(await stored()).toEqual({ name: 'Poets', visibility: 'private' })
  expect(refused(await ann.client.rpc('create_circle_v2', { circle_name: '  ' }))).toBe('name required')
  // In a pause nobody gives other names, and the same request once more is no other.
  const open = { circle_name: 'Runners', _visibility: 'public', _id: crypto.randomUUID() }
  await ann.client.rpc('create_circle_v2', open)
  await operate(`insert into user_restrictions (user_id, kind) values ($1, 'ban')`, [ann.id])
  const anew = { ...open, _visibility: 'private' }
  expect(refused(await ann.client.rpc('create_circle_v2', { ...anew, circle_name: 'Buy' }))).toContain('restricted:ban')
  expect((await ann.client.rpc('create_circle_v2', anew)).error).toBeNull()
})

test('a stranger with every id reaches nothing, and whoever was removed neither reads nor returns', async () => {
  const habit = (await newHabit()).data?.id
  await tick(bob, habit, 0, 1)
  await ann.client
    .from('circle_goals')
    .insert({ circle_id: circle.id, title: 'Walks', action: 'Walk', created_by: ann.id })
  await bob.client.from('circle_diary_shares').insert({ circle_id: circle.id })
  await bob.client.rpc('set_circle_away', { _circle: circle.id, _until: null, _note: null, _today: today })

  const seen = async (who: Person) => {
    const read = (table: string, columns = '*') => who.client.from(table).select(columns)
    const rows = await Promise.all([
      read('circles').eq('id', circle.id),
      read('circle_members').eq('circle_id', circle.id),
      read('circle_habits').eq('circle_id', circle.id),
      read('circle_habit_checkins').eq('habit_id', habit).neq('user_id', who.id),
      read('circle_goals').eq('circle_id', circle.id),
      read('circle_away').eq('circle_id', circle.id),
    ])
    return rows.map(({ data }) => data?.length)
  }
  expect(await seen(cat)).toEqual([1, 3, 1, 2, 1, 1])
  expect(await seen(eve)).toEqual([0, 0, 0, 0, 0, 0])
  expect((await tick(eve, habit, 0)).error?.code).toBe('42501')
  expect((await newHabit('Mine', eve)).error?.code).toBe('42501')

  // Only the owner removes. What went with the membership goes in that moment; one's own days stay.
  expect((await leave(bob, cat)).data).toEqual([])
  expect((await leave(bob, ann)).data).toHaveLength(1)
  // His days go on telling of the habit that he kept.
  expect(await seen(bob)).toEqual([0, 0, 1, 0, 0, 0])
  expect((await bob.client.from('circle_habit_checkins').select('local_date')).data).toHaveLength(2)
  expect(await operate('select from circle_diary_shares where user_id = $1', [bob.id])).toEqual([])
  expect(await join(bob)).toMatchObject({ data: null, error: null })

  const removed = await ann.client.rpc('circle_removed', { _circle: circle.id })
  expect(removed.data).toMatchObject([{ user_id: bob.id }])
  expect((await cat.client.rpc('circle_removed', { _circle: circle.id })).error?.code).toBe('42501')
  await ann.client.rpc('circle_unban', { _circle: circle.id, _user: bob.id })
  // The code is another one since, or they could have come back under another name.
  expect((await join(eve)).data).toBeNull()
  const code = await newestCode()
  expect((await join(bob, code)).data).toBe(circle.id)
  // Who leaves by themselves may always come back.
  await leave(cat)
  expect((await join(cat, code)).data).toBe(circle.id)
})

test('a circle passes on with its owner, also when they delete their account while paused, and an empty one is closed', async () => {
  await newHabit()
  await ann.client.rpc('set_circle_member_role', { _circle: circle.id, _user: cat.id, _role: 'admin' })
  await operate(`insert into user_restrictions (user_id, kind) values ($1, 'ban')`, [ann.id])
  await operate('delete from auth.users where id = $1', [ann.id])
  expect([await roleOf(cat), await roleOf(bob)]).toEqual(['owner', 'member'])
  const heard = async (who: Person) => (await who.client.from('notifications').select('type, summary')).data
  expect([await heard(cat), await heard(bob)]).toEqual([
    [{ type: 'circle_handed_on', summary: 'Crew is yours to look after now: its owner has left.' }],
    [],
  ])
  expect(await rowOf(bob)).toMatchObject({ habit_name: 'Read', members: 2 })
  // Both leave at once: whoever would have followed is gone as well.
  const member = 'select from circle_members where circle_id = $1 for update'
  await whileHeld(member, [circle.id], () => Promise.all([leave(cat), leave(bob)]))
  expect([await roleOf(cat), await roleOf(bob)]).toEqual([undefined, undefined])
  expect((await join(eve)).data).toBeNull()
})

test('a circle keeps an owner when the one who leaves takes their heir the role in the same moment', async () => {
  await ann.client.rpc('set_circle_member_role', { _circle: circle.id, _user: cat.id, _role: 'admin' })
  const heir = 'select from circle_members where (circle_id, user_id) = ($1, $2) for update'
  await whileHeld(heir, [circle.id, cat.id], async () => {
    const left = leave(ann).then()
    await new Promise((done) => setTimeout(done, 100))
    return Promise.all([
      left,
      ann.client.rpc('set_circle_member_role', { _circle: circle.id, _user: cat.id, _role: 'member' }),
    ])
  })
  expect(await roleOf(cat)).toBe('owner')
})

test('wrong codes are counted, and a full circle says so', async () => {
  await operate('update circles set max_members = 3 where id = $1', [circle.id])
  expect(refused(await join(eve))).toBe('full')
  for (let n = 0; n < 10; n++) expect((await join(eve, 'NOSUCH22')).data).toBeNull()
  expect(refused(await join(eve))).toBe('too many attempts')
  const code = (await ann.client.rpc('rotate_circle_code', { _circle: circle.id })).data
  expect(await join(bob, ` ${code.slice(0, 4).toLowerCase()} ${code.slice(4)}`)).toMatchObject({ data: circle.id })
  expect((await join(cat)).data).toBeNull()
  expect(refused(await bob.client.rpc('rotate_circle_code', { _circle: circle.id }))).toBe('only the circle owner')
})

test('a diary that is shared in the moment in which the circle opens is read by no stranger', async () => {
  const member = 'select from circle_members where (circle_id, user_id) = ($1, $2) for update'
  const open = () => ann.client.rpc('set_circle_visibility', { _circle: circle.id, _visibility: 'public' })
  const share = () => bob.client.from('circle_diary_shares').insert({ circle_id: circle.id })
  await whileHeld(member, [circle.id, bob.id], async () => {
    const shared = share().then()
    await new Promise((done) => setTimeout(done, 100))
    return Promise.all([shared, open()])
  })
  expect(await operate('select from circle_diary_shares where circle_id = $1', [circle.id])).toEqual([])

  await ann.client.rpc('set_circle_visibility', { _circle: circle.id, _visibility: 'private' })
  const [, late] = await whileHeld(`select private.take_turns('circle', $1)`, [circle.id], async () => {
    const opened = open().then()
    await new Promise((done) => setTimeout(done, 100))
    return Promise.all([opened, share()])
  })
  expect(refused(late)).toBe('circle:opened')
})

test('a public circle is found and joined, from then on, and ends what was shared among friends', async () => {
  const set = (what: string, args: object, who = ann) => who.client.rpc(what, { _circle: circle.id, ...args })
  const open = (who = ann) => set('set_circle_visibility', { _visibility: 'public' }, who)
  for (const who of [ann, bob]) {
    await who.client.from('circle_diary_shares').insert({ circle_id: circle.id })
    await set('set_circle_away', { _until: null, _note: 'With my mother', _today: today }, who)
  }
  expect(refused(await open(bob))).toBe('visibility:not_owner')
  await ann.client.rpc('set_circle_kind', { _circle_id: circle.id, _kind: 'support' })
  expect(refused(await open())).toBe('visibility:support')
  await ann.client.rpc('set_circle_kind', { _circle_id: circle.id, _kind: 'study' })
  await ann.client.rpc('rename_circle', { _circle: circle.id, _name: `Study ${circle.join_code}` })
  const join = () => set('join_public_circle', {}, eve)
  expect((await join()).data).toBe('unavailable')
  expect((await open()).error).toBeNull()
  const shares = await operate('select user_id from circle_diary_shares where circle_id = $1', [circle.id])
  expect(shares).toEqual([{ user_id: ann.id }])
  const notes = await operate('select user_id, a.note from circle_away a where circle_id = $1 order by note', [
    circle.id,
  ])
  expect(notes).toEqual([
    { user_id: ann.id, note: 'With my mother' },
    { user_id: bob.id, note: null },
  ])
  const find = async () => (await eve.client.rpc('public_circles', { _query: circle.join_code.toLowerCase() })).data
  expect(await find()).toMatchObject([{ id: circle.id, kind: 'study', has_room: true, joined: false }])
  expect([(await join()).data, (await join()).data]).toEqual(['joined', 'already'])
  expect(await find()).toMatchObject([{ joined: true }])
  const since = await eve.client.from('circle_members').select('user_id').not('history_from', 'is', null)
  expect(since.data).toEqual([{ user_id: eve.id }])
  expect(refused(await ann.client.rpc('set_circle_kind', { _circle_id: circle.id, _kind: 'support' }))).toBe(
    'kind:public_support',
  )
})

test('of two who join at the same moment one gets the last place, and nobody whom the owner blocked', async () => {
  await ann.client.rpc('set_circle_visibility', { _circle: circle.id, _visibility: 'public' })
  await operate('update circles set max_members = 4 where id = $1', [circle.id])
  const enter = async (who: Person) => (await who.client.rpc('join_public_circle', { _circle: circle.id })).data
  await operate('insert into blocks (blocker_id, blocked_id) values ($1, $2)', [ann.id, eve.id])
  expect([await enter(eve), (await join(eve)).data]).toEqual(['unavailable', null])
  await operate('delete from blocks where blocker_id = $1', [ann.id])
  const dan = await newPerson()
  const lock = `select pg_advisory_xact_lock(hashtextextended('circle' || $1::text, 0))`
  const outcomes = await whileHeld(lock, [circle.id], () => Promise.all([enter(eve), enter(dan)]))
  expect(outcomes.sort()).toEqual(['full', 'joined'])
})

test('a close circle takes eight, a group fifty, and more than eight stay a group', async () => {
  const size = (_mode: string, who = ann) => who.client.rpc('set_circle_size', { _circle: circle.id, _mode })
  expect(refused(await size('group', bob))).toBe('size:not_owner')
  await size('group')
  const added = await operate<{ id: string }>(
    `insert into auth.users (id, email) select gen_random_uuid(), gen_random_uuid() || '@example.com'
     from generate_series(1, 6) returning id`,
  )
  for (const { id } of added)
    await operate('insert into circle_members (circle_id, user_id) values ($1, $2)', [circle.id, id])
  expect(refused(await size('close'))).toBe('size:too_many')
  const { data } = await ann.client.from('circles').select('size_mode, max_members').eq('id', circle.id).single()
  expect(data).toEqual({ size_mode: 'group', max_members: 50 })
})

test('the run goes on over away days and ends at a missed one; a new habit starts anew and leaves none without', async () => {
  const habit = (await newHabit()).data?.id
  const days = Array.from({ length: 60 }, (_, n) => n + 1)
  await beenHere(ann, bob, cat)
  await Promise.all([tick(ann, habit, ...days), tick(bob, habit, 0, ...days), tick(cat, habit, 0, 1, 2, 4, 5)])
  expect(await rowOf(ann)).toMatchObject({ total: 3, done: 2, mine: false, away: false, answered: false, run: 2 })
  const away = 'insert into circle_away (circle_id, user_id, from_date, until_date) values ($1, $2, $3, $4)'
  await operate(away, [circle.id, cat.id, ago(3), ago(3)])
  expect((await rowOf(ann)).run).toBe(5)
  await leave(cat)
  expect((await rowOf(ann)).run).toBe(60)
  // A friend who is a day ahead keeps their run.
  await tick(bob, habit, -1)
  expect(await rowOf(bob)).toMatchObject({ total: 2, done: 1, mine: true, run: 60 })

  expect((await newHabit('Walk', bob)).error?.code).toBe('42501')
  const next = (await newHabit('Walk')).data?.id
  // The answer got lost, and it is sent again.
  const again = { id: next, circle_id: circle.id, name: 'Walk' }
  await ann.client.from('circle_habits').upsert(again, { onConflict: 'id', ignoreDuplicates: true })
  expect(await rowOf(ann)).toMatchObject({ habit_id: next, habit_name: 'Walk', run: 0, done: 0 })
  expect((await ann.client.from('circle_habits').select('id').is('archived_at', null)).data).toEqual([{ id: next }])
})

test('a newcomer ends no run, and nobody misses a day that still goes on where they live', async () => {
  const habit = (await newHabit()).data?.id
  const goal = { circle_id: circle.id, title: 'Walks', action: 'Walk', created_by: ann.id }
  const goalId = (await ann.client.from('circle_goals').insert(goal).select('id').single()).data?.id
  await beenHere(ann, bob)
  // On two ends of the earth: when one day ends for Ann, Bob still has it before him.
  const homes = [
    [ann, 'Pacific/Kiritimati'],
    [bob, 'Pacific/Pago_Pago'],
    [cat, 'Pacific/Kiritimati'],
  ] as const
  for (const [who, zone] of homes) await operate('update accounts set timezone = $2 where id = $1', [who.id, zone])
  const [annsDay, bobsDay] = [dayIn('Pacific/Kiritimati'), dayIn('Pacific/Pago_Pago')]
  const did = (who: Person, until: string, from = 40) =>
    Promise.all([
      operate(
        'insert into circle_habit_checkins (habit_id, user_id, local_date) select $1, $2, $3::date - n from generate_series(0, $4::int) n',
        [habit, who.id, until, from],
      ),
      operate(
        'insert into circle_checkins (goal_id, user_id, date) select $1, $2, $3::date - n from generate_series(0, $4::int) n',
        [goalId, who.id, until, from],
      ),
    ])
  await did(ann, shiftDay(annsDay, -1))
  await did(bob, shiftDay(bobsDay, -1))
  const both = 41 - daysBetween(bobsDay, annsDay)
  const runs = async () => {
    const { data } = await ann.client.rpc('circle_runs', { _circle: circle.id, _today: annsDay })
    const own = (who: Person) => data.find((row: { user_id: string }) => row.user_id === who.id)
    return [own(ann).run, own(bob).run, own(cat).run, own(ann).together, (await rowOf(ann, annsDay)).run]
  }
  expect(await runs()).toEqual([41, 41, 0, both, both])
  const goals = async () => {
    const { data } = await cat.client.rpc('circle_goal_days', { _circle: circle.id, _today: annsDay })
    return data.slice(-3).map((day: { everybody: boolean | null }) => day.everybody)
  }
  expect((await goals()).at(-1)).toBeNull()
  expect((await goals())[0]).toBe(true)
  // Once it is over for Bob as well, he has missed it.
  await operate('update accounts set timezone = $2 where id = $1', [bob.id, 'Pacific/Kiritimati'])
  expect(await runs()).toEqual([41, 0, 0, 0, 0])
  expect((await goals()).at(-1)).toBe(false)
})

test("others' answers stay sealed until one's own is given", async () => {
  const answers = (who: Person) => who.client.from('circle_prompt_answers')
  const say = (who: Person, user_id = who.id) =>
    answers(who).insert({ circle_id: circle.id, date: today, user_id, answer: `From ${who.id}` })
  const read = async (who: Person) =>
    (await answers(who).select('user_id, answer').eq('circle_id', circle.id).order('created_at')).data
  expect((await say(ann)).error).toBeNull()
  expect(await read(bob)).toEqual([{ user_id: ann.id, answer: null }])
  expect((await answers(bob).select('user_id').like('answer', 'From%')).data).toEqual([])
  expect([(await say(eve)).error?.code, (await say(bob, cat.id)).error?.code]).toEqual(['42501', '42501'])
  await say(bob)
  expect((await read(bob))?.map(({ answer }) => answer)).toEqual([`From ${ann.id}`, `From ${bob.id}`])
  expect((await say(bob)).error?.code).toBe('23505')
  // A block parts two people within a circle as well.
  await operate('insert into blocks (blocker_id, blocked_id) values ($1, $2)', [ann.id, bob.id])
  expect([await read(ann), await read(bob)]).toMatchObject([[{ user_id: ann.id }], [{ user_id: bob.id }]])
  await operate('delete from blocks where blocker_id = $1', [ann.id])
  expect(await read(eve)).toEqual([])
  // Nobody opens other days by answering them ahead or long after, nor what was said before a stranger could join.
  const on = (date: string) =>
    answers(cat).insert({ circle_id: circle.id, date, user_id: cat.id, answer: '.' }).then(refused)
  expect([await on(ago(-3)), await on(ago(4)), await on(ago(1))]).toEqual([
    'answer:not_today',
    'answer:not_today',
    undefined,
  ])
  await ann.client.rpc('set_circle_visibility', { _circle: circle.id, _visibility: 'public' })
  await eve.client.rpc('join_public_circle', { _circle: circle.id })
  await say(eve)
  const own = [{ user_id: eve.id, answer: `From ${eve.id}` }]
  expect(await read(eve)).toEqual(own)
  // Nor once it is private again, by leaving and coming back with the code.
  await ann.client.rpc('set_circle_visibility', { _circle: circle.id, _visibility: 'private' })
  await leave(eve)
  // Whoever read the code while it was open doesn't come back with it.
  expect((await join(eve)).data).toBeNull()
  expect((await join(eve, await newestCode())).data).toBe(circle.id)
  expect(await read(eve)).toEqual(own)
  expect([(await rowOf(bob)).answered, (await rowOf(cat)).answered]).toEqual([true, false])
})

test('away spans change, end and keep their past; nobody nudges who is away, nor twice a day', async () => {
  const away = (_until: string | null, _note: string | null = null, _today = today) =>
    bob.client.rpc('set_circle_away', { _circle: circle.id, _until, _note, _today })
  const spans = async (who = cat) => (await who.client.from('circle_away').select('from_date, until_date, note')).data
  expect(refused(await away(ago(1)))).toBe('away:range')
  expect(refused(await away(ago(-400)))).toBe('away:range')
  expect(refused(await away(null, 'x'.repeat(81)))).toBe('away:note')
  // Nobody goes away, or comes back, on a day long past: that would make or unmake what they missed.
  expect(refused(await away(null, null, ago(2)))).toBe('away:range')
  expect(refused(await bob.client.rpc('end_circle_away', { _circle: circle.id, _today: ago(2) }))).toBe('away:range')
  await away(null)
  await operate('update circle_away set from_date = from_date - 2 where user_id = $1', [bob.id])
  await away(ago(-3), 'Travelling')
  expect(await spans()).toEqual([{ from_date: ago(2), until_date: ago(-3), note: 'Travelling' }])

  const nudge = async (who: Person, to: Person) =>
    (await who.client.rpc('nudge_member', { _circle: circle.id, _member: to.id, _today: today })).data
  expect(await nudge(ann, bob)).toBe('away')
  await bob.client.rpc('end_circle_away', { _circle: circle.id, _today: today })
  expect(await spans()).toMatchObject([{ from_date: ago(2), until_date: ago(1) }])
  expect([await nudge(ann, bob), await nudge(ann, bob), await nudge(cat, bob)]).toEqual(['sent', 'already', 'had_one'])
  expect([await nudge(eve, bob), await nudge(ann, eve)]).toEqual([null, null])
  // Ticked since the other one's page was loaded.
  await tick(ann, (await newHabit()).data?.id, 0)
  expect(await nudge(cat, ann)).toBe('done')
  // Whom she blocked reaches her with nothing, and keeps no kind word of others away.
  await operate('insert into blocks (blocker_id, blocked_id) values ($1, $2)', [cat.id, bob.id])
  expect([await nudge(bob, cat), await nudge(ann, cat)]).toEqual(['sent', 'sent'])
  // When he was away counts for everybody. Why is kept from whom a block parts from him.
  expect(await spans()).toEqual([{ from_date: ago(2), until_date: ago(1), note: null }])
  expect(await spans(ann)).toMatchObject([{ note: 'Travelling' }])
  const notices = await bob.client.from('notifications').select('type, actor_id')
  expect(notices.data).toEqual([{ type: 'circle_nudge', actor_id: ann.id }])
  const sent = await ann.client.from('circle_nudges').select('to_user').order('created_at')
  expect(sent.data).toEqual([{ to_user: bob.id }, { to_user: cat.id }])
})

test('goals are checked on the day that the phone has, and counted a day', async () => {
  const goal = { circle_id: circle.id, title: 'Walks', action: 'Walk', created_by: bob.id }
  const { data } = await bob.client.from('circle_goals').insert(goal).select('id').single()
  const check = (who: Person, _today?: string) => who.client.rpc('circle_check_in', { goal_id: data?.id, _today })
  await Promise.all([check(ann, ago(1)), check(bob, ago(1)), check(bob), check(bob)])
  expect((await check(eve)).error?.code).toBe('42501')
  const days = (who: Person) => who.client.rpc('circle_goal_days', { _circle: circle.id, _today: today })
  expect((await days(ann)).data).toEqual([
    { goal_id: data?.id, date: ago(1), count: 2, mine: true, everybody: true },
    { goal_id: data?.id, date: today, count: 1, mine: false, everybody: true },
  ])
  expect((await days(eve)).data).toEqual([])
  // Whoever leaves still reads the words that they wrote, and nothing of the others.
  await leave(bob)
  expect((await bob.client.from('circle_goals').select('title')).data).toEqual([{ title: 'Walks' }])
  expect((await bob.client.from('circle_checkins').select('user_id').neq('user_id', bob.id)).data).toEqual([])
  // Nor do they count among those who are there today.
  expect((await days(ann)).data).toMatchObject([{ date: ago(1), count: 2 }])
})

test('whoever is in a pause says nothing new to others, but keeps ticking', async () => {
  const habit = (await newHabit()).data?.id
  const { rpc } = { rpc: (name: string, args: object) => bob.client.rpc(name, args) }
  await bob.client.from('circle_diary_shares').insert({ circle_id: circle.id })
  const other = await bob.client.rpc('create_circle_v2', { circle_name: 'Others' }).single<{ id: string }>()
  await operate(`insert into user_restrictions (user_id, kind) values ($1, 'timeout')`, [bob.id])
  const words = 'restricted:timeout:forever'
  const answer = { circle_id: circle.id, date: today, user_id: bob.id, answer: 'Buy' }
  const goal = { circle_id: circle.id, title: 'Buy', action: 'Buy', created_by: bob.id }
  expect(refused(await bob.client.from('circle_prompt_answers').insert(answer))).toBe(words)
  expect(refused(await bob.client.from('circle_goals').insert(goal))).toBe(words)
  expect(refused(await join(bob))).toBe(words)
  expect(refused(await rpc('nudge_member', { _circle: circle.id, _member: ann.id, _today: today }))).toBe(words)
  // Nor do they open their diary to another circle, by moving what they share already.
  const share = { circle_id: circle.id, user_id: bob.id }
  const moved = await bob.client.from('circle_diary_shares').update({ circle_id: other.data?.id }).match(share)
  expect(refused(moved)).toBe(words)
  expect((await tick(bob, habit, 0)).error).toBeNull()
})

test('a goal that is taken away stays in the days of the others who checked in, and goes with the last of them', async () => {
  const goal = { circle_id: circle.id, title: 'Walks', action: 'Walk', created_by: ann.id }
  const { data } = await ann.client.from('circle_goals').insert(goal).select('id').single()
  for (const who of [ann, bob, cat]) await who.client.rpc('circle_check_in', { goal_id: data?.id, _today: today })
  await leave(cat)
  await ann.client.rpc('rename_circle', { _circle: circle.id, _name: 'Walkers' })
  await operate(`insert into user_restrictions (user_id, kind) values ($1, 'timeout')`, [ann.id])
  expect((await ann.client.from('circle_goals').delete().eq('id', data?.id).select('id')).data).toHaveLength(1)
  const told = async (who: Person) =>
    (await who.client.from('circle_checkins').select('user_id, circle_goals(title, circle_id, circle_name)')).data
  const kept = (who: Person, circle_name: string) => [
    { user_id: who.id, circle_goals: { title: 'Walks', circle_id: null, circle_name } },
  ]
  expect(await told(bob)).toEqual(kept(bob, 'Walkers'))
  // Whoever has left learns no new name.
  expect(await told(cat)).toEqual(kept(cat, 'Crew'))
  expect(await told(ann)).toEqual([])
  await operate('delete from auth.users where id in ($1, $2)', [bob.id, cat.id])
  expect(await operate('select from circle_goals where id = $1', [data?.id])).toEqual([])
})
