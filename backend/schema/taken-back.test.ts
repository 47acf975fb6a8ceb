import { newPerson, operate, type Person, whileHeld } from '../testing'

// What somebody was told of, and what others then take back.
let ann: Person
let bob: Person
let cat: Person
let eve: Person
beforeEach(async () => {
  const named = (name: string) => newPerson(undefined, name)
  ;[ann, bob, cat, eve] = await Promise.all([named('Ann'), named('Bob'), named('Cat'), named('Eve')])
})

const today = new Date().toISOString().slice(0, 10)
const noticesOf = async (who: Person) =>
  (
    await who.client
      .from('notifications')
      .select('id, type, summary, is_read')
      .not('type', 'in', '(badge_earned,group_invite,pact_accepted,pact_invite)')
      .order('created_at')
  ).data ?? []
const told = async (who: Person) => (await noticesOf(who)).map(({ type, summary }) => summary ?? type)
const read = (who: Person) => who.client.from('notifications').update({ is_read: true }).eq('user_id', who.id)

/** Where one answers a thought of Ann's. */
async function thought() {
  const id = crypto.randomUUID()
  await ann.client.from('thoughts').insert({ id, content: 'Snow' })
  return { thought_id: id }
}

/** Where one answers a post of Ann's, in a community that all of them are in. */
async function post() {
  const [made] = await operate<{ id: string }>(
    `insert into communities (slug, name) values ('snow' || left(md5(random()::text), 8), 'Snow') returning id`,
  )
  const [id, community_id] = [crypto.randomUUID(), made?.id]
  for (const who of [ann, bob, cat, eve]) await who.client.rpc('join_community', { _cid: community_id })
  await ann.client.from('community_posts').insert({ id, community_id, title: 'Snow' })
  return { post_id: id, community_id }
}

test.each([
  ['thought_reactions', 'thought_id'],
  ['entry_reactions', 'entry_id'],
])('of %s somebody reads until the last one was taken back, and of the same again as it was', async (table, key) => {
  const id = crypto.randomUUID()
  await ann.client.from('users').update({ is_private: false }).eq('id', ann.id)
  const made =
    key === 'thought_id'
      ? await ann.client.from('thoughts').insert({ id, content: 'Snow' })
      : await ann.client.from('journal_entries').insert({ id, date: today, content: 'Snow', is_published: true })
  expect(made.error).toBeNull()
  const react = (kind: string) => bob.client.from(table).insert({ [key]: id, kind })
  const takeBack = (kind: string) =>
    bob.client
      .from(table)
      .delete()
      .match({ [key]: id, kind })

  await react('felt')
  await react('thanks')
  const [notice] = await noticesOf(ann)
  const quoted = await ann.client.from('notifications').select('metadata').eq('target_id', id)
  expect(quoted.data).toMatchObject([{ metadata: { preview: 'Snow' } }])
  await read(ann)
  await takeBack('felt')
  expect(await noticesOf(ann)).toEqual([{ ...notice, is_read: true }])
  await takeBack('thanks')
  expect(await noticesOf(ann)).toEqual([])
  await react('felt')
  expect(await noticesOf(ann)).toEqual([{ ...notice, is_read: true }])
  await bob.client.from('blocks').insert({ blocked_id: ann.id })
  expect(await noticesOf(ann)).toEqual([])
  await bob.client.from('blocks').delete().eq('blocked_id', ann.id)

  // One comes while the other goes.
  await whileHeld('select private.take_turns($1, $2)', ['reactions', bob.id], () =>
    Promise.all([takeBack('felt'), react('thanks')]),
  )
  expect(await noticesOf(ann)).toHaveLength(1)
  await ann.client
    .from(key === 'thought_id' ? 'thoughts' : 'journal_entries')
    .delete()
    .eq('id', id)
  expect(await operate('select from notifications where target_id = $1', [id])).toEqual([])
})

test('a notice that stands for several replies goes with the last of them', async () => {
  const place = await thought()
  const reply = async (who: Person, is_anonymous = false) => {
    const id = crypto.randomUUID()
    await who.client.from('thought_comments').insert({ ...place, id, body: 'Yes', is_anonymous })
    return () => who.client.from('thought_comments').update({ deleted_at: new Date().toISOString() }).eq('id', id)
  }
  const [first, second] = [await reply(bob), await reply(cat)]
  // Her own answer is none that she is told of.
  await reply(ann)
  await first()
  expect(await told(ann)).toEqual(['A member replied to your thought.'])
  await second()
  expect(await told(ann)).toEqual([])
})

