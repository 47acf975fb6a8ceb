/*
 * Runs the diary's saving, sharing and deleting against a real test backend while the connection
 * fails in chosen ways. Each test gets a new person and works on today's page; lost connections
 * are played by replacing the global fetch. Most tests queue something offline, then let sync send
 * it and compare two things: what is left in the outbox and what the server has stored. An empty
 * first list means that all was sent, 'held' that something waits for the writer to decide.
 * Helpers change the global fetch and leave it changed, so the order of online and offline calls
 * matters.
 */
import { isoDay } from '@/core/days'
import { setFeatures } from '@/core/joins'
import { newPerson, type Person } from '../../../../backend/testing'

// A build that keeps writes for later.
process.env.EXPO_PUBLIC_OFFLINE_WRITES = '1'
/**
 * Imports run before the other statements of a file, so these modules are required after the flag
 * is set. As imports they would load without it.
 */
const { backend } = require('@/core/data/backend') as typeof import('@/core/data/backend')
const { forgetCopy } = require('@/core/data/copies') as typeof import('@/core/data/copies')
const { flushOutbox, keepTakenBack, outboxOf, registerSender } =
  require('@/core/data/outbox') as typeof import('@/core/data/outbox')
const { openPage } = require('./page-editor') as typeof import('./page-editor')
const { deletePage, toggleShared } = require('./page-actions') as typeof import('./page-actions')
const { sendDeletion } = require('./page-deletion') as typeof import('./page-deletion')
const { savePage } = require('./page-saving') as typeof import('./page-saving')
const { sendPage } = require('./page-sending') as typeof import('./page-sending')
const { default: joins } = require('../joins') as typeof import('../joins')

/**
 * Taken once, so that all pages and rows of the run belong to the same day.
 */
const date = isoDay(new Date())
const HOUR_MS = 3_600_000
const PHOTO = 'data:image/png;base64,iVBORw0KGgo='
const realFetch = globalThis.fetch
const realNow = Date.now

let me: Person
// A new person for each test keeps rows and waiting entries of one test out of the next. The
// senders tie the two kinds of outbox entries to the functions that deliver them.
beforeEach(async () => {
  me = await newPerson()
  await backend.auth.signInWithPassword(me)
  registerSender('diary_page', sendPage)
  registerSender('diary_unsend', sendDeletion)
})
// Also after a failed test, or the next one would start without a connection.
afterEach(online)

function online() {
  globalThis.fetch = realFetch
}
/**
 * Rejects as fetch does when there is no network, in contrast to an answer with an error status.
 */
function offline() {
  globalThis.fetch = () => Promise.reject(new TypeError('fetch failed'))
}

async function open() {
  const page = openPage(me.id, date)
  await page.open()
  return page
}

/** What is sent arrives, and nobody hears of it. */
function losingAnswers() {
  globalThis.fetch = async (input, init) => {
    // Writes reach the server before the error is thrown, and reads fail without being sent. A
    // call without a method counts as a write here and is sent too.
    if (init?.method !== 'GET') await realFetch(input, init)
    throw new TypeError('fetch failed')
  }
}

/** Sends what waits, and answers what is left of it. */
async function sync() {
  online()
  // Flushes again and again, since one round may not send all. Held entries don't count as work
  // left, as they would keep the loop going; 80 rounds are the limit, so a stuck entry shows up in
  // the result instead of hanging the test.
  for (let n = 0; n < 80 && (await outboxOf(me.id)).some(({ held }) => !held); n += 1) {
    await flushOutbox(me.id)
    await new Promise((done) => setTimeout(done, 50))
  }
  return (await outboxOf(me.id)).map(({ held }) => (held ? 'held' : 'waits'))
}

const stored = async () => {
  // Others may have shared theirs.
  const pages = me.client.from('journal_entries').select('content, is_published, journal_media(id)')
  const { data } = await pages.eq('user_id', me.id)
  const [page] = data ?? []
  // The text without its paragraph tags, whether it is shared, and the number of photos; undefined
  // when there is no page.
  return page && [page.content.replace(/<\/?p>/g, ''), page.is_published, page.journal_media.length]
}

