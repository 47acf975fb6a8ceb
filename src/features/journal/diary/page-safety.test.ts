/*
 * Plays the life of a diary page against a backend: a new person signs in for each test, opens
 * today's page, types, saves, shares or deletes. A replaced fetch stands for bad connections, and
 * direct writes to the tables stand for the person's other phone. Opening the page again plays the
 * next start of the app, which has only the kept draft, the outbox and the server to go by. Most
 * checks therefore compare three places: the screen, the draft and the stored row. What a test
 * changes in fetch or in spies is put back after it.
 */
import { backend } from '@/core/data/backend'
import { readDraft, writeDraft } from '@/core/data/drafts'
import { flushOutbox, outboxOf, registerSender } from '@/core/data/outbox'
import { textToHtml } from '@/core/day/diary-text'
import { isoDay } from '@/core/days'
import { store } from '@/platform/store'
import { toast } from '@/ui/motion/toast'
import { newPerson, operate, type Person } from '../../../../backend/testing'
import { type DiaryDraft, diaryDraftKey, queuePage } from '../page-store'
import { pageOf, showPage } from './open-pages'
import { deletePage, removePhoto, toggleShared } from './page-actions'
import { openPage, type PageEditor } from './page-editor'
import { savePage } from './page-saving'
import { sendPage } from './page-sending'
import { isLocked } from './page-state'
import { daysToSave } from './unsaved-days'

const date = isoDay(new Date())
const NOT_SAVED = 'Not saved. Your writing is safe on this phone. Try again.'
/**
 * Taken before any test replaces fetch. The replacements call it to reach the server, and it is
 * what gets put back.
 */
const realFetch = globalThis.fetch
const pngUri = 'data:image/png;base64,iVBORw0KGgo='

/**
 * A new person for each test, so all of them can use the same day without meeting each other's
 * rows or drafts.
 */
let me: Person
beforeEach(async () => {
  me = await newPerson()
  await backend.auth.signInWithPassword(me)
})
afterEach(() => {
  // Fetch is replaced by plain assignment, which restoreAllMocks knows nothing of, so it has to be
  // put back by hand.
  globalThis.fetch = realFetch
  jest.restoreAllMocks()
})

/**
 * Makes an editor directly and waits until it is open. A second call for the same day plays the
 * app after a restart, while the tests about closing and reopening go through pageOf and showPage.
 */
async function open(day = date): Promise<PageEditor> {
  const page = openPage(me.id, day)
  await page.open()
  return page
}

/** What the server has. */
async function stored(day = date): Promise<string | undefined> {
  // Gives undefined where no row exists, which is how the tests see a deletion. The paragraph tags
  // are cut out, so a stored <p>One</p> compares as One.
  const { data } = await me.client.from('journal_entries').select('content').match({ user_id: me.id, date: day })
  return data?.[0]?.content.replace(/<\/?p>/g, '')
}

/** The same person's other phone. */
const otherPhoneWrites = (text: string, more: object = {}) =>
  me.client
    .from('journal_entries')
    .upsert({ user_id: me.id, date, content: textToHtml(text), ...more }, { onConflict: 'user_id,date' })

/**
 * Only the text of the draft. Undefined means that no draft is left, which after a save is what
 * the tests want to see.
 */
const draft = async () => (await readDraft<DiaryDraft>(diaryDraftKey(me.id, date)))?.text
/**
 * Here the requests don't reach the server at all, unlike in loseAnswers, where the server has
 * done the work.
 */
const loseConnection = () => {
  globalThis.fetch = () => Promise.reject(new TypeError('fetch failed'))
}
/** The server hears these requests, and its answers don't arrive, nor do so many after the first of them. */
function loseAnswers(method: string, more = 0) {
  // With ('PATCH', 9), everything before the first PATCH is answered. That PATCH is carried out
  // but its answer is lost, and so are the answers to the next nine requests of other methods.
  // Further PATCH requests are lost too, without using up the nine.
  let isDead = false
  globalThis.fetch = async (input, init) => {
    const answer = await realFetch(input, init)
    isDead ||= init?.method === method
    const isLost = init?.method === method || (isDead && more > 0)
    if (isLost && init?.method !== method) more -= 1
    if (isLost) throw new TypeError('fetch failed')
    return answer
  }
}
/**
 * Undefined without a row. It doesn't ask for the day, since a person has one page at most in
 * these tests.
 */
const isShared = async () =>
  (await me.client.from('journal_entries').select('is_published').eq('user_id', me.id)).data?.[0]?.is_published

test('the app is gone without a goodbye: the next one has the text, and a save ends the draft', async () => {
  const killed = await open()
  killed.type('A long day')
  // Nobody closes the page or calls keepDraft, so only the editor's own delayed write can have
  // kept the text. The wait leaves it time for that.
  await new Promise((done) => setTimeout(done, 900))

  const page = await open()
  expect([page.text(), isLocked(page.state())]).toEqual(['A long day', false])
  expect(await savePage(page)).toMatchObject({ written: true, isFirstOfToday: true, hasWords: true })
  expect([await stored(), await draft()]).toEqual(['A long day', undefined])
})

test('whoever types without a pause is kept as well', async () => {
  const page = await open()
  // Twelve words with 90 ms between them make about 1.1 seconds without a longer pause. A timer
  // that started anew with each word would have written nothing by the end.
  for (let n = 0; n < 12; n += 1) {
    page.type(`word ${n}`)
    await new Promise((done) => setTimeout(done, 90))
  }
  // Which of the words was kept last depends on timing, so only the beginning is checked.
  expect(await draft()).toMatch(/^word/)
})

