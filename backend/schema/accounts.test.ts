/*
 * Tries accounts, notices, blocks, phones, day settings and the search for people through the same
 * client calls that an app would make. Where a request can't bring about a state, such as a ban,
 * an unknown time zone or a lost session, operate writes it straight into the database. Ann and
 * Bob are made once and keep what earlier tests did to them; tests that need a ban, a block or a
 * used-up limit make people of their own.
 */
import { newPerson, operate, type Person, runDue, whileHeld } from '../testing'

let ann: Person
let bob: Person

beforeAll(async () => {
  ;[ann, bob] = await Promise.all([newPerson(undefined, 'Ann'), newPerson(undefined, 'Bob')])
})

/** A notice as the database makes it. */
const tell = (to: Person, actor: Person, hidden = false) =>
  operate(`select notify($1, $2, 'followed', _hide_actor => $3)`, [to.id, actor.id, hidden])

test('a new account waits for its name and is private', async () => {
  const { client, id } = await newPerson()
  const { data } = await client.from('users').select('*').eq('id', id).single()
  expect(data).toMatchObject({ display_name: '', is_private: true, journey_types: [], streak_days: 0 })
  // The name made for a new account is "user_" and eight hexadecimal digits.
  expect(data.username).toMatch(/^user_[0-9a-f]{8}$/)
})

test('others see a profile, not its settings, and change nothing', async () => {
  // Both settings get a value first, so that the null which Bob reads means hidden and not merely
  // unset.
  await ann.client
    .from('users')
    .update({ journey_types: ['weight_loss'], match_opt_in: true })
    .eq('id', ann.id)
  // The order matters: the values are compared as a list, the name first and then seven nulls.
  const columns =
    'display_name, journey_types, match_opt_in, current_goal, terms_accepted_at, share_private_with_circles, streak_days, longest_streak'
  const seen = await bob.client.from('users').select(columns).eq('id', ann.id).single()
  expect(Object.values(seen.data ?? {})).toEqual(['Ann', null, null, null, null, null, null, null])

  // Bob gets no error, as his filter just matches no row that he may change. Only the ids asked
  // back show that nothing was written.
  const changed = await bob.client.from('users').update({ bio: 'x' }).eq('id', ann.id).select('id')
  expect(changed).toMatchObject({ error: null, data: [] })
  // Even its owner can't write a streak: 42501 is PostgreSQL's code for a missing privilege.
  const streak = await ann.client.from('users').update({ streak_days: 9 }).eq('id', ann.id)
  expect(streak.error?.code).toBe('42501')
})

test('who is in a pause takes back what everybody sees of them, and puts nothing new there', async () => {
  const { client, id } = await newPerson(undefined, 'Old name')
  // Without an end date the ban reads "forever" in the refusals below.
  await operate(`insert into user_restrictions (user_id, kind) values ($1, 'ban')`, [id])
  const change = async (row: object) => (await client.from('users').update(row).eq('id', id)).error?.message
  const picture = { avatar_url: `avatars/${id}/1.png` }
  // Each field is sent alone, so that the refusal of one can't cover for another that would pass.
  for (const row of [{ display_name: 'New' }, { bio: 'New' }, { username: `new_${id.slice(0, 8)}` }, picture]) {
    expect(await change(row)).toBe('restricted:ban:forever')
  }
  const png = new Blob([new Uint8Array(8)], { type: 'image/png' })
  // The file itself is refused too, not only its address in the profile.
  expect((await client.storage.from('avatars').upload(`${id}/1.png`, png)).error).not.toBeNull()
  // Emptying fields and becoming private is still allowed during the ban.
  expect(await change({ display_name: '', bio: null, avatar_url: null, is_private: true })).toBeUndefined()
})

test('in a pause somebody new gets past the welcome, and has no second first name', async () => {
  // The empty name leaves this account as one that hasn't been through the welcome yet.
  const { client, id } = await newPerson(undefined, '')
  await operate(`insert into user_restrictions (user_id, kind) values ($1, 'ban')`, [id])
  const change = async (row: object) => (await client.from('users').update(row).eq('id', id)).error?.message
  const handle = { username: `first_${id.slice(0, 8)}` }
  // The same username is refused alone, accepted together with the first name, and refused again
  // once that name stands.
  expect(await change(handle)).toBe('restricted:ban:forever')
  expect(await change({ ...handle, display_name: 'Ann' })).toBeUndefined()
  expect(await change(handle)).toBe('restricted:ban:forever')
  // Taking the name away must not open the way to another first name, so the next attempt is
  // refused. The read below finds a name that starts with "user_" in place of an empty one.
  expect(await change({ display_name: '' })).toBeUndefined()
  expect(await change({ display_name: 'Buy pills' })).toBe('restricted:ban:forever')
  // Nor are they sent back to it.
  const { data } = await client.from('users').select('display_name').eq('id', id).single()
  expect(data).toEqual({ display_name: expect.stringMatching(/^user_/) })
})