test('what is typed after a page was queued stays, though the clock was set back meanwhile', async () => {
  const page = await open()
  offline()
  page.type('Rain')
  await savePage(page)
  await page.close()

  // Two hours back, so what is typed next carries an earlier time than the queued save. Choosing
  // the newer by time alone would drop it.
  const clock = jest.spyOn(Date, 'now').mockImplementation(() => realNow() - 2 * HOUR_MS)
  const again = await open()
  // new Date() doesn't go through the replaced Date.now, so written timestamps have to be set back
  // separately. While this lasts they all give the same moment.
  const toIso = jest.spyOn(Date.prototype, 'toISOString').mockReturnValue(new Date(realNow() - 2 * HOUR_MS).toJSON())
  again.type('Rain, and then the sun')
  await again.close()
  toIso.mockRestore()
  clock.mockRestore()
  // Only the saved 'Rain' was queued and reaches the server. The longer text was typed but not
  // saved, so it stays on the phone and shows on the next opening.
  expect([await sync(), await stored()]).toEqual([[], ['Rain', false, 0]])
  expect((await open()).text()).toBe('Rain, and then the sun')
})

test('with one phone no page is ever said to have changed on another', async () => {
  const page = await open()
  page.type('One')
  await savePage(page)
  offline()
  page.type('One, two')
  await savePage(page)
  // Shared from the day page meanwhile, which moves the row.
  online()
  await me.client.from('journal_entries').update({ is_published: true }).eq('date', date)
  offline()
  page.type('One, two, three')
  await savePage(page)
  // The row was changed on the server between two queued saves, yet nothing is held: the last save
  // of this phone wins, with its words and its own unshared state.
  expect([await sync(), await stored()]).toEqual([[], ['One, two, three', false, 0]])
})

test('a mood that waited goes onto the page of another phone, and a page that is wiped before it was sent never arrives', async () => {
  const page = await open()
  // This phone hasn't heard of it when it keeps the mood for later.
  await me.client.from('journal_entries').insert({ user_id: me.id, date, content: '<p>A long page</p>' })
  offline()
  page.edit({ mood: 'calm', shared: true })
  await savePage(page)
  // Only the mood is carried over. The words of the other phone stay, and the wish to share
  // doesn't make public a page that this phone had not seen.
  expect([await sync(), await stored()]).toEqual([[], ['A long page', false, 0]])
  const mine = me.client.from('journal_entries').select('mood').eq('user_id', me.id)
  expect((await mine.eq('date', date)).data).toEqual([{ mood: 'calm' }])

  const wiped = await open()
  offline()
  wiped.type('My address')
  await savePage(wiped)
  await new Promise((done) => setTimeout(done, 100))
  wiped.type('')
  wiped.edit({ mood: null })
  // Saving an emptied page succeeds and marks it as emptied; the deletion itself is the separate
  // call below.
  expect([await savePage(wiped), wiped.state().emptied]).toEqual([null, true])
  online()
  expect(await deletePage(wiped)).toBe(true)
  // The queued words don't bring the row back after the deletion, not even when the outbox is sent
  // afterwards.
  expect([await sync(), await stored()]).toEqual([[], undefined])
})

// In the first case the shared page is still in the outbox when it is made private. In the second
// the server has it already, and the phone doesn't know.
test.each(['waits', 'was sent without an answer'])(
  'nobody reads a shared page that %s, once it is made private',
  async (how) => {
    const page = await open()
    page.edit({ shared: true })
    page.type('A walk with Bo')
    offline()
    await savePage(page)
    await new Promise((done) => setTimeout(done, 100))
    online()
    const again = await open()
    // A page opened anew takes its state from what waits, so it shows as shared before the server
    // is known to have it.
    expect([again.state().shared, again.state().queued]).toEqual([true, true])
    if (how !== 'waits') {
      losingAnswers()
      await flushOutbox(me.id)
      online()
      // Makes sure that the page really is public on the server by now, or the second case would
      // prove nothing.
      expect(await stored()).toEqual(['A walk with Bo', true, 0])
    }
    await toggleShared(again)
    expect([await sync(), await stored()]).toEqual([[], ['A walk with Bo', false, 0]])
  },
)

