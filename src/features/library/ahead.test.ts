/** @jest-environment jsdom */
import { act, createElement } from 'react'
import { allWithAhead, useChangesAhead, whileWriting, withAhead, withStored } from './ahead'
import type { LibraryItem } from './item-rules'

const { createRoot } = require('react-dom/client')

/**
 * The cast lets three fields pass for a whole item. `labels` must be a real array, as a change
 * further down spreads it.
 */
const thing = (rating: number) => ({ id: 'dune', rating, labels: [] as string[] }) as LibraryItem
type Shown = { rating: number; askedAt: number }
/**
 * `Page` sets this on each render, so a test can compare what is stored with the text shown, which
 * also has what is still on its way.
 */
let stored: number | null
function Page({ rating, askedAt }: Shown) {
  const changes = useChangesAhead()
  const loaded = { value: thing(rating), askedAt }
  stored = withStored(changes, loaded).rating
  const { rating: shown, labels } = withAhead(changes, loaded)
  return `${shown} ${labels}`
}
/**
 * No change is made to 'emma', so its 1 must stay as it is beside the changed thing.
 */
function Shelf({ rating, askedAt }: Shown) {
  const other = { ...thing(1), id: 'emma' }
  return allWithAhead(useChangesAhead(), [thing(rating), other], askedAt)
    .map((item) => item.rating)
    .join()
}

test('changes show at once, outlast their page and older loads, and each is taken back alone', async () => {
  Object.assign(globalThis, { IS_REACT_ACT_ENVIRONMENT: true })
  const open = (screen: typeof Page) => {
    const page = document.createElement('div')
    const root = createRoot(page)
    const load = async (rating: number, askedAt: number) => {
      await act(async () => root.render(createElement(screen, { rating, askedAt })))
      return page.textContent
    }
    return { load, text: () => page.textContent, leave: () => act(() => root.unmount()) }
  }
  // Starts a write and leaves it open. `whileWriting` isn't awaited, as it settles only once the
  // returned function is called with the answer.
  const write = async (show: (now: LibraryItem) => LibraryItem) => {
    let answer = (_done: boolean) => {}
    await act(async () => {
      void whileWriting('dune', show, () => new Promise((done) => (answer = done)))
    })
    return (done: boolean) => act(async () => answer(done))
  }
  const first = open(Page)
  await first.load(1, 0)
  const rated = await write((now) => ({ ...now, rating: 4 }))
  expect(first.text()).toBe('4 ')
  first.leave()

  // Both open after the first page has left, and load the old 1 again: the change has to come from
  // the module, not from a component.
  const [page, shelf] = [open(Page), open(Shelf)]
  expect([await page.load(1, 0), await shelf.load(1, 0)]).toEqual(['4 ', '4,1'])
  const labelled = await write((now) => ({ ...now, labels: [...now.labels, 'slow'] }))
  expect([page.text(), stored]).toEqual(['4 slow', 1])
  await rated(true)
  expect(stored).toBe(4)
  await labelled(false)
  expect(page.text()).toBe('4 ')
  // Asked before the rating had arrived, and after it.
  expect(await page.load(1, Date.now() - 5000)).toBe('4 ')
  // The page's load was asked for after the rating arrived, so its 3 stands; the shelf's dates
  // from 0 and still gets the 4 on top.
  expect([await page.load(3, Date.now() + 5000), shelf.text()]).toEqual(['3 ', '4,1'])
  page.leave()
  shelf.leave()
})
