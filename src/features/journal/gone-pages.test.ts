/*
 * Checks which days `isPageGone` takes for gone after lists were read and a page was deleted,
 * asked with different read times.
 */
import { isPageGone, noteListed, notePageGone, readGonePages } from './gone-pages'

test('a page that a newer list no longer has is gone, also for what was kept before it', async () => {
  const pages = ['2026-03-05', '2026-03-03'].map((date) => ({ date }))
  await noteListed('ann', 'today', { pages, hasMore: true, read: 100 })
  const gone = await readGonePages('ann')
  const goneFor = (date: string, read?: number) => isPageGone(gone, date, read)
  // The list read at 100 goes back to 2026-03-03 and lacks the 4th. A copy read at 50 is older
  // than that, and one without a time counts as read at 0.
  expect([goneFor('2026-03-04', 50), goneFor('2026-03-04'), goneFor('2026-03-05', 50)]).toEqual([true, true, false])
  // Written since, or further back than the list goes.
  expect([goneFor('2026-03-04', 150), goneFor('2026-03-01', 50)]).toEqual([false, false])

  await noteListed('ann', 'journal', { pages: [], hasMore: false, read: 120 })
  await notePageGone('ann', '2026-02-01')
  const later = await readGonePages('ann')
  expect([isPageGone(later, '2026-03-01', 110), isPageGone(later, '2026-02-01', Date.now() - 1000)]).toEqual([
    true,
    true,
  ])
})