test('a new page that was shared without a line is made private again without one', async () => {
  const page = await open()
  offline()
  page.edit({ shared: true })
  page.type('A walk with Bo')
  await savePage(page)
  await page.close()
  const next = await open()
  next.type('A walk with Bo by the river')
  await savePage(next)
  await next.close()
  const again = await open()
  // Sharing is known here though the server was never reached, because the page began on this
  // phone and its state was carried through each queued save.
  expect([again.state().shared, again.state().sharing]).toEqual([true, 'known'])
  await toggleShared(again)
  expect(again.state().shared).toBe(false)
  await again.close()
  // Only the last state arrives: the longer text, private.
  expect([await sync(), await stored()]).toEqual([[], ['A walk with Bo by the river', false, 0]])
})

/** A line that lets only some requests for pages through. */
const onlyWhere = (passes: (isWrite: boolean) => Promise<boolean>) => {
  globalThis.fetch = async (input, init) => {
    // The test decides by reading or writing, and may take its time, as its answer is awaited.
    // Requests that don't concern journal_entries go through untouched.
    const isWrite = !['GET', 'HEAD'].includes(init?.method ?? 'GET')
    if (!/journal_entries/.test(String(input)) || (await passes(isWrite))) return realFetch(input, init)
    throw new TypeError('fetch failed')
  }
}

describe('a page that was shared without a line', () => {
  // Leaves the connection off and the page open, so each test decides how the line comes back.
  async function shared() {
    const page = await open()
    offline()
    page.edit({ shared: true })
    page.type('A walk with Bo')
    await savePage(page)
    return page
  }

  test('is made private though that only arrives at the second try', async () => {
    const page = await shared()
    await toggleShared(page)
    await new Promise((done) => setTimeout(done, 300))
    // Its first sending had arrived without an answer.
    online()
    const row = { user_id: me.id, date, content: '<p>A walk with Bo</p>', is_published: true }
    // Plays the lost sending by putting in the same row that the queued save would have made,
    // already shared.
    await me.client.from('journal_entries').insert(row)
    // The phone can now see that the page is there and public, but its attempt to change that
    // fails. The entry has to survive this for the next try.
    onlyWhere(async (isWrite) => !isWrite)
    await flushOutbox(me.id)
    expect([await sync(), await stored()]).toEqual([[], ['A walk with Bo', false, 0]])
  })

  test('stays private where another phone has made it so before this one heard of its arrival', async () => {
    await shared()
    await new Promise((done) => setTimeout(done, 300))
    online()
    const row = { user_id: me.id, date, content: '<p>A walk with Bo</p>', is_published: true }
    await me.client.from('journal_entries').insert(row)
    await me.client.from('journal_entries').update({ is_published: false }).eq('user_id', me.id)
    // The waiting save still says shared. Finding its own page already there and private, it must
    // not share it again.
    expect([await sync(), await stored()]).toEqual([[], ['A walk with Bo', false, 0]])
  })

  test('is made private just after it was sent, before the screen knows of that', async () => {
    const page = await shared()
    // Writes go through at once, and reads take half a second. That opens the gap in which the
    // page is sent but the screen has not heard its id; the third argument of setTimeout is the
    // value that the promise gives.
    onlyWhere(async (isWrite) => isWrite || new Promise((done) => setTimeout(done, 500, true)))
    while ((await outboxOf(me.id)).length > 0) await flushOutbox(me.id)
    // Checks that the gap is really there before the press that is tested.
    expect(page.state().entryId).toBeNull()
    await toggleShared(page)
    expect([page.state().shared, await stored()]).toEqual([false, ['A walk with Bo', false, 0]])
  })

  test('is never called private where its words were only taken off the screen', async () => {
    await (await shared()).close()
    const page = await open()
    // Closed without a save, so the shared version still waits in the outbox. The empty screen
    // can't vouch for it, hence 'unknown' and not private.
    page.type('')
    await page.close()
    expect((await open()).state()).toMatchObject({ shared: false, sharing: 'unknown', queued: true })
  })
})