test.each(['thought', 'community'])(
  'with its writer’s account a reply to a %s goes, and only its own notice',
  async (where) => {
    const isThought = where === 'thought'
    const place = isThought ? await thought() : await post()
    const reply = async (who: Person, is_anonymous = false) => {
      const table = isThought ? 'thought_comments' : 'community_replies'
      expect((await who.client.from(table).insert({ ...place, body: 'Yes', is_anonymous })).error).toBeNull()
    }
    const leave = (who: Person) => operate('delete from auth.users where id = $1', [who.id])
    await reply(bob)
    await reply(cat, true)
    await leave(bob)
    expect(await told(ann)).toEqual([`A member replied to ${isThought ? 'your thought.' : '“Snow”'}`])
    await leave(cat)
    expect(await told(ann)).toEqual([])
    await reply(eve, true)
    expect(await told(ann)).toHaveLength(1)
    await leave(eve)
    expect(await told(ann)).toEqual([])
  },
)

test('of replies in a post everybody reads who can read one, and of the next one whatever became of the last', async () => {
  const place = await post()
  const reply = async (who: Person) => {
    const id = crypto.randomUUID()
    const { error } = await who.client.from('community_replies').insert({ ...place, id, body: 'Yes' })
    expect(error).toBeNull()
    return id
  }
  const answerers = async () => {
    const { data } = await ann.client.from('notifications').select('actor_id').eq('type', 'community_reply')
    return data?.map(({ actor_id }) => Object.entries({ bob, cat, eve }).find(([, { id }]) => id === actor_id)?.[0])
  }
  const down = (id: string, what = 'reply') => operate(`select private.take_down_community_${what}($1, 'Rude')`, [id])
  const back = (id: string, what = 'reply') => operate(`select private.put_back_community_${what}($1)`, [id])

  const rude = await reply(bob)
  await down(rude)
  expect(await answerers()).toEqual([])
  await back(rude)
  expect(await answerers()).toEqual(['bob'])
  await down(rude)
  await reply(cat)
  expect(await answerers()).toEqual(['cat'])
  await ann.client.from('blocks').insert({ blocked_id: cat.id })
  expect(await answerers()).toEqual([])
  // Whoever is leaving at that moment isn't waited for, and who changes their username misses nothing.
  await whileHeld('delete from accounts where id = $1 returning id', [bob.id], () =>
    whileHeld(`update accounts set username = 'ann_' || left(id::text, 8) where id = $1 returning id`, [ann.id], () =>
      reply(eve),
    ),
  )
  expect(await answerers()).toEqual(['eve'])
  // In a post that one can't read any more, nobody's reply is news.
  expect(await told(cat)).toEqual([])
  await ann.client.from('blocks').delete().eq('blocked_id', cat.id)
  expect(await told(cat)).toEqual(['replied to “Snow”'])
  await down(place.post_id, 'post')
  expect(await told(cat)).toEqual([])
  await back(place.post_id, 'post')
  expect(await told(cat)).toEqual(['replied to “Snow”'])
})

test.each([
  ['thought_comment', thought],
  ['community_reply', post],
] as const)(
  'staff take the name from what tells of others, and a %s that stands again is news again',
  async (kind, begin) => {
    const place = await begin()
    const reply = async (who: Person) => {
      const id = crypto.randomUUID()
      const table = kind === 'thought_comment' ? 'thought_comments' : 'community_replies'
      expect((await who.client.from(table).insert({ ...place, id, body: 'Yes' })).error).toBeNull()
      return {
        id,
        takeBack: () => who.client.from(table).update({ deleted_at: new Date().toISOString() }).eq('id', id),
      }
    }
    const answerers = async () => {
      const { data } = await ann.client
        .from('notifications')
        .select('actor_id')
        .in('type', ['post_commented', 'community_reply'])
      return data?.map(({ actor_id }) => actor_id)
    }
    const down = (id: string, why: string | null) => operate(`select private.take_down_${kind}($1, $2)`, [id, why])

    const rude = await reply(bob)
    await down(rude.id, 'Rude')
    const other = await reply(cat)
    expect(await answerers()).toEqual([cat.id])
    await operate(`select private.put_back_${kind}($1)`, [rude.id])
    await other.takeBack()
    expect(await answerers()).toContain(bob.id)
    const last = await reply(eve)
    await down(rude.id, null)
    expect(await answerers()).toEqual([null])
    await ann.client.from('blocks').insert({ blocked_id: eve.id })
    expect((await last.takeBack()).error).toBeNull()
    expect(await answerers()).toEqual([])
  },
)

