import { randomUUID } from 'node:crypto'
import { newPerson, operate, type Person, runDue, writeLately } from '../testing'

let ann: Person
let bob: Person
let eve: Person
let circle: string
let chat: string
beforeEach(async () => {
  ;[ann, bob, eve] = await Promise.all([newPerson(), newPerson(), newPerson()])
  const made = await ann.client
    .rpc('create_circle_v2', { circle_name: 'Crew' })
    .single<{ id: string; join_code: string }>()
  circle = made.data?.id ?? ''
  await bob.client.rpc('join_circle', { code: made.data?.join_code ?? '' })
  await writeLately(ann, bob)
  chat = (await ann.client.rpc('start_dm', { _peer: bob.id })).data
})

const bucket = (who: Person) => who.client.storage.from('walkie-notes')
const lay = async (who: Person, path: string) => {
  const { error } = await bucket(who).upload(path, new Blob(['voice'], { type: 'audio/mp4' }))
  return (error as { statusCode?: string } | null)?.statusCode ?? 'laid'
}
const noteOf = (who: Person, kind: 'circle' | 'dm' = 'circle') => {
  const id = randomUUID()
  const place: Record<string, string> = kind === 'circle' ? { circle_id: circle } : { conversation_id: chat }
  const folder = kind === 'circle' ? circle : `dm/${chat}`
  return { id, ...place, sender_id: who.id, duration_ms: 2000, path: `${folder}/${who.id}/${id}.m4a` }
}
const tableOf = (note: object) => ('circle_id' in note ? 'walkie_notes' : 'dm_walkie_notes')
const add = async (who: Person, note: ReturnType<typeof noteOf>) => {
  const { error } = await who.client.from(tableOf(note)).insert(note)
  return /^\w+:.*/.exec(error?.message ?? '')?.[0] ?? error?.code ?? 'said'
}
const say = async (who: Person, kind?: 'circle' | 'dm') => {
  const note = noteOf(who, kind)
  expect([await lay(who, note.path), await add(who, note)]).toEqual(['laid', 'said'])
  return note
}
const hears = async (who: Person, { id, path, ...note }: ReturnType<typeof noteOf>) => [
  (await who.client.from(tableOf(note)).select('id').eq('id', id)).data?.length,
  (await bucket(who).download(path)).error === null,
]

test.each(['circle', 'dm'] as const)('a note of a %s is heard by those in it, and stays what it was', async (kind) => {
  const note = await say(ann, kind)
  expect([await hears(ann, note), await hears(bob, note), await hears(eve, note)]).toEqual([
    [1, true],
    [1, true],
    [0, false],
  ])
  // Neither its sender nor others put another voice in its place.
  const replaced = await bucket(ann).upload(note.path, new Blob(['other'], { type: 'audio/mp4' }), { upsert: true })
  expect(replaced.error).not.toBeNull()
  await Promise.all([ann, bob].map((who) => bucket(who).remove([note.path])))
  expect(await hears(bob, note)).toEqual([1, true])

  await bob.client.from(tableOf(note)).delete().eq('id', note.id)
  expect(await hears(bob, note)).toEqual([1, true])
  await ann.client.from(tableOf(note)).delete().eq('id', note.id)
  expect(await hears(bob, note)).toEqual([0, false])
  const listed = async (who: Person) => (await who.client.from('walkie_purge').select('path, sender_id')).data
  expect([await listed(ann), await listed(bob)]).toEqual([[{ path: note.path, sender_id: ann.id }], []])
  expect((await bucket(ann).remove([note.path])).data).toMatchObject([{ name: note.path }])
})

test('a voice brings back a chat that was deleted, and none that went with it', async () => {
  const sees = async () => (await bob.client.from('conversations').select('id')).data?.length
  expect(await sees()).toBe(0)
  await ann.client.from('messages').insert({ conversation_id: chat, user_id: ann.id, content: 'Hi' })
  const first = await say(ann, 'dm')
  await bob.client.from('conversation_members').delete().match({ conversation_id: chat, user_id: bob.id })
  expect(await sees()).toBe(0)
  const next = await say(ann, 'dm')
  expect(await sees()).toBe(1)
  expect([await hears(bob, first), await hears(bob, next)]).toEqual([
    [0, false],
    [1, true],
  ])
})

test('nobody speaks where they are not, for somebody else or with their file', async () => {
  const mine = noteOf(eve)
  expect([await lay(eve, mine.path), await add(eve, mine)]).toEqual(['403', '42501'])
  const direct = noteOf(eve, 'dm')
  expect([await lay(eve, direct.path), await add(eve, direct)]).toEqual(['403', '42501'])
  const asAnn = noteOf(ann)
  expect([await lay(bob, asAnn.path), await add(bob, asAnn)]).toEqual(['403', '42501'])
  expect([await lay(bob, `${circle}/${bob.id}/x/${randomUUID()}.m4a`), await lay(bob, `${bob.id}/a.m4a`)]).toEqual([
    '403',
    '403',
  ])
  const { path } = await say(ann)
  expect(await add(bob, { ...noteOf(bob), path })).toBe('23514')
})

