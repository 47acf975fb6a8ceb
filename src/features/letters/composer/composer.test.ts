/*
 * Checks how letters are opened, kept, closed and posted, against the real draft functions and the
 * store, and the two plain rules for choosing an addressee. Each test that stores drafts uses a
 * user id of its own, so their drafts don't mix. Within a test the order counts, as each step
 * builds on what the one before has left in the store.
 */
import type { Person } from '@/core/data/people'
import { store } from '@/platform/store'
import { openFutureLetter } from '../future/future-draft'
import { deleteDraft, keepDraft, listDrafts } from '../letter-drafts'
import { keepLook } from '../letter-looks'
import { BY_LINK, offered, toPerson } from './addressee-rules'
import { openDraftLetter } from './draft-letter'

/**
 * Gives undefined when there is no list to read, which is not equal to the empty list that the
 * tests expect.
 */
const kept = async (uid: string) => (await listDrafts(uid))?.map(({ body }) => body)

test('a letter that is closed lies among the drafts, and an empty one leaves nothing', async () => {
  keepLook({ stationery: 'grid', stamp: 'tea' })
  const letter = await openDraftLetter('closes', { toId: 'ann' })
  expect(letter.letter()).toMatchObject({ stationery: 'grid', stamp: 'tea', toId: 'ann' })
  expect(await letter.close()).toBe('empty')
  // The app has given it its subject. One that was chosen by hand is kept.
  expect(await (await openDraftLetter('closes', { subject: 'Re: Ice' })).close()).toBe('empty')
  // With an id, openDraftLetter doesn't treat the subject as given by the app, so the subject
  // alone is enough to keep the letter.
  expect(await (await openDraftLetter('closes', { id: 'ice', subject: 'Ice' })).close()).toBe('kept')
  await deleteDraft('closes', 'ice')
  const second = await openDraftLetter('closes')
  second.change({ body: 'Dear Ann' })
  expect(await second.close()).toBe('kept')
  expect(await kept('closes')).toEqual(['Dear Ann'])
  // Spaces don't count as words, so closing now also removes the draft that was kept before.
  second.change({ body: '  ' })
  expect(await second.close()).toBe('empty')
  expect(await kept('closes')).toEqual([])
})

test('what was posted never comes back as a draft, and what was refused stays', async () => {
  const letter = await openDraftLetter('posts', { body: 'Dear Ann' })
  await letter.post(async () => ({ state: 'failed' }))
  expect(await kept('posts')).toEqual(['Dear Ann'])
  letter.change({ body: 'Dear Ann, again' })
  let sent = ''
  // The post isn't awaited yet, so the close below falls into the middle of it. The keep after it
  // must not bring the draft back.
  const posting = letter.post(async ({ body }) => {
    sent = body
    return { state: 'ready' }
  })
  // A link opens another letter meanwhile.
  expect(await letter.close()).toBe('posted')
  await posting
  await letter.keep()
  expect([sent, await kept('posts')]).toEqual(['Dear Ann, again', []])
})

test('a letter that the phone cannot keep stays open, and says why', async () => {
  // Forty drafts fill the phone's list. The next letter gets null from close, which means that it
  // stays open, and kept() gives the reason.
  const many = Array.from({ length: 40 }, async (_, at) => {
    const letter = await openDraftLetter('full', { body: `${at}` })
    return keepDraft('full', letter.letter())
  })
  await Promise.all(many)
  const letter = await openDraftLetter('full', { body: 'One more' })
  expect([await letter.close(), letter.kept()]).toEqual([null, 'full'])
})

test('a letter to oneself goes on where it was left, on a day that can still be chosen', async () => {
  const today = '2026-03-01'
  const letter = await openFutureLetter('self', today)
  expect(letter.letter().deliverOn).toBe('2027-03-01')
  letter.change({ body: 'Dear me', deliverOn: '2026-03-09' })
  await letter.close()
  // Four days later 2026-03-09 is too near, so the date moves to 2026-03-12, a week after the new
  // today. Id and text stay.
  const again = await openFutureLetter('self', '2026-03-05')
  expect(again.letter()).toMatchObject({ id: letter.letter().id, body: 'Dear me', deliverOn: '2026-03-12' })
  // Written straight into the store: the missing subject becomes empty and the stamp, a number,
  // gives way to 'lamp'.
  await store.set('wendlow:letters:future-draft:v1:self', '{"body": "Old", "stamp": 3}')
  expect((await openFutureLetter('self', today)).letter()).toMatchObject({ body: 'Old', subject: '', stamp: 'lamp' })
})

test('an answer stays one only to whom it answers', () => {
  const answer = { toId: 'ann', toName: 'Ann', viaLink: false, inReplyTo: 'letter' }
  expect(toPerson(answer, 'ann', 'Ann')).toEqual(answer)
  expect(toPerson(answer, 'ben', 'Ben')).toMatchObject({ toId: 'ben', inReplyTo: null })
  expect(toPerson(BY_LINK, 'ben', 'Ben')).toMatchObject({ toId: 'ben', viaLink: false })
})

test('many people are searched by their names', () => {
  const people = ['Ann', 'Ben', 'Cleo', 'Dan', 'Eve', 'Finn', 'Gus', 'Hana'].map(
    (name) => ({ id: name, display_name: name, username: `${name}_99` }) as Person,
  )
  // Ida keeps the username Ann_99 of the person she is copied from, so ' ANN' finds her by that.
  // She is also the ninth person, which turns the search on; with eight, the typed text changes
  // nothing.
  const ida = { ...people[0], id: 'Ida', display_name: 'Ida' } as Person
  expect(offered({ friends: people, circleMates: [] }, 'ann').friends).toHaveLength(8)
  const found = offered({ friends: people, circleMates: [ida] }, ' ANN')
  expect([found.isLong, found.friends.length, found.circleMates.length]).toEqual([true, 1, 1])
})
