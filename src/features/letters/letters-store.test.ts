import { backend } from '@/core/data/backend'
import { store } from '@/platform/store'
import { newPerson, type Person } from '../../../backend/testing'
import { deleteDraft, keepDraft, type LetterDraft, listDrafts } from './letter-drafts'
import { answerFriend, askFriend, loadAddressBook, loadFriendship } from './pen-friends/address-book'

const draft = (id: string, body = 'Dear Ann'): LetterDraft => ({
  id,
  toId: null,
  toName: null,
  viaLink: false,
  subject: '',
  body,
  stationery: 'cream',
  stamp: 'lamp',
  inReplyTo: null,
  updatedAt: 0,
})

test('drafts kept at once all stand, and only a new one finds the list full', async () => {
  const many = Array.from({ length: 40 }, (_, at) => `d${at}`)
  await Promise.all(many.map((id) => keepDraft('u1', draft(id))))
  expect(await keepDraft('u1', draft('new'))).toBe('full')
  expect(await keepDraft('u1', draft('d0', 'More'))).toBe('saved')
  expect((await listDrafts('u1'))?.[0]).toMatchObject({ id: 'd0', body: 'More' })
  expect(await deleteDraft('u1', 'd1')).toBe(true)
  expect(await listDrafts('u1')).toHaveLength(39)
})

test('a store that cannot be read is never written over', async () => {
  await keepDraft('u2', draft('a'))
  const get = store.get
  store.get = () => Promise.reject(new Error('locked'))
  expect([await keepDraft('u2', draft('b')), await listDrafts('u2')]).toEqual(['failed', null])
  store.get = get
  expect((await listDrafts('u2'))?.map(({ id }) => id)).toEqual(['a'])
})

test('asking makes pen friends once the other says yes', async () => {
  const other = await newPerson(undefined, 'Ann')
  const me: Person = await newPerson()
  await backend.auth.signInWithPassword(me)
  const { data } = await other.client.from('users').select('username').eq('id', other.id).single()
  expect(await askFriend(data?.username)).toEqual({ state: 'ready', value: 'requested' })
  expect(await loadAddressBook(me.id)).toMatchObject({
    value: { outgoing: [{ person: { id: other.id } }], friends: [] },
  })
  const asked = await loadFriendship(me.id, other.id)
  const id = asked.state === 'ready' && asked.value ? asked.value.id : ''
  await other.client.rpc('respond_friend', { _friendship_id: id, _accept: true })
  expect(await loadAddressBook(me.id)).toMatchObject({ value: { outgoing: [], friends: [{ id: other.id }] } })
  expect(await answerFriend(id, true)).toMatchObject({ why: 'gone' })
})