test('a change of one thing undoes no other that is made at the same moment', async () => {
  const change = (row: object) =>
    ann.client.from('users').update(row).eq('id', ann.id).select('is_private, bio').single()
  // Starts from false, so that the true expected at the end can only come from the change below.
  await change({ is_private: false })
  // The lock on Ann's row makes both updates meet there, instead of one being done before the
  // other begins.
  await whileHeld('select from accounts where id = $1 for update', [ann.id], async () => {
    // The client sends a request only when it is awaited or its then is called, so this then
    // starts the first one without waiting for it.
    const closed = change({ is_private: true }).then()
    // Gives the first update time to reach the lock before the second is sent.
    await new Promise((done) => setTimeout(done, 50))
    return Promise.all([closed, change({ bio: 'Tea' })])
  })
  // Whichever of them came first.
  const stored = await ann.client.from('users').select('is_private, bio').eq('id', ann.id).single()
  // If an update wrote back the whole profile as it had read it, the later one would undo either
  // the privacy or the bio.
  expect(stored.data).toEqual({ is_private: true, bio: 'Tea' })
  expect((await change({ bio: null })).data).toEqual({ is_private: true, bio: null })
})

test('nobody changes their name without an end: each time, all that was said of them is written anew', async () => {
  const eve = await newPerson(undefined, 'Eve')
  const rename = async (n: number) =>
    (
      await eve.client
        .from('users')
        .update({ display_name: `Eve ${n}` })
        .eq('id', eve.id)
    ).error?.message
  // Eve 0 to Eve 19 are twenty changes, which makes the next one the twenty-first.
  for (let n = 0; n < 20; n++) await rename(n)
  expect(await rename(20)).toBe('names:limit_today')
  // The limit is on names alone, so a bio can still be saved on the same day.
  expect((await eve.client.from('users').update({ bio: 'Still here' }).eq('id', eve.id)).error).toBeNull()
})

test('a picture is a file in its own folder, and no address of elsewhere', async () => {
  // Gives what was stored, or the error code where the address was refused.
  const save = async (avatar_url: string | null) => {
    const { data, error } = await ann.client.from('users').update({ avatar_url }).eq('id', ann.id).select('avatar_url')
    return error ? error.code : data[0]?.avatar_url
  }
  const place = `avatars/${ann.id}/1.jpg`
  // The full public address goes in, and only the bucket, folder and file name are kept.
  expect(await save(ann.client.storage.from('avatars').getPublicUrl(`${ann.id}/1.jpg`).data.publicUrl)).toBe(place)
  // In turn: another host, another host with her own path, one with the storage path hidden in its
  // query, Bob's folder, and a path that climbs out of her folder.
  for (const url of [
    'https://example.com/1.jpg',
    `https://example.com/${place}`,
    `https://example.com/?/storage/v1/object/public/${place}`,
    `avatars/${bob.id}/1.jpg`,
    `avatars/${ann.id}/../../1.jpg`,
  ]) {
    // The address stands beside the code, so that a failure shows which one got through. 23514 is
    // a violated check.
    expect([url, await save(url)]).toEqual([url, '23514'])
  }
  expect(await save(null)).toBeNull()
})

test('a username belongs to one person', async () => {
  // Part of her id keeps the name from clashing with those of other tests.
  const username = `ann_${ann.id.slice(0, 8)}`
  expect(await ann.client.from('users').update({ username }).eq('id', ann.id)).toMatchObject({ error: null })
  // 23505 is a violated unique rule, while the malformed name below fails a check, 23514.
  expect(await bob.client.from('users').update({ username }).eq('id', bob.id)).toMatchObject({
    error: { code: '23505' },
  })
  expect(await bob.client.from('users').update({ username: 'No!' }).eq('id', bob.id)).toMatchObject({
    error: { code: '23514' },
  })
})