test('all who follow a post hear of an answer, however the database goes through them', async () => {
  const place = await post()
  const [id, { post_id }] = [crypto.randomUUID(), place]
  for (const who of [cat, eve]) await who.client.from('community_follows').insert({ post_id })
  await bob.client.from('community_replies').insert({ ...place, id, body: 'Yes', is_anonymous: true })
  await operate('delete from notifications where target_id = $1', [post_id])
  // As a larger database may: each member beside each follower.
  await operate(`do $$ begin
    perform set_config('enable_' || way, 'off', true) from unnest('{hashjoin,mergejoin,material,indexscan,bitmapscan}'::text[]) way;
    perform private.tell_of_community_reply(r) from community_replies r where id = '${id}';
  end $$`)
  expect(await operate('select from notifications where target_id = $1', [post_id])).toHaveLength(3)
})

test('an answer is news, whatever becomes of who answered before, of who asked, and whoever lets it through', async () => {
  const place = await post()
  const reply = (who: Person) => who.client.from('community_replies').insert({ ...place, body: 'Yes' })
  await reply(bob)
  await reply(cat)
  await ann.client.from('blocks').insert({ blocked_id: bob.id })
  expect(await told(ann)).toEqual(['A member replied to “Snow”'])
  await operate('delete from auth.users where id = $1', [ann.id])
  expect(await told(bob)).toEqual(['replied to a post that you follow'])

  await read(bob)
  await operate(`insert into community_keywords (community_id, word) values ($1, 'yes')`, [place.community_id])
  await reply(eve)
  expect(await told(bob)).toHaveLength(1)
  await operate(`select private.put_back_community_reply(id::text) from community_replies where author_id = $1`, [
    eve.id,
  ])
  expect(await told(bob)).toHaveLength(2)
})

test('of answers in a community everybody hears who reads the post, and of each once', async () => {
  const place = await post()
  const { post_id, community_id } = place
  const reply = async (who: Person) => {
    const id = crypto.randomUUID()
    expect((await who.client.from('community_replies').insert({ ...place, id, body: 'Yes' })).error).toBeNull()
    return id
  }
  const turn = (table: string, to: string, id: string) => operate(`update ${table} set ${to} where id = $1`, [id])
  await operate(`update community_members set role = 'moderator' where user_id = $1`, [eve.id])
  await cat.client.from('community_follows').insert({ post_id })
  await cat.client.from('blocks').insert({ blocked_id: ann.id })

  // Only who looks after the community reads a post that waits.
  await turn('community_posts', `status = 'held'`, post_id)
  await reply(eve)
  await reply(ann)
  expect([await told(eve), await told(cat)]).toEqual([['replied to “Snow”'], []])
  await turn('community_posts', `status = 'visible'`, post_id)
  await reply(bob)
  const last = await reply(bob)
  expect(await told(cat)).toEqual([])
  await cat.client.from('blocks').delete().eq('blocked_id', ann.id)
  expect(await told(cat)).toEqual(['replied to “Snow”'])

  // Looked at once more by staff, an answer that was read long ago is no news.
  await read(ann)
  const next = await reply(cat)
  await operate('select private.put_back_community_reply($1)', [last])
  await cat.client.from('community_replies').update({ deleted_at: 'now' }).eq('id', next)
  expect((await noticesOf(ann)).map(({ is_read }) => is_read)).toEqual([true])

  await turn('communities', `kind = 'support'`, community_id ?? '')
  expect([await told(eve), await told(cat)]).toEqual([['replied to “Snow”'], []])
})

test('whoever offers to help hears of one post a day that they read', async () => {
  const other = await post()
  const { community_id } = await post()
  const write = (who: Person, title: string) =>
    who.client.from('community_posts').insert({ community_id, title, feeling: 'low' })
  // Of this place they hear everything.
  await eve.client.rpc('update_my_membership', { _cid: other.community_id, _patch: { notify_level: 'all' } })
  await cat.client.from('community_posts').insert({ community_id: other.community_id, title: 'Sun' })
  await operate(`update communities set kind = 'support' where id = $1`, [community_id])
  await eve.client.from('community_prefs').insert({ support_ok: true, age_confirmed_at: 'now' })
  await eve.client.rpc('update_my_membership', { _cid: community_id, _patch: { helper: true } })
  await write(bob, 'Rain')
  await write(cat, 'Wind')
  expect(await told(eve)).toEqual(['posted in Snow: Sun', 'posted in Snow: Rain'])
  await eve.client.from('blocks').insert({ blocked_id: bob.id })
  await write(cat, 'Hail')
  expect(await told(eve)).toEqual(['posted in Snow: Sun', 'posted in Snow: Hail'])
})

