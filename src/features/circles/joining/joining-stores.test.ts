import { backend } from '@/core/data/backend'
import { uuidv4 } from '@/core/ids'
import { newPerson, operate, type Person } from '../../../../backend/testing'
import { createCircleInOne } from '../create-circle'
import { removeMember } from '../members/members-store'
import { FROM_LINK, joinByCode, letBackIn, loadRemoved, rotateCode, TYPED } from './codes-store'
import { cleanCode, inviteMessage, inviterName, typedCode } from './invites'
import { findPublicCircles, joinPublicCircle } from './public-circles'
import { loadCircleVisibility, loadHistoryFrom, SUPPORT_STAYS_PRIVATE, saveCircleVisibility } from './visibility-store'

let me: Person
beforeEach(async () => {
  me = await newPerson(undefined, 'Zoe')
  await backend.auth.signInWithPassword(me)
})

async function newCircle(kind: 'general' | 'support' = 'general') {
  const request = { name: 'Crew', kind, habit: null, source: null, visibility: 'private', size: 'close' } as const
  const made = await createCircleInOne({ id: uuidv4(), ...request })
  if (!made.ok) throw new Error(made.message)
  return made
}

test('of a whole invitation the field keeps the code', () => {
  expect(typedCode(inviteMessage('Zoe', 'Readers: join/us', 'K7M2P9QX'))).toBe('K7M2P9QX')
  expect([' k7m2 p9qx', 'k7 m2 - p9 qx', 'k7m2p9qxabcd', 'k٧m٢p٩qx', 'ｋ７ｍ２ｐ９ｑｘ'].map(typedCode)).toEqual([
    'K7M2 P9QX',
    'K7 M2 - P9 QX',
    'K7M2P9QXAB',
    'K7M2P9QX',
    'K7M2P9QX',
  ])
  expect(inviteMessage('  ', 'Crew', 'ABCDEF')).toBe("You're invited to Crew on Wendlow: wendlownative://join/ABCDEF")
})

test('a link holds a code of 6 to 10 letters and digits', () => {
  const values = ['a-b-c-1-2-3', 'ABCDE', 'ABCDEFGHIJK', 'abcdef', undefined]
  expect(values.map(cleanCode)).toEqual(['ABC123', null, null, 'ABCDEF', null])
})

test('a code lets people in until there is a new one, and whom the owner removed not at all', async () => {
  const { id, code } = await newCircle()
  const bob = await newPerson(undefined, 'Bob')
  await backend.auth.signInWithPassword(bob)
  expect(await joinByCode(` ${code.toLowerCase()} `, TYPED)).toEqual({ ok: true, id })
  expect(await joinByCode(code, TYPED)).toEqual({ ok: true, id })
  expect(await rotateCode(id)).toEqual({ ok: false, message: 'Only the owner or an admin can change the code.' })
  expect(await loadRemoved(id)).toMatchObject({ state: 'failed' })

  await backend.auth.signInWithPassword(me)
  await backend.from('circle_members').delete().match({ circle_id: id, user_id: bob.id })
  expect(await loadRemoved(id)).toMatchObject({ value: [{ userId: bob.id, name: 'Bob' }] })
  await backend.auth.signInWithPassword(bob)
  expect(await joinByCode(code, FROM_LINK)).toEqual({ ok: false, message: FROM_LINK.wrong })

  await backend.auth.signInWithPassword(me)
  expect(await letBackIn(id, bob.id)).toBe(true)
  expect(await loadRemoved(id)).toEqual({ state: 'ready', value: [] })
  const renewed = await rotateCode(id)
  await backend.auth.signInWithPassword(bob)
  expect(await joinByCode(code, TYPED)).toEqual({ ok: false, message: TYPED.wrong })
  expect(await joinByCode(renewed.ok ? renewed.code : '', TYPED)).toEqual({ ok: true, id })
})

test('wrong codes come to an end, and a pause says so', async () => {
  for (let n = 0; n < 10; n++) expect(await joinByCode('NOSUCH', TYPED)).toMatchObject({ message: TYPED.wrong })
  expect(await joinByCode('NOSUCH', TYPED)).toMatchObject({ message: /^Too many tries/ })
  await operate(`insert into user_restrictions (user_id, kind) values ($1, 'timeout')`, [me.id])
  expect(await joinByCode('NOSUCH', TYPED)).toMatchObject({ message: /^Posting to others is paused/ })
})