test('a streak is over when a whole day has passed where the person lives', async () => {
  // Half a world apart: one of the two has already left the day that the other is in.
  const days = async (zone: string, back: number) => {
    // The last day is counted back from today's date in the given zone, not from the server's.
    await operate(
      `update accounts set timezone = $2, streak_days = 5, streak_last_day = (now() at time zone $2)::date - $3::int where id = $1`,
      [ann.id, zone, back],
    )
    const { data } = await ann.client.from('users').select('streak_days').eq('id', ann.id).single()
    return data?.streak_days
  }
  // The zones are 25 hours apart, so their dates always differ and no single server date would
  // suit both. A last day of yesterday keeps the 5, as today can still be filled; two days back, a
  // whole day was missed and 0 is read. The calls run one after another because they write the
  // same row.
  expect([
    await days('Pacific/Kiritimati', 1),
    await days('Pacific/Pago_Pago', 1),
    await days('Pacific/Kiritimati', 2),
  ]).toEqual([5, 5, 0])
})

test('the phone tells where its person lives, and no unknown name breaks a list', async () => {
  const tell = async (_zone: string) => {
    // An unknown zone gives no error either; it just leaves the stored one as it was.
    expect((await ann.client.rpc('tell_zone', { _zone })).error).toBeNull()
    const [row] = await operate('select timezone, zone_of(id) from accounts where id = $1', [ann.id])
    return row
  }
  expect(await tell('Asia/Karachi')).toEqual({ timezone: 'Asia/Karachi', zone_of: 'Asia/Karachi' })
  for (const none of ['Mars/Base', 'A+167']) expect(await tell(none)).toMatchObject({ timezone: 'Asia/Karachi' })
  // As a newer database may have known it.
  await operate(`update accounts set timezone = 'Mars/Base', streak_last_day = now() where id = $1`, [ann.id])
  // With an unknown zone already stored, the day is reckoned in UTC.
  expect(await operate('select zone_of($1)', [ann.id])).toEqual([{ zone_of: 'UTC' }])
  // Ann's unknown zone must not make the query fail for Bob's row as well.
  expect((await bob.client.from('users').select('streak_days').in('id', [ann.id, bob.id])).data).toHaveLength(2)

  const workouts = ['Mars/Base', null].map((timezone) => ({ timezone, local_date: '2026-03-01', kind: 'gym' }))
  // Workouts are saved even when their zone is unknown or absent.
  expect((await ann.client.from('activity_sessions').insert(workouts)).error).toBeNull()
  await ann.client.from('activity_sessions').insert({ ...workouts[0], timezone: 'Asia/Tokyo' })
  // The zone of her workout now takes the place of UTC, since her account still has no usable one.
  expect(await operate('select zone_of($1)', [ann.id])).toEqual([{ zone_of: 'Asia/Tokyo' }])
})

test('notices: read and ticked off by their owner alone', async () => {
  await tell(ann, bob)
  await tell(ann, bob, true)
  // Nobody is told of their own doings, so the list below holds two notices and not three.
  await tell(ann, ann)
  const { data } = await ann.client.from('notifications').select('id, actor_id, is_read').order('created_at')
  // The second notice hides who caused it, and its actor is null even for Ann.
  expect(data?.map((row) => row.actor_id)).toEqual([bob.id, null])

  const other = bob.client.from('notifications')
  expect(await other.select('id')).toMatchObject({ data: [] })
  // Bob names Ann's rows outright and still reaches none, while making a notice for her is refused
  // with an error.
  expect(await other.update({ is_read: true }).eq('user_id', ann.id).select('id')).toMatchObject({ data: [] })
  expect(await other.insert({ user_id: ann.id, type: 'x' })).toMatchObject({ error: { code: '42501' } })
  // The filter names no owner, as Ann's access already limits it to her rows. Both come back, so
  // Bob's attempt had ticked off neither.
  const read = await ann.client.from('notifications').update({ is_read: true }).eq('is_read', false).select('id')
  expect(read.data).toHaveLength(2)
})

test("a block is its maker's secret and ends notices both ways", async () => {
  const [eve, joe] = await Promise.all([newPerson(), newPerson()])
  await eve.client.from('blocks').insert({ blocker_id: eve.id, blocked_id: joe.id })
  // Joe gets an empty list and not a refusal, which would hint at the block.
  expect(await joe.client.from('blocks').select('*')).toMatchObject({ data: [] })
  expect(await joe.client.from('blocks').delete().eq('blocker_id', eve.id).select()).toMatchObject({ data: [] })
  // The procedure that would answer the question directly is closed to him as well.
  expect(await joe.client.rpc('blocked_between', { _a: eve.id, _b: joe.id })).toMatchObject({
    error: { code: '42501' },
  })
  await tell(eve, joe)
  await tell(joe, eve)
  // Asks the table itself, so that a notice which is merely hidden from its reader would still be
  // counted.
  const notices = await operate('select 1 from notifications where user_id in ($1, $2)', [eve.id, joe.id])
  expect(notices).toEqual([])
})