test('whoever was told of very much in a place that is closed to them by now still opens their notices', async () => {
  const { post_id, community_id } = await post()
  await operate(
    `insert into notifications (user_id, type, target_type, target_id)
     select $1, 'community_post', 'community_post', $2 from generate_series(1, 20000)`,
    [bob.id, post_id],
  )
  await operate(`update communities set kind = 'support' where id = $1`, [community_id])
  expect(await bob.client.from('notifications').select('id')).toMatchObject({ error: null, data: [] })
})

test('of an answer below a page somebody reads for as long as it shows there', async () => {
  const [id, first] = [crypto.randomUUID(), crypto.randomUUID()]
  await ann.client.from('users').update({ is_private: false }).eq('id', ann.id)
  await ann.client
    .from('journal_entries')
    .insert({ id, date: today, content: 'Snow', is_published: true, comment_mode: 'both' })
  await bob.client.from('entry_comments').insert({ id: first, entry_id: id, body: 'Where?' })
  await cat.client.from('entry_comments').insert({ entry_id: id, parent_id: first, body: 'Here' })
  const heard = async () => [(await told(ann)).length, (await told(bob)).length]
  const open = (is_published: boolean) => ann.client.from('journal_entries').update({ is_published }).eq('id', id)
  expect(await heard()).toEqual([2, 1])
  await open(false)
  expect(await heard()).toEqual([0, 0])
  await open(true)
  expect(await heard()).toEqual([2, 1])
  await cat.client.from('blocks').insert({ blocked_id: bob.id })
  expect(await heard()).toEqual([2, 0])
  await operate('select private.take_down_comment($1, null)', [first])
  expect(await heard()).toEqual([1, 0])
})

test('a request to be pen friends that is sent again comes with its notice, but for a while not after a “not now”', async () => {
  const { data } = await ann.client.from('users').select('username').eq('id', ann.id).single()
  const ask = () => bob.client.rpc('request_friend', { _username: data?.username })
  const words = 'would like to be pen friends.'
  await ask()
  await read(ann)
  await bob.client.from('friendships').delete().eq('requested_by', bob.id)
  expect(await told(ann)).toEqual([])
  await ask()
  expect(await noticesOf(ann)).toMatchObject([{ summary: words, is_read: true }])
  const { data: asked } = await ann.client.from('friendships').select('id').single()
  await ann.client.rpc('respond_friend', { _friendship_id: asked?.id, _accept: false })
  await ask()
  expect(await told(ann)).toEqual([])
  await operate(`update friend_asks set told_at = now() - interval '8 days' where from_id = $1`, [bob.id])
  await bob.client.from('friendships').delete().eq('requested_by', bob.id)
  await ask()
  expect(await told(ann)).toEqual([words])
  // Whoever said yes hears of it when they are asked again.
  const { data: again } = await ann.client.from('friendships').select('id').single()
  await ann.client.rpc('respond_friend', { _friendship_id: again?.id, _accept: true })
  await ann.client.from('friendships').delete().eq('id', again?.id)
  await ask()
  expect(await told(ann)).toEqual([words])
})