test('closed while it is saved and opened again, a page loses nothing that was written before, between or after', async () => {
  // Each request takes 150 ms longer, so that closing the page and opening it again both fall into
  // the save.
  globalThis.fetch = async (input, init) => {
    await new Promise((done) => setTimeout(done, 150))
    return realFetch(input, init)
  }
  // showPage hands back only the way to close the page, so the tests have to look at the state
  // until it has loaded.
  const loaded = async (page: PageEditor) => {
    while (!page.state().loaded) await new Promise((done) => setTimeout(done, 10))
  }
  const first = pageOf(me.id, date)
  const close = showPage(first)
  await loaded(first)
  first.type('One')
  // Not awaited on purpose: the next words are typed and the page is closed while this save is
  // still running.
  const saved = savePage(first)
  first.type('One two')
  await close()
  // Nobody is sent back to a page that is on its way.
  expect(await daysToSave(me.id)).toEqual([])

  const again = pageOf(me.id, date)
  const closeAgain = showPage(again)
  // The text is there without any wait for loading, because pageOf gives back the editor that is
  // still saving.
  expect(again.text()).toBe('One two')
  again.type('One two three')
  await closeAgain()
  expect(await saved).not.toBeNull()
  expect([await stored(), await draft()]).toEqual(['One two three', undefined])

  const later = pageOf(me.id, date)
  // Once the page is closed and saved, pageOf makes a new editor. Its text then has to come from
  // what was stored, not from memory.
  expect(later).not.toBe(first)
  const closeLater = showPage(later)
  await loaded(later)
  expect(later.text()).toBe('One two three')
  await closeLater()
})

test('two tabs of a browser keep their words apart', async () => {
  const page = await open()
  let other = page
  // Loads the editor's modules a second time, so the second tab shares no variables with the
  // first, as in a browser.
  await jest.isolateModulesAsync(async () => {
    const tab: typeof import('./page-editor') = require('./page-editor')
    other = tab.openPage(me.id, date)
    await other.open()
  })
  other.type('In the other tab')
  page.type('Here')
  // Both tabs close at the same moment, which is when one could write its draft over the other's.
  await Promise.all([page.close(), other.close()])

  const later = await open()
  // A tab's words come back one at a time: first Here, and once that is saved, the other tab's
  // text turns up as a second version to choose.
  expect(later.text()).toBe('Here')
  expect(await savePage(later)).not.toBeNull()
  await later.close()
  const last = await open()
  expect(last.state().versions).toBe('open')
  last.takePhoneVersion()
  expect(last.text()).toBe('In the other tab')
})

test('without a connection the text stays on the phone, and says so', async () => {
  const page = await open()
  page.type('Written in a tunnel')
  loseConnection()
  // A failed save gives null and doesn't throw. The reason is in the notice.
  expect(await savePage(page)).toBeNull()
  expect([page.state().notice, await draft()]).toEqual([NOT_SAVED, 'Written in a tunnel'])
  globalThis.fetch = realFetch
  // The same editor can simply try again once the connection is back; the words needn't be typed
  // anew.
  await savePage(page)
  expect(await stored()).toBe('Written in a tunnel')
})

test("an answer that got lost is not taken for another phone's words", async () => {
  await otherPhoneWrites('Old')
  const page = await open()
  page.type('New')
  // Each request is carried out and each answer is lost, so the server has New while the page
  // can't know that it does.
  globalThis.fetch = async (input, init) => {
    await realFetch(input, init)
    throw new TypeError('fetch failed')
  }
  expect(await savePage(page)).toBeNull()
  globalThis.fetch = realFetch
  expect(await stored()).toBe('New')
  page.type('New and more')
  await page.close()

  const later = await open()
  // What is stored is neither Old, which the page was opened with, nor what is on the screen now.
  // It must still be known as this phone's own, or the person would be asked to choose between two
  // versions of their own words.
  expect([later.text(), later.state().versions]).toEqual(['New and more', 'one'])
  expect(await savePage(later)).not.toBeNull()
  expect(await stored()).toBe('New and more')
})