test('what is added to a page that could not be read leaves its readers as they are', async () => {
  const row = { user_id: me.id, date, content: '<p>For everybody</p>', is_published: true }
  await me.client.from('journal_entries').insert(row)
  offline()
  const page = await open()
  // Without a connection and without a copy on the phone, nothing tells who can read the page.
  expect(page.state().sharing).toBe('unknown')
  page.edit({ mood: 'calm' })
  await page.close()
  online()
  const read = await open()
  // Once the page can be read, the mood kept on the phone is laid over it and the sharing comes
  // from the server.
  expect([read.state().mood, read.state().shared]).toEqual(['calm', true])

  // The last opening left a copy that knows the sharing. It has to go, or the next offline opening
  // would not be unknown again.
  await forgetCopy(me.id, `diary:${date}`)
  offline()
  const again = await open()
  await again.addPhotos([PHOTO])
  expect(again.state().sharing).toBe('unknown')
  await savePage(again)
  // The photo is added, while the words and the readers stay as they were on the server.
  expect([await sync(), await stored()]).toEqual([[], ['For everybody', true, 1]])
})

test('a photo that waited is stored once and shows, and the page goes on as if it had never been offline', async () => {
  const page = await open()
  offline()
  page.type('A walk')
  await page.addPhotos([PHOTO])
  await savePage(page)
  // The second save repeats the first while the photo still waits; the count of 1 below shows that
  // it isn't uploaded twice.
  await savePage(page)
  expect([await sync(), await stored()]).toEqual([[], ['A walk', false, 1]])
  await new Promise((done) => setTimeout(done, 200))
  // After sending, the open page has moved the photo from the new ones to the stored ones by
  // itself, without being opened again.
  expect([page.state().photos.length, page.state().newPhotos.length, page.state().queued]).toEqual([1, 0, false])
  page.type('A walk by the river')
  await savePage(page)
  // With the connection back, the save goes straight through and leaves nothing in the outbox.
  expect([await outboxOf(me.id), await stored()]).toEqual([[], ['A walk by the river', false, 1]])
})

test("a second press just as the other phone's words come onto the screen loses neither", async () => {
  const page = await open()
  await me.client.from('journal_entries').insert({ user_id: me.id, date, content: '<p>Theirs</p>' })
  offline()
  page.type('Mine')
  await savePage(page)
  let isHeld = false
  globalThis.fetch = async (input, init) => {
    // Until the entry is held the line works as usual, so that the clash with the other phone's
    // row is found. After that, reads are slowed and the first write takes the connection down.
    if (!isHeld) return realFetch(input, init)
    // Held, the page loads anew to show both. What is written in that moment finds no connection any more.
    const isWrite = init?.method !== 'GET' && /journal_entries/.test(String(input))
    await new Promise((done) => setTimeout(done, isWrite ? 300 : 50))
    if (!isWrite) return realFetch(input, init)
    offline()
    throw new TypeError('fetch failed')
  }
  // Stops in the very moment when the entry becomes held, before the screen has loaded the other
  // version.
  while (!isHeld) {
    await flushOutbox(me.id)
    isHeld = (await outboxOf(me.id)).some(({ held }) => held)
  }
  expect(page.text()).toBe('Mine')
  await savePage(page)
  // The press lands while the page is loading, and the other phone's words take the screen. The
  // own words must then still be in the held entry.
  expect(page.text()).toBe('Theirs')
  expect([await sync(), await stored()]).toEqual([['held'], ['Theirs', false, 0]])
  const later = await open()
  later.takePhoneVersion()
  // The held version can still be fetched back onto the page, so neither text is lost.
  expect(later.text()).toBe('Mine')
})

