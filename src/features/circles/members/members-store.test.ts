import { backend } from '@/core/data/backend'
import { newPerson, type Person } from '../../../../backend/testing'
import { saveCircleKind } from '../page/kind-store'
import { removeMember } from './members-store'

let zoe: Person
let ann: Person
let circle: string
beforeEach(async () => {
  ;[zoe, ann] = await Promise.all([newPerson(undefined, 'Zoe'), newPerson(undefined, 'Ann')])
  const asked = { circle_name: 'Crew', _visibility: 'public' }
  const { data } = await zoe.client.rpc('create_circle_v2', asked).single<{ id: string; join_code: string }>()
  circle = data?.id ?? ''
  await ann.client.rpc('join_circle', { code: data?.join_code })
})

test('only the owner takes out others, and each member leaves by themselves, once or twice', async () => {
  const refused = { ok: false, message: 'No' }
  await backend.auth.signInWithPassword(ann)
  expect(await removeMember(circle, zoe.id, 'No')).toEqual(refused)
  await backend.auth.signInWithPassword(zoe)
  expect(await removeMember(circle, ann.id, 'No')).toEqual({ ok: true })
  // The answer to the first press got lost.
  expect(await removeMember(circle, ann.id, 'No')).toEqual({ ok: true })
  expect((await backend.from('circle_members').select('user_id')).data).toEqual([{ user_id: zoe.id }])
  expect(await removeMember(circle, zoe.id, 'No')).toEqual({ ok: true })
  expect(await removeMember(circle, zoe.id, 'No')).toEqual({ ok: true })
})

test('what a circle is for is its owner’s to say, and a public one gives no support', async () => {
  await backend.auth.signInWithPassword(zoe)
  expect(await saveCircleKind(circle, 'poetry')).toEqual({ ok: true })
  expect(await saveCircleKind(circle, 'support')).toMatchObject({
    message: "A public circle can't be a support circle. Make it private first.",
  })
  await backend.auth.signInWithPassword(ann)
  expect(await saveCircleKind(circle, 'study')).toMatchObject({
    message: 'Only the circle owner can change what it is for.',
  })
})