describe('written on two phones', () => {
  test('a save never replaces words that nobody saw here: the person chooses', async () => {
    const page = await open()
    page.type('Mine')
    // Written after the page was opened, so the editor learns of it only when it saves.
    await otherPhoneWrites('Theirs')
    expect(await savePage(page)).toBeNull()
    // The refused save leaves the server alone, brings the other words onto the screen and moves
    // the typed ones into the draft. None of the two texts is lost.
    expect([await stored(), page.text(), await draft()]).toEqual(['Theirs', 'Theirs', 'Mine'])
    // The page stays locked until a version is chosen, so nothing can be typed into words that may
    // be replaced.
    expect([page.state().versions, isLocked(page.state())]).toEqual(['open', true])
    await page.close()

    // Still to choose after the app was closed.
    const later = await open()
    expect(later.state().versions).toBe('open')
    later.takePhoneVersion()
    expect(later.text()).toBe('Mine')
    expect(await savePage(later)).not.toBeNull()
    expect([await stored(), await draft(), later.state().versions]).toEqual(['Mine', undefined, 'one'])
  })

  test('what was typed during the save is on the phone once the other version takes its place', async () => {
    const page = await open()
    page.type('Mine')
    await otherPhoneWrites('Theirs')
    globalThis.fetch = (input, init) => {
      // Types at the moment the request leaves, when the save has already taken Mine as its text
      // but doesn't yet know that it will be refused.
      if (init?.method === 'POST' && /journal_entries/.test(String(input))) page.type('Mine, and more')
      return realFetch(input, init)
    }
    await savePage(page)
    expect([page.text(), await draft()]).toEqual(['Theirs', 'Mine, and more'])
  })

  test('what was typed during the save stays, also when the phone keeps it before the other version has come', async () => {
    const page = await open()
    page.type('Mine')
    await otherPhoneWrites('Theirs')
    let reads = 0
    globalThis.fetch = async (input, init) => {
      // Picks out the requests that read the page itself; %2C is the comma between the selected
      // columns.
      const isPage = /journal_entries\?select=id%2Ccontent/.test(String(input))
      if (init?.method === 'POST' && /journal_entries/.test(String(input))) page.type('Mine, and more')
      // The first look finds other words, and the second one brings them onto the screen.
      if (isPage) reads += 1
      // Holds the second read back until the draft has moved on from Mine. That forces the order
      // in question: the phone keeps the longer text first, and the other version arrives
      // afterwards.
      while (isPage && reads === 2 && (await draft()) === 'Mine') await new Promise((done) => setTimeout(done, 20))
      return realFetch(input, init)
    }
    await savePage(page)
    // Two reads show that the one held back did happen. Without it the test would pass without
    // testing that order.
    expect([reads, page.text()]).toEqual([2, 'Theirs'])
    page.takePhoneVersion()
    expect(page.text()).toBe('Mine, and more')
  })

  test('a look at one’s own version chooses nothing yet', async () => {
    const page = await open()
    page.type('Mine')
    await otherPhoneWrites('Theirs')
    await savePage(page)
    page.takePhoneVersion()
    // Typing into one's own version is kept, but it doesn't settle the choice; only a save or
    // keepOtherVersion does.
    page.type('Mine and more')
    await page.close()
    const later = await open()
    expect([later.text(), later.state().versions]).toEqual(['Theirs', 'open'])
    // With the choice open again, a save has to refuse, or it would decide for the person.
    expect([await savePage(later), await stored()]).toEqual([null, 'Theirs'])
    later.takePhoneVersion()
    expect(later.text()).toBe('Mine and more')
  })

  test('whoever has typed nothing is asked nothing: what was added goes onto the newer page', async () => {
    await otherPhoneWrites('First')
    const page = await open()
    // A photo is added and no word is changed, so there is nothing to choose between. The photo
    // moves over to the page with Second.
    await page.addPhotos([pngUri])
    await otherPhoneWrites('Second')
    expect(await savePage(page)).not.toBeNull()
    expect([page.text(), await stored(), page.state().photos.length]).toEqual(['Second', 'Second', 1])
  })

  test('a page is never made public by a save', async () => {
    await otherPhoneWrites('First', { is_published: true })
    const page = await open()
    page.type('First and second')
    // The text stays the same and only the sharing changes. The save must take that over and not
    // send the public state it was opened with.
    await otherPhoneWrites('First', { is_published: false })
    await savePage(page)
    expect([await stored(), await isShared()]).toEqual(['First and second', false])

    // Written as private, and shared on the other phone meanwhile: what the screen said holds.
    page.type('A secret')
    await otherPhoneWrites('First and second', { is_published: true })
    await page.close()
    const later = await open()
    // Two different things: isPublic is what the server has now, shared is what these words will
    // be saved with. The page is shared but the draft says false, so true and false make false.
    expect([later.text(), later.state().shared, later.state().isPublic]).toEqual(['A secret', false, true])
    await savePage(later)
    expect([await stored(), await isShared()]).toEqual(['A secret', false])
  })

  test('words and numbers are always of one version', async () => {
    await otherPhoneWrites('First')
    // Lets the fetch below open the gate: the promise hands out its own resolver, and requests for
    // the numbers wait until it is called.
    let write = () => {}
    const written = new Promise<void>((done) => {
      write = done
    })
    let reads = 0
    globalThis.fetch = async (input, init) => {
      const url = String(input)
      if (/my_day_numbers/.test(url)) await written
      const answer = await realFetch(input, init)
      // Right after the first read of the page, the other phone changes both the text and the
      // weight. The numbers come only after that, so the first pass holds First together with 71.
      if (/journal_entries\?select=id%2Ccontent/.test(url) && reads++ === 0) {
        await me.client.from('journal_entries').update({ content: '<p>Second</p>', weight_kg: 71 }).eq('user_id', me.id)
        write()
      }
      return answer
    }
    const page = await open()
    // First with 71 would be a mix of two versions. The page has to notice and read again until
    // both belong together.
    expect([page.text(), page.state().numbers.weight_kg]).toEqual(['Second', '71'])
  })

  test('keeping the other version brings it back, also after a look at one’s own', async () => {
    const page = await open()
    page.type('Mine')
    await otherPhoneWrites('Theirs')
    await savePage(page)
    // The phone's version is on the screen at this point, so the other one has to be brought back
    // as well as the draft ended.
    page.takePhoneVersion()
    await page.keepOtherVersion()
    expect([page.text(), await draft(), isLocked(page.state())]).toEqual(['Theirs', undefined, false])
  })

  test('kept after a save without an answer, the other version can be saved once more', async () => {
    const page = await open()
    page.type('Mine')
    await otherPhoneWrites('Theirs')
    await savePage(page)
    page.takePhoneVersion()
    // The save goes through, but its answer and the nine after it are lost, so the editor can't
    // look up what became of it either.
    loseAnswers('PATCH', 9)
    expect(await savePage(page)).toBeNull()
    globalThis.fetch = realFetch
    expect(await stored()).toBe('Mine')
    // By now the server has Mine and the text that is to be kept stands only on this phone. It
    // therefore goes on as unsaved words, which the next opening finds and can save.
    await page.keepOtherVersion()
    expect([page.text(), await page.close()]).toEqual(['Theirs', true])
    const later = await open()
    expect([later.text(), later.state().versions]).toEqual(['Theirs', 'one'])
    expect(await savePage(later)).not.toBeNull()
    expect([await stored(), await draft()]).toEqual(['Theirs', undefined])
  })

  // Run once without a page at the time of opening and once with one, since a draft meets the
  // newer page differently in the two cases.
  test.each([null, 'First'])('a mood and a number go onto a newer page, and wipe none: over %s', async (first) => {
    if (first) await otherPhoneWrites(first)
    const page = await open()
    page.edit({ mood: 'calm', numbers: { ...page.state().numbers, sleep_hrs: '7' } })
    await otherPhoneWrites('A long page')
    // A number that is empty on this phone. The save below must not send that emptiness over the
    // 71.
    await me.client.from('journal_entries').update({ weight_kg: 71 }).eq('user_id', me.id)
    await page.close()
    const later = await open()
    expect([later.text(), later.state().mood, later.state().versions]).toEqual(['A long page', 'calm', 'one'])
    await otherPhoneWrites('A longer page')
    expect(await savePage(later)).not.toBeNull()
    // The casts bring the columns back as plain numbers, so that they can be compared with 7 and
    // 71.
    const numbers = 'select sleep_hrs::float, weight_kg::float, mood from journal_entries where user_id = $1'
    expect(await stored()).toBe('A longer page')
    expect(await operate(numbers, [me.id])).toEqual([{ sleep_hrs: 7, weight_kg: 71, mood: 'calm' }])
  })

  test('sharing, staff and a deletion are no other words', async () => {
    await otherPhoneWrites('First')
    const page = await open()
    page.type('First and second')
    await toggleShared(page)
    // Staff keep the day private from here on. The words are still saved, and the result says that
    // the page was kept private.
    await operate('insert into moderated_days select user_id, date from journal_entries where user_id = $1', [me.id])
    expect(await savePage(page)).toMatchObject({ keptPrivate: true })
    expect(await stored()).toBe('First and second')
    // With the row gone there are no unseen words to protect, so the next save makes a new page
    // and asks nothing.
    await me.client.from('journal_entries').delete().eq('user_id', me.id)
    page.type('Third')
    expect(await savePage(page)).not.toBeNull()
    expect(await stored()).toBe('Third')
  })

  test('a page with unseen words is not deleted', async () => {
    await otherPhoneWrites('First')
    const page = await open()
    await otherPhoneWrites('Second')
    // The person has seen First, but Second is what would be deleted. The refusal brings Second
    // onto the screen, and the same press works once it has been seen.
    expect(await deletePage(page)).toBe(false)
    expect([await stored(), page.text(), page.state().deleteMessage]).toEqual([
      'Second',
      'Second',
      "That didn't delete. Your page is still here. Try again.",
    ])
    expect(await deletePage(page)).toBe(true)
    expect(await stored()).toBeUndefined()
  })
})

