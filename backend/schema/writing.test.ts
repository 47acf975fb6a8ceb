import { newPerson, operate, type Person, runDue } from '../testing'

let ann: Person
let bob: Person
let eve: Person
beforeEach(async () => {
  ;[ann, bob, eve] = await Promise.all([newPerson(undefined, 'Ann'), newPerson(undefined, 'Bob'), newPerson()])
})

const circleWith = async (other: Person) => {
  const { data } = await ann.client.rpc('create_circle_v2', { circle_name: 'Readers' })
  const id = data.id ?? data[0].id
  await operate('insert into circle_members (circle_id, user_id) values ($1, $2)', [id, other.id])
  return id as string
}
// Not all columns: nobody reads where a piece was written.
const BACK = 'id, visibility'
const write = async (more: Record<string, unknown> = {}) => {
  const row = { kind: 'poem', body: 'Snow on the sill.', local_date: '2026-12-24', ...more }
  const { data, error } = await ann.client.from('writing_pieces').insert(row).select(BACK).single()
  if (error) throw new Error(error.code)
  return data
}
const change = (id: string, to: Record<string, unknown>) =>
  ann.client.from('writing_pieces').update(to).eq('id', id).select(BACK).single()
/** How many of Ann's: others may have published theirs. */
const reads = async (who: Person) =>
  (await who.client.from('writing_pieces').select('id').eq('user_id', ann.id)).data?.length
const share = async (_piece: string, _circles: string[]) => {
  const { data, error } = await ann.client.rpc('share_writing_to_circles', { _piece, _circles })
  return error?.message ?? data
}

test('a piece is read by just the circles it is shared with, and by nobody after the last of them', async () => {
  const [withBob, withEve] = [await circleWith(bob), await circleWith(eve)]
  const { id } = await write({ visibility: 'circles' })
  expect([await reads(bob), await reads(eve)]).toEqual([0, 0])
  await share(id, [withBob])
  expect([await reads(bob), await reads(eve)]).toEqual([1, 0])
  expect(await share(id, [])).toContain('choose at least one')
  await operate('delete from circle_members where (circle_id, user_id) = ($1, $2)', [withBob, ann.id])
  expect([await reads(bob), await reads(eve)]).toEqual([0, 0])
  const own = ann.client.from('writing_pieces').select('visibility, published_at').eq('user_id', ann.id)
  expect((await own.single()).data).toEqual({
    visibility: 'private',
    published_at: null,
  })
  await share(id, [withEve])
  await change(id, { visibility: 'private' })
  expect((await ann.client.from('writing_piece_circles').select()).data).toEqual([])
})

test('a circle that its owner opens reads no pieces that others had shared there with friends', async () => {
  const [open, other] = [await circleWith(bob), await circleWith(bob)]
  const { id } = await write()
  expect([await share(id, [open]), await share(id, [other]), await share(id, [open])]).toEqual([1, 1, 1])
  await write({ visibility: 'circles', published_at: new Date().toISOString() })
  const become = (who: Person, role: string) =>
    operate('update circle_members set role = $3 where (circle_id, user_id) = ($1, $2)', [open, who.id, role])
  await become(ann, 'member')
  await become(bob, 'owner')
  expect((await bob.client.rpc('set_circle_visibility', { _circle: open, _visibility: 'public' })).error).toBeNull()
  await eve.client.rpc('join_public_circle', { _circle: open })
  expect([await reads(eve), await reads(bob)]).toEqual([0, 1])
  // What is published from now on is meant for them, too. Where its author lives isn't.
  await write({ visibility: 'circles', published_at: new Date().toISOString(), timezone: 'Europe/London' })
  expect(await reads(eve)).toBe(1)
  expect((await eve.client.from('writing_pieces').select('timezone')).error?.code).toBe('42501')
})

test('a piece that was closed since it was shown is not opened again', async () => {
  const [withBob, withEve] = [await circleWith(bob), await circleWith(eve)]
  const { id } = await write()
  const over = async (_shown: string, ...circles: string[]) => {
    const { error } = await ann.client.rpc('share_writing_to_circles', { _piece: id, _circles: circles, _shown })
    return error?.message ?? 'shared'
  }
  expect(await over('nobody', withBob, withEve)).toBe('shared')
  expect(await over('nobody', withBob)).toBe('other readers by now')
  expect(await over([withBob, withEve].sort().join(), withBob)).toBe('shared')
  await change(id, { visibility: 'private' })
  expect([await over(withBob, withBob), await reads(bob)]).toEqual(['other readers by now', 0])
})

test('a circle’s chat tells of a piece for as long as the circle may read it', async () => {
  const [first, second] = [await circleWith(bob), await circleWith(bob)]
  const { id } = await write()
  const told = async () => {
    const { data } = await bob.client.from('circle_messages').select('circle_id').like('content', '%shared something%')
    return [first, second].map((circle) => data?.filter(({ circle_id }) => circle_id === circle).length)
  }
  expect([await share(id, [first, second]), await told()]).toEqual([2, [1, 1]])
  await share(id, [second])
  expect(await told()).toEqual([0, 1])
  await change(id, { visibility: 'private' })
  expect(await told()).toEqual([0, 0])
  expect([await share(id, [first]), await told()]).toEqual([1, [1, 0]])
  await ann.client.from('writing_pieces').delete().eq('id', id)
  expect(await told()).toEqual([0, 0])
})

test('a choice is not yet publishing, and what was written on a hard day stays closed', async () => {
  const { id } = await write({ visibility: 'public' })
  expect(await reads(eve)).toBe(0)
  await change(id, { published_at: new Date().toISOString() })
  expect(await reads(eve)).toBe(1)
  await change(id, { visibility: 'private' })
  expect(await reads(eve)).toBe(0)
  await expect(write({ hard_day: true, visibility: 'public' })).rejects.toThrow('23514')
})

test('whoever is paused keeps writing, for themselves', async () => {
  const old = await write({ visibility: 'public', published_at: new Date().toISOString() })
  await operate("insert into user_restrictions (user_id, kind, reason) values ($1, 'ban', 'Spam')", [ann.id])
  expect((await write({ visibility: 'public', published_at: new Date().toISOString() })).visibility).toBe('private')
  expect((await change(old.id, { mood: 'Calm' })).data?.visibility).toBe('public')
  expect((await change(old.id, { body: 'New words for everybody' })).data?.visibility).toBe('private')
})

test("a day's words are what a piece grew by", async () => {
  const { id } = await write({ body: 'One two three.', local_date: new Date().toISOString().slice(0, 10) })
  await change(id, { body: 'One two three four five.' })
  await change(id, { body: 'One two four five.' })
  await runDue()
  expect((await ann.client.from('writing_piece_days').select('words_added')).data).toEqual([{ words_added: 4 }])
})
