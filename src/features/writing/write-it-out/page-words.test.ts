/*
 * Follows a page from its first word until it is kept or let go, and checks the timer's rules. A
 * second `openPage` for the same person and mode plays the app being started again, since both
 * share one draft on the phone. Lost answers are played by a replaced `fetch`, and the rows in the
 * table then show what really arrived.
 */
import { backend } from '@/core/data/backend'
import { isoDay } from '@/core/days'
import { store } from '@/platform/store'
import { newPerson } from '../../../../backend/testing'
import { hardDayDraftKey, offerDoneOn } from '../hard-day/hard-day-store'
import { openPage } from './page-words'
import { stillRunning, timeLeft } from './timer-rules'

const MINUTE = 60_000

/**
 * Signs in the shared `backend`, through which the page writes, while `pieces` reads the table
 * through the person's own client and anew at each call.
 */
async function someone() {
  const me = await newPerson()
  await backend.auth.signInWithPassword(me)
  const pieces = async () =>
    (
      await me.client
        .from('writing_pieces')
        .select('kind, body, visibility, hard_day, unsent, unsent_to, sealed')
        .eq('user_id', me.id)
    ).data
  return { uid: me.id, pieces }
}

/** The next request is done, and its answer never comes. */
function loseAnswer() {
  // Taken before the spy is set, or the replacement would call itself without end.
  const real = global.fetch
  const lost = jest.spyOn(global, 'fetch').mockImplementation(async (...request) => {
    await real(...request)
    throw new TypeError('Network request failed')
  })
  // Until this is called every request fails, also those of `pieces`.
  return () => lost.mockRestore()
}

test('the time begins with the first word and only tells how it stands', () => {
  expect(timeLeft(null, 0).pct).toBe(0)
  // A start later than the clock counts as no time gone, so all 15 minutes are left.
  expect(timeLeft(5, 0).line).toBe('About 15 minutes left')
  // 14 whole minutes are gone, which leaves 1; 14.5 of 15 is 96.7 per cent, rounded to 97.
  expect(timeLeft(0, 14.5 * MINUTE)).toEqual({ line: 'About 1 minute left', pct: 97 })
  expect(timeLeft(0, 40 * MINUTE)).toEqual({ line: 'That is fifteen minutes. Stop here, or keep going.', pct: 100 })
  // The limit itself is out: 119 minutes are under 120 and give back the start, 1; exactly 120
  // give null.
  expect([119, 120].map((minutes) => stillRunning(1, 1 + minutes * MINUTE))).toEqual([1, null])
})

test('words outlast the app, and what is let go leaves nothing on the phone', async () => {
  const { uid, pieces } = await someone()
  const page = openPage(uid, 'out')
  await page.open()
  page.typeBody('  ')
  expect(page.state().startedAt).toBeNull()
  page.typeBody('It was too much today.')
  await page.keepCopy()

  const later = openPage(uid, 'out')
  await later.open()
  expect(later.body()).toBe('It was too much today.')
  expect(later.state().startedAt).toBe(page.state().startedAt)
  expect(await later.finish()).toBe(false)

  // Fails once. The page must keep its words and be free again, so that the second try can work.
  const stuck = jest.spyOn(store, 'remove').mockRejectedValueOnce(new Error('busy'))
  expect(await later.letGo()).toBe(false)
  expect(later.state().error).toBe('Could not clear it from this phone. Try again.')
  stuck.mockRestore()
  expect(await later.letGo()).toBe(true)
  // A blank page makes no draft, so even a change and a copy after letting go must not bring the
  // key back.
  later.typeBody('')
  await later.keepCopy()
  expect((await store.keys()).filter((key) => key.includes(uid))).toEqual([expect.stringContaining('offer')])
  expect(await offerDoneOn(uid)).toBe(isoDay(new Date()))
  expect(await pieces()).toEqual([])
})

test('words whose answer got lost stand in Writing once, and nothing that comes after touches them', async () => {
  const { uid, pieces } = await someone()
  // Sorted because the query asks for no order.
  const bodies = async () => (await pieces())?.map(({ body }) => body).sort()
  const open = async () => {
    const page = openPage(uid, 'unsent')
    await page.open()
    return page
  }
  /** Says that they couldn't be kept. The app is closed then. */
  const write = async (body: string) => {
    const page = await open()
    // 120 letters and spaces after the leading one. Trimmed, cut to 80 and trimmed again, 20 times
    // "Ann" remain, as the row below expects.
    page.typeTo(` ${'Ann '.repeat(30)}`)
    page.typeBody(body)
    await page.finish()
    const find = loseAnswer()
    await page.keep('seal')
    find()
    expect(page.state()).toMatchObject({
      phase: 'choosing',
      busy: null,
      error: expect.stringMatching(/^Could not keep/),
    })
    return page
  }
  // The same page still knows the id and the mark of what it sent, so it finds the row and deletes
  // it.
  expect(await (await write('Never mind.')).letGo()).toBe(true)
  expect(await bodies()).toEqual([])

  await write('Dear Ann,')
  // Opening finds the same words in the table, drops the phone's copy and forgets the id. Letting
  // the next letter go therefore can't reach this one.
  const next = await open()
  expect(next.body()).toBe('')
  next.typeBody('Dear Ben,')
  expect(await next.letGo()).toBe(true)
  expect(await pieces()).toEqual([
    {
      kind: 'letter',
      body: 'Dear Ann,',
      visibility: 'private',
      hard_day: false,
      unsent: true,
      unsent_to: 'Ann '.repeat(20).trim(),
      sealed: true,
    },
  ])

  // Written on after that, and opened again where nobody can say what has arrived.
  const more = await write('Dear Cleo,')
  more.typeBody('Dear Cleo, again')
  await more.keepCopy()
  // With the look-up lost, the page can't tell whether "Dear Cleo," arrived. The new text has
  // another mark than the one sent, so it gets an id of its own and both rows stand.
  const find = loseAnswer()
  const offline = await open()
  find()
  expect(offline.body()).toBe('Dear Cleo, again')
  await offline.keep('keep')
  expect(offline.state()).toMatchObject({ phase: 'done', error: null })
  expect(await bodies()).toEqual(['Dear Ann,', 'Dear Cleo,', 'Dear Cleo, again'])
  expect(await store.get(hardDayDraftKey(uid, 'unsent'))).toBeNull()

  // As it stands, and let go before anybody has heard that it is in Writing.
  await write('Dear Dan,')
  const findLate = loseAnswer()
  const late = await open()
  findLate()
  // The body has to be read first, as letting go empties it. The row stays: it was sent on an
  // earlier visit, so only the phone's copy goes.
  expect([late.body(), await late.letGo()]).toEqual(['Dear Dan,', true])
  expect(await bodies()).toContain('Dear Dan,')
})