test('why a page stayed private is known without another try to share it', async () => {
  const save = async (page: PageEditor, text: string) => {
    page.type(text)
    return savePage(page)
  }
  await otherPhoneWrites('First', { is_published: true })
  const page = await open()
  await otherPhoneWrites('First', { is_published: false })
  // The page was already private on the server before this save, hence wasPrivate.
  expect(await save(page, 'Second')).toMatchObject({ keptPrivate: true, wasPrivate: true })
  await otherPhoneWrites('Second', { is_published: true })
  const later = await open()
  // This time the page is still shared when the save begins, and the restriction is what makes it
  // private. So keptPrivate is true again, but wasPrivate is false.
  await operate("insert into user_restrictions (user_id, kind) values ($1, 'timeout')", [me.id])
  expect(await save(later, 'Third')).toMatchObject({ keptPrivate: true, wasPrivate: false })
  expect([await stored(), await isShared()]).toEqual(['Third', false])
})

test('a mood alone, and who may reply, are kept on the phone as well', async () => {
  await otherPhoneWrites('First', { is_published: true })
  const page = await open()
  // Only the choice of who may reply has changed. The draft must be kept for that alone, although
  // its text is the stored one.
  page.edit({ replies: 'off' })
  await page.close()
  const later = await open()
  expect([later.state().replies, later.text()]).toEqual(['off', 'First'])
  await savePage(later)
  later.edit({ mood: 'calm' })
  await later.close()
  await otherPhoneWrites('Second')
  const last = await open()
  // The newer text comes from the other phone, the mood from the draft, and the replies from the
  // save before.
  expect([last.text(), last.state().mood, last.state().replies]).toEqual(['Second', 'calm', 'off'])
})