test('whoever found a public circle today hears what is said from then on', async () => {
  const early = await say(ann)
  await ann.client.rpc('set_circle_visibility', { _circle: circle, _visibility: 'public' })
  await eve.client.rpc('join_public_circle', { _circle: circle })
  const late = await say(bob)
  expect([await hears(eve, early), await hears(eve, late)]).toEqual([
    [0, false],
    [1, true],
  ])
})

test('a pause, the guidelines and a block stop a note, and nobody is kept from taking one back', async () => {
  const [said, direct] = [await say(bob), await say(bob, 'dm')]
  await ann.client.from('blocks').insert({ blocked_id: bob.id })
  expect(await add(bob, noteOf(bob, 'dm'))).toBe('dm:blocked')
  await operate('update accounts set terms_accepted_at = null where id = $1', [bob.id])
  expect(await add(bob, noteOf(bob))).toBe('community:terms')
  await operate(`insert into user_restrictions (user_id, kind) values ($1, 'timeout')`, [bob.id])
  expect(await add(bob, noteOf(bob))).toBe('restricted:timeout:forever')
  for (const note of [said, direct]) {
    await operate(`select private.take_down_${tableOf(note).slice(0, -1)}($1, null)`, [note.id])
    expect([await hears(ann, note), await hears(bob, note)]).toEqual([
      [0, false],
      [1, true],
    ])
    await operate(`select private.put_back_${tableOf(note).slice(0, -1)}($1)`, [note.id])
    expect(await hears(ann, note)).toEqual([1, true])
    expect((await bob.client.from(tableOf(note)).delete().eq('id', note.id).select('id')).data).toHaveLength(1)
  }
})

test('notes go after the days that their circle keeps them, and their files a week later at the latest', async () => {
  const [old, kept, direct] = [await say(ann), await say(ann), await say(ann, 'dm')]
  const keep = async (who: Person, _days: number) =>
    (await who.client.rpc('set_walkie_keep', { _circle: circle, _days })).error?.code
  expect([await keep(bob, 7), await keep(eve, 7), await keep(ann, 8), await keep(ann, 7)]).toEqual([
    '42501',
    '42501',
    '23514',
    undefined,
  ])
  const age = (note: ReturnType<typeof noteOf>, days: number) =>
    operate(`update ${tableOf(note)} set created_at = now() - make_interval(days => $2) where id = $1`, [note.id, days])
  const due = async () => {
    await operate(`delete from private.last_done where work = 'old walkie notes'`)
    await runDue()
  }
  await Promise.all([age(old, 8), age(kept, 6), age(direct, 29)])
  await due()
  // Chosen by a slip of the finger, it is taken back in time.
  expect(await hears(bob, old)).toEqual([1, true])
  await operate(`update circles set walkie_keep_since = now() - interval '2 days' where id = $1`, [circle])
  await due()
  expect([await hears(bob, old), await hears(bob, kept), await hears(bob, direct)]).toEqual([
    [0, false],
    [1, true],
    [1, true],
  ])
  expect((await ann.client.from('walkie_purge').select('path')).data).toEqual([{ path: old.path }])
  await operate(`update walkie_purge set created_at = now() - interval '8 days' where path = $1`, [old.path])
  await due()
  expect((await ann.client.from('walkie_purge').select('path')).data).toEqual([])
  expect((await bucket(ann).download(old.path)).error).not.toBeNull()
})

test('a file whose note never comes is gone after a month', async () => {
  const [said, unsaid] = [await say(ann), noteOf(ann)]
  await lay(ann, unsaid.path)
  const left = async (days: number) => {
    await operate('update storage.objects set created_at = now() - make_interval(days => $2) where name = any ($1)', [
      [said.path, unsaid.path],
      days,
    ])
    await operate(`delete from private.last_done where work = 'unsaid walkie files'`)
    await runDue()
    return Promise.all([said, unsaid].map(async ({ path }) => (await bucket(ann).download(path)).error === null))
  }
  expect([await left(29), await left(31)]).toEqual([
    [true, true],
    [true, false],
  ])
})

test('whoever deletes their account takes their notes along, and what was reported is there for staff', async () => {
  const [said, reported] = [await say(ann), await say(ann)]
  await bob.client.from('reports').insert({ target_type: 'walkie_note', target_id: reported.id, reason: 'harassment' })
  await operate('delete from auth.users where id = $1', [ann.id])
  expect([await hears(bob, said), await hears(bob, reported)]).toEqual([
    [0, false],
    [0, false],
  ])
  const left = await operate<{ name: string }>(
    `select name from storage.objects where bucket_id = 'walkie-notes' and name like $1`,
    [`${circle}/%`],
  )
  expect(left).toEqual([{ name: reported.path }])
})