test('an invitation bears the name that others know', async () => {
  expect(await inviterName(me.id)).toBe('Zoe')
  await backend.from('users').update({ display_name: '' }).eq('id', me.id)
  const { data } = await backend.from('users').select('username').eq('id', me.id).single()
  expect(await inviterName(me.id)).toBe(data?.username)
})

test('a circle goes public and back, but not one for support', async () => {
  const { id, code } = await newCircle()
  expect(await saveCircleVisibility(id, 'public')).toEqual({ ok: true, visibility: 'public' })
  const bob = await newPerson()
  await backend.auth.signInWithPassword(bob)
  await joinByCode(code, TYPED)
  expect(Date.parse((await loadHistoryFrom(id, bob.id)) ?? '')).toBeGreaterThan(Date.now() - 60_000)
  expect(await saveCircleVisibility(id, 'private')).toEqual({
    ok: false,
    message: "Only the circle's owner can change who can join.",
    actual: 'public',
  })

  await backend.auth.signInWithPassword(me)
  expect(await loadHistoryFrom(id, me.id)).toBeNull()
  const support = await newCircle('support')
  expect(await saveCircleVisibility(support.id, 'public')).toEqual({
    ok: false,
    message: SUPPORT_STAYS_PRIVATE,
    actual: 'private',
  })
  // A circle that one isn't in has none to tell.
  await backend.auth.signInWithPassword(bob)
  expect(await loadCircleVisibility(support.id)).toMatchObject({ state: 'failed' })
})

test('public circles are found by name and joined once', async () => {
  const name = `Dawn swimmers ${uuidv4().slice(0, 8)}`
  const request = { name, kind: 'fitness', habit: null, source: null, visibility: 'public', size: 'close' } as const
  const made = await createCircleInOne({ id: uuidv4(), ...request })
  const bob = await newPerson()
  await backend.auth.signInWithPassword(bob)
  const find = async () => {
    const found = await findPublicCircles(` ${name.toUpperCase()} `)
    return found.state === 'ready' ? found.value : found
  }
  const id = made.ok ? made.id : ''
  const circle = { id, name, kind: 'fitness', purpose: null, size: 'close', hasRoom: true, joined: false }
  expect(await find()).toEqual([circle])
  for (let n = 0; n < 2; n++) expect(await joinPublicCircle(id, bob.id)).toEqual({ ok: true })
  expect(await find()).toEqual([{ ...circle, joined: true }])

  const ann = await newPerson()
  await backend.auth.signInWithPassword(ann)
  await operate('update circles set max_members = 2 where id = $1', [id])
  expect(await find()).toMatchObject([{ hasRoom: false }])
  expect(await joinPublicCircle(id, ann.id)).toEqual({ ok: false, message: 'That circle is full.' })
  await operate(`update circles set visibility = 'private' where id = $1`, [id])
  expect(await joinPublicCircle(id, ann.id)).toEqual({ ok: false, message: "That circle isn't open to join." })
})

test('whoever leaves a circle while the lost answer to their joining is asked for again stays out', async () => {
  const friend = await newPerson()
  const { data: circle } = await friend.client
    .rpc('create_circle_v2', { circle_name: 'Crew' })
    .single<{ id: string; join_code: string }>()
  const send = globalThis.fetch
  let left: ReturnType<typeof removeMember> | undefined
  const cut = jest.spyOn(globalThis, 'fetch').mockImplementation(async (input, init) => {
    const answer = await send(input, init)
    if (left || !/join_circle/.test(String(input))) return answer
    left = removeMember(circle?.id ?? '', me.id, 'Could not leave')
    throw new TypeError('Failed to fetch')
  })
  await joinByCode(circle?.join_code ?? '', TYPED)
  expect(await left).toEqual({ ok: true })
  cut.mockRestore()
  const members = await friend.client.from('circle_members').select('user_id')
  expect(members.data).toEqual([{ user_id: friend.id }])
})
