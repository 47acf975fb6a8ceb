import { keepCopy } from '@/core/data/copies'
import { isoDay, shiftDay } from '@/core/days'
import { noteListed, notePageGone, readGonePages } from './gone-pages'
import { type KeptPage, newestOf, pagesKeptSince, withKept } from './kept-pages'
import { type DiaryCopy, numbersAsText } from './page-store'

const today = isoDay(new Date())
const [yesterday, before] = [shiftDay(today, -1), shiftDay(today, -2)]
const DAY_MS = 86_400_000
const moment = () => new Promise((done) => setTimeout(done, 5))

async function save(uid: string, date: string, content: string) {
  const page: DiaryCopy = {
    id: date,
    content,
    mood: null,
    is_published: false,
    comment_mode: 'both',
    updated_at: null,
    metrics: numbersAsText(null),
  }
  await keepCopy(uid, `diary:${date}`, page, { name: 'diary', keep: 14 })
}

/** What a list that was read then shows, with what the phone knows. */
async function shown(uid: string, read: number, dates: string[]) {
  const pages = dates.map((date) => ({ date, says: 'old' }))
  const [kept, gone] = [await pagesKeptSince(uid, read), await readGonePages(uid)]
  const list = withKept({ pages, hasMore: false, read }, kept, gone, ({ date, page }) => ({ date, says: page.content }))
  return list.map(
    ({ date, says }) => `${date === today ? 'today' : date === yesterday ? 'yesterday' : 'before'}: ${says}`,
  )
}

test('a page that was saved after a list had been read stands on it, and none that was deleted since', async () => {
  await save('ann', before, 'Rain')
  const read = Date.now()
  await moment()
  await save('ann', yesterday, 'Wind')
  await save('ann', today, 'Sun')
  expect(await shown('ann', read, [yesterday, before])).toEqual(['today: Sun', 'yesterday: Wind', 'before: old'])
  await notePageGone('ann', today)
  expect(await shown('ann', read, [yesterday, before])).toEqual(['yesterday: Wind', 'before: old'])
})

test('of a day that was saved here and read since, the newest stands, once', () => {
  const at = (date: string, at: number) => ({ date, at }) as KeptPage
  const saved = [at(today, 5), at(yesterday, 5)]
  expect(newestOf(saved, [at(today, 7), at(yesterday, 4), at(before, 1)])).toEqual([
    at(yesterday, 5),
    at(today, 7),
    at(before, 1),
  ])
})

test('a clock that was ahead once hides nothing that is written later', async () => {
  const clock = jest.spyOn(Date, 'now').mockReturnValue(Date.now() + DAY_MS)
  await noteListed('ben', 'journal', { pages: [{ date: before }], hasMore: false, read: Date.now() })
  await notePageGone('ben', today)
  const ahead = Date.now()
  clock.mockRestore()
  const read = Date.now()
  await moment()
  await save('ben', yesterday, 'Wind')
  expect(await shown('ben', read, [before])).toEqual(['yesterday: Wind', 'before: old'])
  expect(await shown('ben', ahead, [before])).toEqual(['yesterday: Wind', 'before: old'])

  // Written anew, and on the list by now.
  await noteListed('ben', 'today', {
    pages: [today, yesterday, before].map((date) => ({ date })),
    hasMore: false,
    read,
  })
  await save('ben', today, 'Sun')
  expect(await shown('ben', read, [before])).toEqual(['today: Sun', 'yesterday: Wind', 'before: old'])
})
