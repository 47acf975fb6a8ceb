import { backend } from '@/core/data/backend'
import { isoDay } from '@/core/days'
import { uuidv4 } from '@/core/ids'
import { laidNotices } from '@/platform/notifications'
import { store } from '@/platform/store'
import { newPerson, type Person } from '../../../backend/testing'
import { syncBirthdayReminders } from './birthday-reminders'
import { EMPTY_INPUT, toInput } from './friend-rules'
import {
  ALREADY_LINKED,
  addFriend,
  addMention,
  addNote,
  changeFriend,
  deleteFriend,
  deleteNote,
  getFriend,
  linkFriend,
  listFriends,
  listMentions,
  listNotes,
  NOT_LINKABLE,
  removeMention,
  setBirthdayRemind,
  setInMemory,
  setPutAway,
  unlinkFriend,
} from './friends-store'

const today = isoDay(new Date())
let me: Person

async function signIn() {
  const person = await newPerson()
  await backend.auth.signInWithPassword(person)
  return person
}

beforeEach(async () => {
  me = await signIn()
})

async function newPage(name = 'Sara', more = {}) {
  const saved = await addFriend(me.id, { ...EMPTY_INPUT, name, ...more }, uuidv4())
  if (saved.state !== 'ready') throw new Error('Not saved')
  return saved.value
}

test('a page sent twice is one page, and a change keeps it', async () => {
  const clientId = uuidv4()
  const first = await addFriend(me.id, { ...EMPTY_INPUT, name: 'Sara' }, clientId)
  expect(await addFriend(me.id, { ...EMPTY_INPUT, name: 'Sara' }, clientId)).toEqual(first)
  const id = first.state === 'ready' ? first.value : ''
  await me.client.from('friend_pages').update({ nickname: 'Saru' }).eq('id', id)
  // A phone that began before that nickname changes other fields.
  await changeFriend(id, { met_year: '2016', birthday_day: '3', birthday_month: '4' }, [EMPTY_INPUT])
  for (const done of [await setPutAway(id, true), await setPutAway(id, false), await setInMemory(id, true)]) {
    expect(done.state).toBe('ready')
  }
  await newPage('Adam')
  const book = await listFriends(me.id)
  expect(book).toMatchObject({
    state: 'ready',
    value: [
      { name: 'Adam', in_memory: false },
      { id, put_away_at: null, in_memory: true },
    ],
  })
  expect(book.state === 'ready' && book.value[1] && toInput(book.value[1])).toMatchObject({
    nickname: 'Saru',
    met_year: '2016',
    birthday_day: '3',
    phone: '',
  })
  expect([await deleteFriend(id), await deleteFriend(id)]).toMatchObject([{ value: true }, { value: false }])
  expect(await getFriend(id)).toEqual({ state: 'ready', value: null })
})

test('notes and days stand with the page and go with it', async () => {
  const [page, clientId] = [await newPage(), uuidv4()]
  const first = await addNote(me.id, page, 'note', ' Loves figs ', clientId)
  expect(await addNote(me.id, page, 'note', 'Loves figs', clientId)).toEqual(first)
  await addNote(me.id, page, 'talked')
  const notes = await listNotes(page)
  expect(notes).toMatchObject({
    value: [
      { kind: 'talked', body: null },
      { body: 'Loves figs', local_date: today },
    ],
  })
  expect(await listNotes(page, notes.state === 'ready' ? notes.value[0]?.created_at : '')).toMatchObject({
    value: [{ kind: 'note' }],
  })
  expect(first.state === 'ready' && (await deleteNote(first.value.id))).toMatchObject({ value: true })

  for (const source of ['day', 'diary', 'day'] as const)
    expect(await addMention(me.id, page, today, source)).toMatchObject({ state: 'ready' })
  expect(await listMentions(me.id, today)).toEqual({ state: 'ready', value: [page] })
  await removeMention(me.id, page, today)
  expect(await listMentions(me.id, today)).toEqual({ state: 'ready', value: [] })
})

test('an account belongs to one page, and its owner never learns of it', async () => {
  const [page, other, friend] = [await newPage(), await newPage('Adam'), await newPerson()]
  expect(await linkFriend(page, friend.id)).toMatchObject({ state: 'ready' })
  expect([
    await linkFriend(other, friend.id),
    await linkFriend(page, me.id),
    await linkFriend(page, uuidv4()),
  ]).toMatchObject([{ message: ALREADY_LINKED }, { message: NOT_LINKABLE }, { message: NOT_LINKABLE }])
  expect((await friend.client.from('friend_pages').select('id')).data).toEqual([])
  expect((await friend.client.from('notifications').select('id')).data).toEqual([])
  const forced = await me.client.from('friend_pages').update({ linked_user_id: friend.id }).eq('id', other)
  expect(forced.error?.code).toBe('42501')
  expect([await unlinkFriend(page), await unlinkFriend(uuidv4())]).toMatchObject([{ state: 'ready' }, { why: 'gone' }])
})

test("nobody writes on another's page", async () => {
  const page = await newPage()
  const eve = await signIn()
  expect(await addNote(eve.id, page, 'met')).toMatchObject({ state: 'failed' })
  expect([
    await addMention(eve.id, page, today, 'day'),
    await setPutAway(page, true),
    await deleteFriend(page),
  ]).toMatchObject([{ state: 'failed' }, { why: 'gone' }, { value: false }])
  expect(await linkFriend(page, me.id)).toMatchObject({ message: NOT_LINKABLE })
})

test('birthday reminders follow who is signed in', async () => {
  await store.set('wendlow.browser.notices', 'granted')
  const soon = new Date(Date.now() + 10 * 86_400_000)
  const page = await newPage('Sara', { birthday_day: `${soon.getDate()}`, birthday_month: `${soon.getMonth() + 1}` })
  await setBirthdayRemind(page, 'day_before')
  await syncBirthdayReminders(me.id)
  const laid = async () => (await laidNotices()).map(({ content }) => content.title)
  expect(await laid()).toEqual(["Sara's birthday is tomorrow"])
  // Whoever signs out while the book is being read leaves nothing behind either.
  await Promise.all([syncBirthdayReminders(me.id), syncBirthdayReminders('')])
  expect(await laid()).toEqual([])
})