test('a number that cannot be read, typed while the page is on its way, keeps it open', async () => {
  const page = await open()
  page.type('A walk.')
  globalThis.fetch = (input, init) => {
    // The second point makes the number unreadable. It is typed once the save has started, so a
    // check at the beginning alone would miss it.
    if (init?.method === 'POST') page.edit({ numbers: { ...page.state().numbers, weight_kg: '72.5.' } })
    return realFetch(input, init)
  }
  expect([await savePage(page), page.state().notice, page.state().numbers.weight_kg]).toEqual([
    null,
    expect.stringContaining('needs a number'),
    '72.5.',
  ])
  // An edit elsewhere leaves the notice standing, since the number is still wrong. Only correcting
  // the number takes it away.
  page.edit({ mood: 'calm' })
  expect(page.state().notice).not.toBeNull()
  page.edit({ numbers: { ...page.state().numbers, weight_kg: '72.5' } })
  expect(page.state().notice).toBeNull()
})

test('whoever wipes a shared page is asked to delete it: a save never leaves the old words there as if it had worked', async () => {
  await otherPhoneWrites('Where I live', { is_published: true })
  const page = await open()
  page.type('')
  // The save gives null and sets emptied, by which the screen can ask about deleting. The old
  // words are still stored and must not look as if they were gone.
  expect([await savePage(page), page.state().emptied, await stored()]).toEqual([null, true, 'Where I live'])
  expect([await deletePage(page), await stored()]).toEqual([true, undefined])

  // Wiped while it is on its way.
  page.revisit()
  await page.load()
  page.type('Where I live')
  globalThis.fetch = (input, init) => {
    // The words are sent and stored first, and the page is empty when the save looks again. That
    // has to end in the same question as above.
    if (init?.method === 'POST') page.type('')
    return realFetch(input, init)
  }
  expect([await savePage(page), page.state().emptied, await stored()]).toEqual([null, true, 'Where I live'])
})

test('on a line that never answers, nobody stands before a page or a save for long', async () => {
  const page = await open()
  page.type('Written')
  // Up to ten seconds pass at once; the half minute that a request may take at most doesn't.
  const later = setTimeout
  // Waits of more than 2 seconds and less than 10 shrink to 50 ms: one of 5000 ends almost at
  // once, one of 30,000 keeps its length. The real setTimeout is held in a variable, because
  // calling it by name in here would call the replacement again.
  jest
    .spyOn(globalThis, 'setTimeout')
    .mockImplementation(((act: () => void, ms = 0) => later(act, ms > 2000 && ms < 10_000 ? 50 : ms)) as never)
  let ended = 0
  // This request ends only when it is aborted. Without a signal it would stay open for good.
  globalThis.fetch = (_, init) =>
    new Promise((_done, fail) => {
      init?.signal?.addEventListener('abort', () => {
        ended += 1
        fail(new Error('aborted'))
      })
    })
  expect([await savePage(page), page.state().notice]).toEqual([null, NOT_SAVED])
  // Shows that requests were really broken off, not just left behind while the page went on.
  expect(ended).toBeGreaterThan(0)
  await page.load()
  expect([page.text(), page.state().source]).toEqual(['Written', 'none'])
}, 10_000)

test('who makes a page private without a connection has their next words read by nobody', async () => {
  await otherPhoneWrites('First', { is_published: true })
  const page = await open()
  // The press to make the page private doesn't reach the server, so the row is still public while
  // the next words are typed.
  globalThis.fetch = () => Promise.reject(new TypeError('Failed to fetch'))
  await toggleShared(page)
  expect(page.state().sharing).toBe('unknown')
  globalThis.fetch = realFetch
  page.type('A secret')
  expect(await savePage(page)).not.toBeNull()
  expect([await stored(), await isShared()]).toEqual(['A secret', false])
})

