import { backend } from '@/core/data/backend'
import { isoDay, shiftDay } from '@/core/days'
import { uuidv4 } from '@/core/ids'
import { store } from '@/platform/store'
import { newPerson, operate, type Person } from '../../../backend/testing'
import { openFutureLetter, postFutureLetter } from './future/future-draft'
import { loadLettersToSelf, postLetterToSelf } from './future/future-store'
import { deleteDraft, keepDraft, type LetterDraft, listDrafts } from './letter-drafts'
import { loadMailbox, loadWords, postLetter, unsend } from './letters-store'
import { answerFriend, askFriend, loadAddressBook } from './pen-friends/address-book'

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
  const book = await loadAddressBook(me.id)
  const id = (book.state === 'ready' && book.value.byUser.get(other.id)?.id) || ''
  await other.client.rpc('respond_friend', { _friendship_id: id, _accept: true })
  expect(await loadAddressBook(me.id)).toMatchObject({ value: { outgoing: [], friends: [{ id: other.id }] } })
  expect(await answerFriend(id, true)).toMatchObject({ why: 'gone' })
})

const BODY = 'Dear Ann, the lake is frozen and we walk across it to fetch the bread.'

/** The mailbox's letters, of somebody who has just posted these. */
async function myLetters() {
  const mailbox = await loadMailbox('')
  return mailbox.state === 'ready' ? mailbox.value.letters : []
}

test('a letter posted twice and taken back twice is one letter, then one draft', async () => {
  const me: Person = await newPerson()
  await backend.auth.signInWithPassword(me)
  const id = uuidv4()
  const letter = { ...draft(id, BODY), viaLink: true }
  expect(await postLetter(letter)).toMatchObject({ state: 'ready' })
  expect(await postLetter({ ...letter, subject: 'Ice' })).toMatchObject({ state: 'ready' })
  const [posted, ...others] = await myLetters()
  expect([posted, others]).toMatchObject([{ id, subject: 'Ice', opening: BODY, words: 15, sender: { id: me.id } }, []])
  if (!posted) return

  // Taken back is what it says by now, not what the screen still shows.
  const newest = { subject: 'Thaw', body: `${BODY} Today it thaws.` }
  await postLetter({ ...letter, ...newest })
  expect(await unsend(me.id, posted, BODY)).toEqual({ state: 'ready', value: true })
  const [back] = (await listDrafts(me.id)) ?? []
  expect(back).toMatchObject(newest)
  if (!back) return
  // Its answer got lost, and meanwhile the draft has grown.
  await keepDraft(me.id, { ...back, takenBack: id, body: `${BODY} More.` })
  expect(await unsend(me.id, posted, BODY)).toEqual({ state: 'ready', value: false })
  expect(await listDrafts(me.id)).toMatchObject([{ id: back.id, body: `${BODY} More.` }])

  // On another phone the first answer got lost, and it is posted from there as well.
  await postLetter(letter)
  await postLetter({ ...back, body: `${BODY} More.` })
  expect((await myLetters()).map(({ words }) => words).sort()).toEqual([15, 16])
})

test('a letter whose taking back never reached the server goes once the changed one is posted', async () => {
  const me: Person = await newPerson()
  await backend.auth.signInWithPassword(me)
  const id = uuidv4()
  await postLetter({ ...draft(id, BODY), viaLink: true })
  await postLetter({ ...draft(uuidv4(), `${BODY} More.`), viaLink: true, takenBack: id })
  expect((await myLetters()).map(({ words }) => words)).toEqual([16])
})

test('what has landed stays, and other words of its draft are another letter', async () => {
  const me: Person = await newPerson()
  await backend.auth.signInWithPassword(me)
  const letter = { ...draft(uuidv4(), BODY), viaLink: true }
  await postLetter(letter)
  await operate(`update letters set deliver_at = now() - interval '1 minute' where id = $1`, [letter.id])
  const [landed] = await myLetters()
  expect(landed && (await unsend(me.id, landed, BODY))).toMatchObject({ message: 'landed' })
  expect(await listDrafts(me.id)).toEqual([])

  await postLetter(letter)
  expect(await myLetters()).toHaveLength(1)
  await postLetter({ ...letter, body: `${BODY} More tomorrow.` })
  const [newer] = await myLetters()
  expect(await loadWords(newer?.id ?? '')).toEqual({ state: 'ready', value: `${BODY} More tomorrow.` })

  // The same words go to somebody else.
  const ann = await newPerson(undefined, 'Ann')
  const pair = [me.id, ann.id].sort()
  await operate(`insert into friendships (user_a, user_b, requested_by, status) values ($1, $2, $1, 'accepted')`, pair)
  const toAnn = { ...letter, viaLink: false, toId: ann.id }
  await postLetter(toAnn)
  await postLetter(toAnn)
  expect((await myLetters()).filter(({ recipientId }) => recipientId === ann.id)).toHaveLength(1)
})

test('a letter to oneself that came long after its lost answer takes no newer words with it', async () => {
  const me: Person = await newPerson()
  await backend.auth.signInWithPassword(me)
  const id = uuidv4()
  const letter = { ...draft(id, BODY), deliverOn: shiftDay(isoDay(new Date()), 200) }
  await postLetterToSelf(letter)
  await operate(`update letters set deliver_at = now() - interval '1 day' where id = $1`, [id])
  const newer = { ...letter, body: `${BODY} Still.` }
  expect(await postLetterToSelf(newer)).toMatchObject({ state: 'ready' })
  expect(await postLetterToSelf(newer)).toMatchObject({ state: 'ready' })
  expect(await loadLettersToSelf()).toMatchObject({ value: [{ id: expect.not.stringMatching(id) }] })
})

test('a letter to oneself whose answer got lost is never written over by the next one', async () => {
  const me: Person = await newPerson()
  await backend.auth.signInWithPassword(me)
  const today = isoDay(new Date())
  const day = shiftDay(today, 200)
  const send = globalThis.fetch
  let isDeaf = false
  const line = jest.spyOn(globalThis, 'fetch').mockImplementation(async (input, init) => {
    const answer = await send(input, init)
    if (isDeaf) throw new TypeError('Failed to fetch')
    return answer
  })
  const loseAnswer = async (body: string) => {
    const letter = await openFutureLetter(me.id, today)
    letter.change({ body, deliverOn: day })
    isDeaf = true
    expect(await postFutureLetter(letter, day)).toMatchObject({ why: 'offline' })
    await letter.close()
  }
  const sealed = async () => {
    const letters = await loadLettersToSelf()
    return letters.state === 'ready' && letters.value.length
  }
  await loseAnswer(BODY)
  isDeaf = false
  const second = await openFutureLetter(me.id, today)
  expect(second.letter().body).toBe('')

  // Opened again while the line is still bad, its words are there, and others are another letter.
  await loseAnswer(`${BODY} Two.`)
  const third = await openFutureLetter(me.id, today)
  expect(third.letter().body).toBe(`${BODY} Two.`)
  third.change({ body: `${BODY} Three.` })
  isDeaf = false
  expect(await postFutureLetter(third, day)).toMatchObject({ state: 'ready' })
  expect(await sealed()).toBe(3)
  line.mockRestore()
})