describe('a page that arrived without an answer, and was deleted on a dead line,', () => {
  // Leaves the row on the server while the phone has neither an answer nor a connection. The check
  // in the middle proves that the text arrived before the page is deleted; afterwards the line is
  // still off.
  async function deletedUnheard(text: string) {
    const page = await open()
    losingAnswers()
    page.type(text)
    await savePage(page)
    online()
    expect((await stored())?.[0]).toBe(text)
    offline()
    expect(await deletePage(page)).toBe(true)
    await page.close()
  }

  test('is gone once there is a connection, and never shows again', async () => {
    await deletedUnheard('My address')
    online()
    const again = await open()
    // The row is still on the server at this point, but the waiting deletion keeps it off the
    // screen.
    expect([again.text(), again.state().entryId]).toEqual(['', null])
    expect([await sync(), await stored()]).toEqual([[], undefined])
  })

  test('is written anew in its place', async () => {
    await deletedUnheard('My address')
    const again = await open()
    again.type('The sea')
    await savePage(again)
    // The deletion and the new page both wait, and the result is one row with the new words.
    expect([await sync(), await stored()]).toEqual([[], ['The sea', false, 0]])
    await deletedUnheard('The sea, and more')
    online()
    const third = await open()
    // The same words as in the deleted page, on purpose. Comparing texts alone, the waiting
    // deletion would take the new page with it.
    third.type('The sea, and more')
    await savePage(third)
    expect([await sync(), await stored()]).toEqual([[], ['The sea, and more', false, 0]])
  })

  test('stays where another phone has gone on with it', async () => {
    await deletedUnheard('My address')
    online()
    // The row now has other words than those that were deleted, so the waiting deletion leaves it
    // alone.
    await me.client.from('journal_entries').update({ content: '<p>My address is new</p>' }).eq('date', date)
    expect([await sync(), await stored()]).toEqual([[], ['My address is new', false, 0]])
  })
})

test('a page that was deleted offline and written anew is gone though the new one is forgotten, and nothing is kept of its words', async () => {
  // Registers the journal's own joins and no day sources before the outbox is asked to keep only
  // what has been taken back.
  setFeatures({ joins: () => [joins], daySources: async () => [] })
  const page = await open()
  page.type('My address')
  await savePage(page)
  offline()
  // The server has the older words and the outbox the newer ones, so the deletion has to deal with
  // both.
  page.type('My address is new')
  await savePage(page)
  expect(await deletePage(page)).toBe(true)
  const again = await open()
  again.type('The sea')
  await savePage(again)
  await again.close()
  await keepTakenBack(me.id)
  // Of the entries only the deletion is left, and it is marked quiet. The page written anew is
  // forgotten before it was sent.
  expect(await outboxOf(me.id)).toMatchObject([{ kind: 'diary_unsend', isQuiet: true }])
  // The entry that stays must not carry any of the new page's text along.
  expect(JSON.stringify(await outboxOf(me.id))).not.toMatch(/sea/)
  expect([await sync(), await stored()]).toEqual([[], undefined])
})

test('a photo that waits when its page is deleted elsewhere comes back to its writer with the words', async () => {
  const page = await open()
  offline()
  page.type('The sea')
  await page.addPhotos([PHOTO])
  await savePage(page)
  await page.close()
  // The words arrive, and the line goes with the photo.
  globalThis.fetch = (input, init) =>
    /storage/.test(String(input)) ? Promise.reject(new TypeError('fetch failed')) : realFetch(input, init)
  await flushOutbox(me.id)
  await new Promise((done) => setTimeout(done, 300))
  // The words are on the server without their photo, which is the state in which the page is then
  // deleted.
  expect(await stored()).toEqual(['The sea', false, 0])
  await me.client.from('journal_entries').delete().eq('user_id', me.id)

  // The photo's entry is held instead of making the deleted page again or being dropped.
  expect([await sync(), await stored()]).toEqual([['held'], undefined])
  const again = await open()
  again.takePhoneVersion()
  expect([again.text(), again.words().newPhotos.length]).toEqual(['The sea', 1])
  // Taking the phone's version gives back words and photo together, and saving them makes a new
  // row with both. The save's own result only has to be something other than null or undefined.
  expect([await savePage(again), await sync(), await stored()]).toEqual([expect.anything(), [], ['The sea', false, 1]])
})