test('notices of a task follow its name, whoever has it, and whether it is done', async () => {
  const [goal, task] = [crypto.randomUUID(), crypto.randomUUID()]
  await ann.client.from('team_visions').insert({ id: goal, title: 'Swim' })
  const code = (await ann.client.rpc('new_team_invite_code', { _vision_id: goal })).data
  for (const who of [bob, cat]) await who.client.rpc('join_team_vision_by_code', { _code: code })
  await ann.client.from('team_tasks').insert({ id: task, vision_id: goal, title: 'Bok the pool' })
  const give = (who: Person) => ann.client.from('team_task_assignees').insert({ task_id: task, user_id: who.id })
  const change = (words: object, who = ann) => who.client.from('team_tasks').update(words).eq('id', task)
  await give(bob)
  await give(cat)
  await read(bob)
  await change({ title: 'Book the pool' })
  // What others call it stands in nobody's mouth.
  await change({ title: 'The sack' }, cat)
  expect([await told(bob), await told(cat)]).toEqual([['gave you Book the pool'], ['gave you Book the pool']])
  await change({ title: 'Book the pool' })
  await ann.client.from('team_task_assignees').delete().match({ task_id: task, user_id: cat.id })
  expect(await told(cat)).toEqual([])

  // Who reads their notices at that moment isn't waited for, nor made to wait: a goal of many tasks could never go.
  await whileHeld('update notifications set is_read = true where user_id = $1 returning id', [bob.id], () =>
    ann.client.from('team_task_assignees').delete().match({ task_id: task, user_id: bob.id }),
  )
  expect(await told(bob)).toEqual(['gave you Book the pool'])

  await change({ status: 'done' }, bob)
  expect(await told(ann)).toContain('finished Book the pool')
  await change({ status: 'in_progress' }, bob)
  expect(await told(ann)).not.toContain('finished Book the pool')
  await ann.client.from('team_tasks').delete().eq('id', task)
  expect(await told(bob)).not.toContain('gave you Book the pool')

  await ann.client.from('team_vision_invites').insert({ vision_id: goal, invited_user_id: eve.id })
  await ann.client.from('team_visions').update({ title: 'Swim far' }).eq('id', goal)
  const invited = async () => (await eve.client.from('notifications').select('summary')).data
  expect(await invited()).toEqual([{ summary: 'invited you to Swim far' }])
  await operate('update team_vision_invites set ends_at = now() where vision_id = $1', [goal])
  expect(await invited()).toEqual([])

  const letGo = () => ann.client.rpc('let_go_vision', { _vision_id: goal, _note: null })
  const pickUp = (who: Person) => who.client.rpc('pick_vision_back_up', { _vision_id: goal })
  const unread = async () =>
    (await noticesOf(cat)).filter(({ summary }) => summary?.startsWith('let go')).map(({ is_read }) => !is_read)
  await letGo()
  await read(cat)
  expect(await unread()).toEqual([false])
  await pickUp(ann)
  expect(await unread()).toEqual([])
  await letGo()
  expect(await unread()).toEqual([true])
  await ann.client.rpc('hand_on_vision', { _vision_id: goal, _heir: bob.id })
  await pickUp(bob)
  expect(await unread()).toEqual([])

  // Of a goal that one has left, nothing is there to be read.
  await bob.client.rpc('let_go_vision', { _vision_id: goal, _note: null })
  expect(await unread()).toEqual([true])
  await cat.client.from('team_members').delete().match({ vision_id: goal, user_id: cat.id })
  expect(await told(cat)).toEqual([])
})

test('a circle hears of a challenge, unless it was put away before anybody did something', async () => {
  const { data: made } = await ann.client.rpc('create_circle_v2', { circle_name: 'Crew' }).single<{
    id: string
    join_code: string
  }>()
  await bob.client.rpc('join_circle', { code: made?.join_code })
  const id = crypto.randomUUID()
  const days = { starts_on: today, ends_on: today, target: 1 }
  await ann.client.from('challenges').insert({ id, circle_id: made?.id, title: 'Walks', kind: 'days', ...days })
  const putAway = async (archived_at: string | null) => {
    await ann.client.from('challenges').update({ archived_at }).eq('id', id)
    return told(bob)
  }
  const words = ['started a challenge: Walks']
  expect([await told(bob), await putAway('now'), await putAway(null)]).toEqual([words, [], words])
  await bob.client.from('challenge_members').insert({ challenge_id: id })
  await bob.client.from('challenge_logs').insert({ challenge_id: id, local_date: today })
  expect(await putAway('now')).toEqual(words)
})

test('a partner reads of a day in a pact for as long as it is ticked', async () => {
  const { data: name } = await bob.client.from('users').select('username').eq('id', bob.id).single()
  const asked = await ann.client.rpc('invite_to_pact', {
    _title: 'Walks',
    _action: 'Walk',
    _username: name?.username,
    _conversation_id: null,
    _today: today,
  })
  const { data: invite } = await bob.client.from('mutual_streak_invites').select('id').single()
  await bob.client.rpc('accept_pact_invite', { _invite_id: invite?.id, _today: today })
  const pact = { _streak_id: asked.data, _today: today }
  const log = (_status: string) => ann.client.rpc('log_pact_day', { ...pact, _status, _reason: null })
  const words = 'did their part of Walks'
  const heard = []
  for (const step of [
    () => log('done'),
    () => ann.client.rpc('clear_pact_day', pact),
    () => log('done'),
    () => log('skipped'),
    () => log('done'),
  ]) {
    expect((await step()).error).toBeNull()
    heard.push(await told(bob))
  }
  expect(heard).toEqual([[words], [], [words], [], [words]])
})