// One case gets an answer and the other gets none. In both, the request to make the page private
// changes nothing on the server.
test.each([
  ['was refused', () => Promise.resolve(new Response('{"message":"No"}', { status: 500 }))],
  ['got lost', () => Promise.reject(new TypeError('fetch failed'))],
])('what is written right after a press on "private" is read by nobody, though that %s', async (_, end) => {
  await otherPhoneWrites('First', { is_published: true })
  const page = await open()
  globalThis.fetch = async (input, init) => {
    // Only the request whose whole body is this change is stopped. The save of the words goes
    // through, and it alone has to make the page private.
    if (init?.body !== '{"is_published":false}') return realFetch(input, init)
    // Should the app end now, the next one knows.
    await page.keepDraft()
    // False and missing are both fine here; only a draft that says shared would let the words out
    // after a restart.
    expect((await readDraft<DiaryDraft>(diaryDraftKey(me.id, date)))?.shared).not.toBe(true)
    return end()
  }
  // Not awaited, so that the words are typed and saved while the press is still on its way.
  const pressed = toggleShared(page)
  page.type('A secret')
  const [saved] = await Promise.all([savePage(page), pressed])
  expect([saved?.written, await stored(), await isShared()]).toEqual([true, 'A secret', false])

  // The next press on the card tries the same again, and never shares.
  await otherPhoneWrites('A secret', { is_published: true })
  await page.load()
  await toggleShared(page)
  expect([page.state().shareMessage, page.state().isPublic]).toEqual([expect.stringMatching(/didn't change/), true])
  globalThis.fetch = realFetch
  // The press before failed to make the page private, so this one tries that again. Taken as a
  // plain switch, it could have shared the page.
  await toggleShared(page)
  expect([await isShared(), page.state().isPublic]).toEqual([false, false])
})

test('nor is what was written while nobody could tell who reads the page', async () => {
  await otherPhoneWrites('First', { is_published: true })
  const page = await open()
  loseConnection()
  await toggleShared(page)
  page.type('A secret')
  globalThis.fetch = realFetch
  // Press and save start together while the sharing is unknown. Whichever comes first, the new
  // words must end up private.
  await Promise.all([toggleShared(page), savePage(page)])
  expect([await stored(), await isShared()]).toEqual(['A secret', false])
})

describe('a tap shares what stands on the screen, and nothing else', () => {
  test('words that were taken off are gone before anybody reads the page', async () => {
    await otherPhoneWrites('I am angry with Bo. A walk.')
    const page = await open()
    page.type('A walk.')
    page.edit({ replies: 'off' })
    // The stored text still has the sentence that was taken off. Sharing therefore has to save the
    // screen's words first, which also ends the draft.
    await toggleShared(page)
    expect([await stored(), await isShared(), page.state().isPublic, await draft()]).toEqual([
      'A walk.',
      true,
      true,
      undefined,
    ])
  })

  test('what is typed after the tap waits for the next save', async () => {
    await otherPhoneWrites('I am angry with Bo. A walk.')
    const page = await open()
    page.type('A walk.')
    globalThis.fetch = (input, init) => {
      // Typed while the tap is saving the words, so after the person decided what to share.
      if (/content/.test(String(init?.body))) page.type('A walk. I may leave Tom.')
      return realFetch(input, init)
    }
    await toggleShared(page)
    expect([await stored(), await isShared(), page.text()]).toEqual(['A walk.', true, 'A walk. I may leave Tom.'])
    // The later sentence is on the screen and in the draft, but not in the page that others can
    // read.
    await page.keepDraft()
    expect(JSON.stringify(await draft())).toContain('leave Tom')
  })

  test.each([null, 'Tea.'])('a save under way ends first, with what was changed since: over %s', async (first) => {
    if (first) await otherPhoneWrites(first)
    const page = await open()
    page.type('I am angry with Bo. A walk.')
    let pressed: Promise<void> | undefined
    let firstRead: string | undefined
    globalThis.fetch = async (input, init) => {
      // Presses only once. The words are sent again after the change, and that request would match
      // as well.
      if (!pressed && /content/.test(String(init?.body))) {
        page.type('A walk.')
        pressed = toggleShared(page)
      }
      // Notes what is stored at the moment the page is about to become public. Checking only at
      // the end would miss old words that were readable for a short while.
      if (/"is_published":true/.test(String(init?.body))) firstRead ??= await stored()
      return realFetch(input, init)
    }
    expect(await savePage(page)).toMatchObject({ written: true })
    await pressed
    expect([firstRead, await stored(), await isShared()]).toEqual(['A walk.', 'A walk.', true])
  })

  test('what is typed after a tap during the first save is not shared', async () => {
    const page = await open()
    page.type('A walk.')
    let pressed: Promise<void> | undefined
    globalThis.fetch = (input, init) => {
      if (!pressed && /content/.test(String(init?.body))) {
        // The tap comes first and the new sentence right after it, both while the first save is
        // running. The save may take the sentence along, so the page stays private and the person
        // is told to tap again.
        pressed = toggleShared(page)
        page.type('A walk. I may leave Tom.')
      }
      return realFetch(input, init)
    }
    await savePage(page)
    await pressed
    expect([await isShared(), page.state().shareMessage]).toEqual([false, expect.stringContaining('Tap again')])
  })

  test('nothing is shared where they could not be saved', async () => {
    await otherPhoneWrites('I am angry with Bo. A walk.')
    const page = await open()
    page.type('A walk.')
    globalThis.fetch = async (input, init) => {
      // Only the words are refused.
      if (/content/.test(String(init?.body))) throw new TypeError('fetch failed')
      return realFetch(input, init)
    }
    await toggleShared(page)
    expect([await isShared(), page.state().shared, page.state().notice]).toEqual([false, false, NOT_SAVED])
  })

  // With nothing typed, only a mood is changed. In both cases the tap must first show the other
  // phone's sentence and share nothing.
  test.each(['', ' And cake.'])('what another phone has added is shown first, with %p typed here', async (typed) => {
    await otherPhoneWrites('A walk.')
    const page = await open()
    if (typed) page.type(`A walk.${typed}`)
    else page.edit({ mood: 'calm' })
    await otherPhoneWrites('A walk. Bo cried.')
    await toggleShared(page)
    expect([await isShared(), page.text()]).toEqual([false, 'A walk. Bo cried.'])
  })

  test('a photo of another phone, too, and the next tap shares it', async () => {
    await otherPhoneWrites('A walk.')
    const page = await open()
    const { data } = await me.client.from('journal_entries').select('id').eq('user_id', me.id).single()
    // Adds the photo's row directly, without changing a word of the page, so comparing the texts
    // wouldn't reveal it.
    await me.client.from('journal_media').insert({ entry_id: data?.id ?? '', url: `${me.id}/a.png` })
    await toggleShared(page)
    expect([await isShared(), page.state().photos.length]).toEqual([false, 1])
    await toggleShared(page)
    expect(await isShared()).toBe(true)
  })
})

describe('an answer got lost', () => {
  test('the screen says what is, once the page can be read', async () => {
    await otherPhoneWrites('First')
    const page = await open()
    // Only answers to PATCH are lost here. The page can still be read afterwards, which is how the
    // editor finds out that the sharing worked.
    loseAnswers('PATCH')
    await toggleShared(page)
    expect([page.state().shared, page.state().sharing, await isShared()]).toEqual([true, 'known', true])
    page.type('First and second')
    expect(await savePage(page)).not.toBeNull()
    loseAnswers('DELETE')
    // Here too the deletion counts as done although its answer was lost, because a look shows that
    // the page is gone.
    expect([await deletePage(page), await stored()]).toEqual([true, undefined])
  })

  test('and until then, that nobody knows', async () => {
    await otherPhoneWrites('First')
    const page = await open()
    // The four answers after the lost one are missing as well, so looking it up fails and the
    // state stays unknown.
    loseAnswers('PATCH', 4)
    await toggleShared(page)
    expect(page.state().sharing).toBe('unknown')
    globalThis.fetch = realFetch
    // The second tap settles the first and doesn't reverse it: the page had been shared already,
    // and it stays shared.
    await toggleShared(page)
    expect([page.state().shared, page.state().sharing, await isShared()]).toEqual([true, 'known', true])
    loseAnswers('DELETE', 2)
    expect(await deletePage(page)).toBe(false)
    expect(page.state().deleteMessage).toMatch(/can't tell/)
    globalThis.fetch = realFetch
    // The row went with the first attempt. Deleting what is already gone counts as success.
    expect(await deletePage(page)).toBe(true)
  })
})

test('a phone without room says so, and keeps the text on the screen', async () => {
  const page = await open()
  // Makes each write to the phone's storage fail, so the words exist only in the editor's memory.
  const full = jest.spyOn(store, 'set').mockRejectedValue(new Error('disk full'))
  page.type('No room')
  expect([await page.keepDraft(), page.state().unkept]).toEqual([false, true])
  loseConnection()
  await savePage(page)
  // The usual notice says that the writing is safe on this phone, which would be untrue here, so
  // another one takes its place.
  expect(page.state().notice).toMatch(/can't keep your writing right now/)
  expect(page.text()).toBe('No room')

  // The other phone's page doesn't push the only copy of these words away.
  globalThis.fetch = realFetch
  await otherPhoneWrites('Theirs')
  await savePage(page)
  // The other version is on the screen, yet unkept stays true: the typed words are still waiting
  // for a place.
  expect([page.text(), page.state().unkept]).toEqual(['Theirs', true])
  full.mockRestore()
  await page.close()
  // As soon as there is room again, closing the page writes the words that had been held in
  // memory, not the text on the screen.
  expect(await draft()).toBe('No room')
})

test('a second press saves nothing twice, and what is typed meanwhile is saved too', async () => {
  const page = await open()
  page.type('One')
  // Both are called before either can finish. The first does the work and goes on to the words
  // typed meanwhile; the second gives null.
  const [first, second] = [savePage(page), savePage(page)]
  page.type('One two')
  expect([await first, await second]).toEqual([expect.objectContaining({ written: true }), null])
  expect([await stored(), await draft()]).toEqual(['One two', undefined])
})

test('a page that was just made private or deleted is not brought back by a save', async () => {
  await otherPhoneWrites('First', { is_published: true })
  const page = await open()
  page.type('First and second')
  // Started together on a shared page. A save that sent the sharing it had read earlier would make
  // the page public again.
  await Promise.all([toggleShared(page), savePage(page)])
  const { data } = await me.client.from('journal_entries').select('is_published').eq('user_id', me.id)
  expect([await stored(), data]).toEqual(['First and second', [{ is_published: false }]])
  page.type('Third')
  // The save gives null here: sent after the deletion, its words would make the page anew.
  expect(await Promise.all([deletePage(page), savePage(page)])).toEqual([true, null])
  expect(await stored()).toBeUndefined()
})

test('signed out while writing: the text is there after signing in again', async () => {
  const page = await open()
  page.type('Before the door closed')
  await backend.auth.signOut({ scope: 'local' })
  // Closed without a session. The draft is kept under the person's id, so it is found after the
  // next sign-in.
  await page.close()
  await backend.auth.signInWithPassword(me)
  expect((await open()).text()).toBe('Before the door closed')
})

test('a number that the server refuses holds back no word', async () => {
  const page = await open()
  page.type('Words')
  page.edit({ numbers: { ...page.state().numbers, sleep_hrs: '7' } })
  // The rule names this person's id, so it refuses the number 7 for nobody else. Words and numbers
  // have to be saved apart for the words to get through.
  await operate(`alter table journal_entries add constraint test_only check (sleep_hrs <> 7 or user_id <> '${me.id}')`)
  expect(await savePage(page)).toBeNull()
  expect(page.state().notice).toBe('Your page is saved, but the day in numbers is not. Try again.')
  expect(await stored()).toBe('Words')
  await page.close()
  const later = await open()
  // The number comes back from the draft, and the stored words are known as this phone's own, so
  // there is nothing to choose.
  expect([later.text(), later.state().numbers.sleep_hrs, later.state().versions]).toEqual(['Words', '7', 'one'])
  // The rule belongs to the table and not to the person, so it has to be taken off again.
  await operate('alter table journal_entries drop constraint test_only')
  expect(await savePage(later)).not.toBeNull()
})

test('a photo outlives the app, and is shown once however often it is sent', async () => {
  const killed = await open()
  // The same picture twice, which still counts as two photos.
  await killed.addPhotos([pngUri, pngUri])
  await killed.keepDraft()
  const page = await open()
  expect(page.state().newPhotos).toHaveLength(2)
  let lost = 0
  globalThis.fetch = async (input, init) => {
    const answer = await realFetch(input, init)
    const isRow = /journal_media/.test(String(input)) && init?.method === 'POST'
    // The rows are stored, but the first two answers are lost. The editor has to take both photos
    // as not uploaded and send them again.
    if (isRow && lost++ < 2) throw new TypeError('fetch failed')
    return answer
  }
  expect(await savePage(page)).toBeNull()
  expect(page.state().notice).toBe('Your page is saved, but 2 photos did not upload. Tap Save to try again.')
  // Still the first of today, since the try before didn't finish. A page with photos alone has no
  // words.
  expect(await savePage(page)).toMatchObject({ isFirstOfToday: true, hasWords: false })
  const { data } = await me.client.from('journal_media').select('url, sort_order').eq('user_id', me.id)
  const files = await me.client.storage.from('journal-media').list(me.id)
  // Each photo was sent twice, yet there are two rows and two files, not four.
  expect([data?.length, files.data?.length]).toEqual([2, 2])

  // With one of them gone, the next still comes last.
  const [first, second] = page.state().photos
  if (first) await removePhoto(page, first)
  await page.addPhotos([pngUri])
  await savePage(page)
  const later = await open()
  // The photo that is left keeps place 1, and the new one gets 2. Counting the photos would have
  // given it 1 as well.
  expect(later.state().photos.map(({ id, place }) => [id === second?.id, place])).toEqual([
    [true, 1],
    [false, 2],
  ])
})

test('killed during the upload, a page shows each photo once and can be saved', async () => {
  const page = await open()
  await page.addPhotos([pngUri, pngUri])
  await page.keepDraft()
  // Read before the save, which ends the draft. Written back below, it gives the state of an app
  // that died after the upload but before it could forget the photos.
  const before = await readDraft<DiaryDraft>(diaryDraftKey(me.id, date))
  await savePage(page)
  // The draft of that moment, one photo gone from the phone since.
  await writeDraft(diaryDraftKey(me.id, date), {
    ...before,
    photos: [
      ...(before?.photos ?? []),
      { id: '00000000-0000-4000-8000-000000000000', uri: 'wendlow-files:///gone.png' },
    ],
  })
  const later = await open()
  // The draft lists three photos. Two are found among the stored ones by their id and dropped from
  // the new ones, which leaves the one whose file is gone.
  expect([later.state().photos.length, later.state().newPhotos.length]).toEqual([2, 1])
  // A photo whose file no longer exists must not hold the page back. After the save it is off the
  // list.
  expect(await savePage(later)).not.toBeNull()
  expect([later.state().photos.length, later.state().newPhotos.length]).toEqual([2, 0])
})

test('a page that waited is sent over what it knew, and held before other words', async () => {
  // The outbox hands each waiting entry to the sender registered for its kind, so this has to come
  // before the first flush.
  registerSender('diary_page', sendPage)
  const numbers = { weight_kg: 72.5, sleep_at: '23:30' }
  // Builds what the outbox holds for a page. All numbers start as null and the two given ones are
  // laid over them, so no field is missing.
  const data = (content: string, base: string | null) => ({
    page: { content: textToHtml(content), mood: null, is_published: false, comment_mode: 'both' as const },
    numbers: {
      ...Object.fromEntries(Object.keys(openPage(me.id, date).state().numbers).map((k) => [k, null])),
      ...numbers,
    },
    base,
    photos: [pngUri],
  })
  // Queues, sends, and tells what is left: an empty list means that the page was sent, held that
  // it waits for the person's choice.
  const send = async (content: string, base: string | null) => {
    await queuePage(me.id, date, data(content, base) as never)
    await flushOutbox(me.id)
    return (await outboxOf(me.id)).map(({ held }) => (held ? 'held' : 'waits'))
  }
  expect([await send('Queued', 'unknown'), await stored()]).toEqual([[], 'Queued'])
  // The same once more, as after a lost answer.
  expect(await send('Queued', 'unknown')).toEqual([])
  // A base of null says that no page was known when this was written. The server has Queued by
  // now, so the entry is held and nothing is replaced.
  expect([await send('Other words', null), await stored()]).toEqual([['held'], 'Queued'])

  const page = await open()
  expect([page.text(), page.state().versions]).toEqual(['Queued', 'open'])
  page.takePhoneVersion()
  // There was no draft, so the phone's version is made from the waiting entry, numbers included.
  expect([page.text(), page.state().numbers.sleep_at]).toEqual(['Other words', '23:30'])
  await savePage(page)
  // Saving the chosen version also clears the held entry, or it would bring up the same question
  // again.
  expect([await stored(), await outboxOf(me.id)]).toEqual(['Other words', []])
})

test('what is taken back after the page was closed and opened again shows there', async () => {
  await otherPhoneWrites('First')
  // Watches the toast, because the undo is handed to it and can't be reached from the page.
  const shown = jest.spyOn(toast, 'show')
  const visit = async () => {
    const page = pageOf(me.id, date)
    const close = showPage(page)
    while (!page.state().loaded) await new Promise((done) => setTimeout(done, 10))
    return { page, close }
  }
  const first = await visit()
  await toggleShared(first.page)
  await first.close()
  const again = await visit()
  expect(again.page.state().isPublic).toBe(true)
  // This undo was made by the first visit, which is closed by now. It has to change the server and
  // also the page that is on the screen at this moment.
  await shown.mock.lastCall?.[0].undo?.()
  expect([await isShared(), again.page.state().isPublic]).toEqual([false, false])
  await again.close()
})
