import { randomUUID } from 'node:crypto'
import { newPerson, operate, type Person } from '../testing'
import { appoint, passSecondStep } from './trial/staff'

let ann: Person
let bob: Person
beforeEach(async () => {
  ;[ann, bob] = await Promise.all([newPerson(undefined, 'Ann'), newPerson(undefined, 'Bob')])
  await bob.client.from('users').update({ is_private: false }).eq('id', bob.id)
})

type Item = { type: string; id: string; table: string }
type Row = Record<string, unknown>

const report = async (type: string, id: string, reason = 'child_safety') => {
  const row = { reporter_id: ann.id, target_type: type, target_id: id, reason }
  expect((await ann.client.from('reports').insert(row)).error).toBeNull()
}
const kept = async (id: string) => {
  const [row] = await operate<{ author_id: string | null; said: string | null }>(
    'select author_id, coalesce(words, files[1]) as said from reported_items where target_id = $1',
    [id],
  )
  return row
}

async function add(table: string, row: Row) {
  const names = Object.keys(row)
  const places = names.map((_, at) => `$${at + 1}`)
  await operate(`insert into ${table} (${names}) values (${places})`, Object.values(row))
}

/** One of each thing that can be reported, by Bob and where Ann reads it. */
async function sayEverything(): Promise<Item[]> {
  const items: Item[] = []
  const put = async (table: string, row: Row | ((id: string) => Row), type?: string) => {
    const id = randomUUID()
    await add(table, { id, ...(typeof row === 'function' ? row(id) : row) })
    if (type) items.push({ type, id, table })
    return id
  }
  const [user_id, content, date, duration_ms] = [bob.id, 'Cow', '2026-03-02', 900]
  const thought_id = await put('thoughts', { user_id, content }, 'thought')
  await put('thought_comments', { thought_id, user_id, body: content }, 'thought_comment')
  await put('journal_entries', { user_id, date, content, is_published: true }, 'entry')
  const entry_id = await put('journal_entries', { user_id: ann.id, date })
  await put('entry_comments', { entry_id, author_id: user_id, owner_id: ann.id, body: content }, 'comment')

  const circle_id = await put('circles', (id) => ({ name: 'Crew', join_code: id.slice(0, 8).toUpperCase() }), 'circle')
  await add('circle_members', { circle_id, user_id, role: 'owner' })
  const message_id = await put('circle_messages', { circle_id, user_id, content }, 'circle_message')
  await put('circle_polls', { circle_id, message_id, creator_id: user_id, question: content }, 'poll')
  const note = { sender_id: user_id, duration_ms }
  await put('walkie_notes', (id) => ({ ...note, circle_id, path: `${circle_id}/${user_id}/${id}.m4a` }), 'walkie_note')

  const [first_id, second_id] = [ann.id, user_id].sort()
  const chat = await put('conversations', { first_id, second_id })
  await put('messages', { conversation_id: chat, user_id, content }, 'message')
  const told = { ...note, conversation_id: chat }
  await put('dm_walkie_notes', (id) => ({ ...told, path: `dm/${chat}/${user_id}/${id}.m4a` }), 'dm_walkie_note')

  const vision_id = await put('team_visions', { owner_id: user_id, title: 'Swim' })
  const task_id = await put('team_tasks', { vision_id, title: 'Book' })
  await put('team_task_comments', { vision_id, task_id, user_id, content }, 'team_comment')
  await put('team_check_ins', { vision_id, user_id, content, week_of: date }, 'team_note')

  const community_id = await put('communities', (id) => ({ slug: `r_${id.slice(0, 8)}`, name: content }), 'community')
  await add('community_members', { community_id, user_id, role: 'owner' })
  const post_id = await put('community_posts', { community_id, author_id: user_id, title: content }, 'community_post')
  // Asks who is writing.
  const reply = { id: randomUUID(), community_id, post_id, body: content }
  expect((await bob.client.from('community_replies').insert(reply)).error).toBeNull()
  return [...items, { type: 'community_reply', id: reply.id, table: 'community_replies' }]
}

test('whoever was insulted and then blocked lays the words before staff, wherever they were said', async () => {
  const items = await sayEverything()
  await bob.client.from('blocks').insert({ blocked_id: ann.id })
  for (const { type, id } of items) {
    await report(type, id)
    expect([type, await kept(id)]).toEqual([type, { author_id: bob.id, said: expect.any(String) }])
  }
})

test('of a diary, staff read after a block what its reporter would read without it, and no private page', async () => {
  const page = async (date: string, is_private: boolean, is_published: boolean) => {
    await bob.client.from('users').update({ is_private }).eq('id', bob.id)
    const row = { user_id: bob.id, date, content: 'Cow', is_published }
    const { data } = await bob.client.from('journal_entries').insert(row).select('id').single()
    await report('entry', data?.id)
    return (await kept(data?.id))?.said
  }
  await bob.client.from('blocks').insert({ blocked_id: ann.id })
  expect(await page('2026-03-02', false, true)).toBe('Cow')
  expect([await page('2026-03-03', false, false), await page('2026-03-04', true, true)]).toEqual([null, null])
  const [user_a, user_b] = [ann.id, bob.id].sort()
  await add('friendships', { user_a, user_b, requested_by: ann.id, status: 'accepted' })
  expect([await page('2026-03-05', true, true), await page('2026-03-06', true, false)]).toEqual(['Cow', null])
  const { data: circle } = await bob.client.rpc('create_circle_v2', { circle_name: 'Crew' }).single<{ id: string }>()
  await add('circle_members', { circle_id: circle?.id, user_id: ann.id })
  await bob.client.from('circle_diary_shares').insert({ circle_id: circle?.id })
  expect(await page('2026-03-07', true, false)).toBe('Cow')
})

test('no admin reads a report about what they have deleted, or what they own or owned with others', async () => {
  const cat = await newPerson(undefined, 'Cat')
  for (const who of [bob, cat]) {
    await appoint(who, 'admin')
    await passSecondStep(who)
  }
  const items = await sayEverything()
  const inLane = async ({ client }: Person) => {
    const { data } = await client.rpc('admin_child_safety_items')
    const there = (data as { target_id: string }[]).map(({ target_id }) => target_id)
    return items.filter(({ id }) => there.includes(id)).map(({ type }) => type)
  }
  const community = `${items.find(({ type }) => type === 'community')?.id}`
  // Those whose place goes with them last, and what else hides a thing from its readers.
  for (const { type, id, table } of [...items].reverse())
    if (type === 'team_note') await operate('update team_check_ins set only_me = true where id = $1', [id])
    else if (type !== 'community') await operate(`delete from ${table} where id = $1`, [id])
  await operate("update community_members set role = 'member' where user_id = $1", [bob.id])
  for (const { type, id } of items) {
    await report(type, id)
    if (type !== 'community') expect([type, (await kept(id))?.author_id]).toEqual([type, bob.id])
  }
  expect([await inLane(bob), await inLane(cat)]).toEqual([[], items.map(({ type }) => type)])

  for (const user_id of [ann.id, cat.id])
    await add('community_members', { community_id: community, user_id, role: 'owner' })
  expect(await inLane(cat)).not.toContain('community')
  const hidden = await cat.client.rpc('admin_child_safety_hide', { _type: 'community', _id: community })
  expect(hidden.error?.message).toBe('child_safety:not_reported')
  await report('community', community, 'spam')
  const queue = (await cat.client.rpc('admin_queue')).data as { target_id: string; left_to: string | null }[]
  expect(queue.find(({ target_id }) => target_id === community)?.left_to).not.toBeNull()
})