test('a phone belongs to whoever signed in there last', async () => {
  const _token = `phone-${ann.id}`
  await ann.client.rpc('register_push_token', { _token, _platform: 'android' })
  // The same token moves to Bob, so Ann's wish for quiet after it must change nothing for him.
  await bob.client.rpc('register_push_token', { _token, _platform: 'android' })
  await ann.client.rpc('set_push_quiet', { _token, _quiet: true })
  expect(await ann.client.from('push_tokens').select('quiet')).toMatchObject({ data: [] })
  expect(await bob.client.from('push_tokens').select('quiet')).toMatchObject({ data: [{ quiet: false }] })

  // Signed out from elsewhere, the phone can't say so itself.
  await operate('delete from auth.sessions where user_id = $1', [bob.id])
  // Forgets when this work was last done, so that runDue takes it up now.
  await operate(`delete from private.last_done where work = 'push tokens'`)
  await runDue()
  expect(await operate('select from push_tokens where token = $1', [_token])).toEqual([])
  // His sessions were deleted above, and later tests use his client again.
  await bob.client.auth.signInWithPassword(bob)
})

test("day settings are one's own, saved again and again", async () => {
  // A second save for the same user meets the existing row and updates it instead of failing as a
  // duplicate.
  const save = (who: Person, user_id: string, hidden_kinds: string[]) =>
    who.client.from('day_settings').upsert({ user_id, hidden_kinds, suggestions: false }, { onConflict: 'user_id' })
  expect((await save(ann, ann.id, ['mood'])).error).toBeNull()
  expect((await save(ann, ann.id, [])).error).toBeNull()
  expect((await save(bob, ann.id, ['all'])).error?.code).toBe('42501')
  expect(await bob.client.from('day_settings').select('*')).toMatchObject({ data: [] })
  // The empty list is from the second save; support_card was never sent and has its default.
  expect(await ann.client.from('day_settings').select('hidden_kinds, support_card').single()).toMatchObject({
    data: { hidden_kinds: [], support_card: true },
  })
})

test('people are found by any part of their names, but by nobody whom they block', async () => {
  // The random tag keeps people of other tests out of the results. A short fraction is filled up
  // with zeros: 0.5 is "0.i" in base 36 and gives "i0000000".
  const tag = Math.random().toString(36).slice(2, 10).padEnd(8, '0')
  // Her name holds an accent and the two wildcards of LIKE, which the searches below must cope
  // with.
  const [zoe, kim] = await Promise.all([newPerson(undefined, `Zoë 100%_${tag}`), newPerson(undefined, 'Kim')])
  await kim.client
    .from('users')
    .update({ username: `kim_${tag}` })
    .eq('id', kim.id)
  const find = async (who: Person, _text: string) =>
    (await who.client.rpc('find_people', { _text })).data.map((one: { id: string }) => one.id)
  const me = await newPerson()
  // The space, the @ and the capitals are all disregarded.
  expect(await find(me, ` @KIM_${tag}`)).toEqual([kim.id])
  // Accents don't matter, and each word is looked for by itself: "100%_" stands between the two in
  // her name.
  expect(await find(me, `zoe  ${tag}`)).toEqual([zoe.id])
  expect(new Set(await find(me, tag))).toEqual(new Set([kim.id, zoe.id]))
  // The percent sign and underscore are taken literally: as a wildcard, "kim%" with the tag would
  // have found Kim. A lone @ finds nobody.
  expect([await find(me, `%_${tag}`), await find(me, `kim%${tag}`), await find(me, '@')]).toEqual([[zoe.id], [], []])
  // Kim carries the tag too, but isn't shown to herself.
  expect(await find(kim, tag)).toEqual([zoe.id])
  await zoe.client.from('blocks').insert({ blocked_id: me.id })
  const { data } = await me.client.from('users').select('username').eq('id', me.id).single()
  // The block works one way here: Zoë vanishes for the person she blocked, yet still finds them by
  // username.
  expect([await find(me, tag), await find(zoe, data?.username)]).toEqual([[kim.id], [me.id]])
})
