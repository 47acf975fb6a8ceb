import { changed, type TableName, tellNow } from './changed'
import { makeLoader } from './loads'
import { beforeLeaving, endingWith, isBehind, keptUntilRead, nextIsRead, type Page, show } from './pages'

const settle = () => new Promise((done) => setImmediate(done))

/** A page that shows what a server holds, which answers when the test says so. */
async function openPage(key: string, tabs = { open: 'a' }, table: TableName = 'todos') {
  const stored: string[] = []
  const answers: (() => void)[] = []
  const loader = makeLoader<string[]>()
  loader.want(key, () => {
    const rows = [...stored]
    return new Promise((done) => answers.push(() => done(rows)))
  }, [table])
  // The app's first page is on the screen before the router knows its tabs.
  let isKnown = false
  const page: Page = {
    getState: () =>
      isKnown ? { type: 'tab', routes: [{ key: 'a' }, { key: 'b' }], index: tabs.open === 'a' ? 0 : 1 } : undefined,
  }
  const leave = show(loader, page, 'a')
  isKnown = true
  const answer = async () => {
    await settle()
    for (const one of answers.splice(0)) one()
    await settle()
  }
  await answer()
  const write = async (row: string) => {
    stored.push(row)
    changed(table)
  }
  return { loader, page, leave, answer, write, asked: () => answers.length }
}

/** Whether it is over by now. */
function watched(work: Promise<unknown>) {
  const seen = { isOver: false }
  void work.then(() => {
    seen.isOver = true
  })
  return seen
}

test('a sheet closes once the page under it shows what was saved there', async () => {
  const { loader, leave, answer, write } = await openPage('under a sheet')
  await write('milk')
  const closing = watched(nextIsRead('close'))
  await settle()
  expect([closing.isOver, isBehind('todos'), isBehind('habits')]).toEqual([false, true, false])
  await answer()
  expect([closing.isOver, isBehind('todos')]).toEqual([true, false])
  expect(loader.state().data).toEqual(['milk'])
  leave(true)
})

test('nothing is waited for that has to do with something else', async () => {
  const list = await openPage('a list')
  const other = await openPage('a slow card', undefined, 'habits')
  void other.loader.reload()
  await list.write('milk')
  const closing = watched(nextIsRead('close'))
  await list.answer()
  expect([closing.isOver, other.asked()]).toEqual([true, 1])
  for (const { leave } of [list, other]) leave(true)
})

test('a page is left once the one below shows what was saved, not for a page of another tab', async () => {
  const below = await openPage('below')
  below.leave(false)
  await settle()
  await below.write('bread')
  const leaving = watched(nextIsRead('leave'))
  await settle()
  expect(leaving.isOver).toBe(false)
  await below.answer()
  expect(leaving.isOver).toBe(true)
  // Back there, nothing is asked again.
  const away = show(below.loader, below.page, 'a')
  await settle()
  expect([below.loader.state().data, below.asked()]).toEqual([['bread'], 0])
  away(true)

  const tabs = { open: 'a' }
  const other = await openPage('another tab', tabs)
  other.leave(false)
  tabs.open = 'b'
  await settle()
  await other.write('salt')
  const now = watched(nextIsRead('leave'))
  await settle()
  expect([now.isOver, other.asked()]).toEqual([true, 0])
})

test('a page that a press leaves hears nothing of what is deleted there, unless the press fails', async () => {
  const { leave, write, asked } = await openPage('about to be left')
  const asks = await beforeLeaving(async () => {
    await write('gone')
    tellNow()
    await settle()
    return asked()
  })
  expect(asks).toBe(0)
  await new Promise((done) => setTimeout(done, 5))
  expect(asked()).toBe(1)
  leave(true)
})

test("a form's words stay until the page shows them, where it is saved by the press that closes it", async () => {
  const { leave, answer, write } = await openPage('a form')
  const save = endingWith('close', () => keptUntilRead(write))
  const saving = watched(save('eggs'))
  await settle()
  expect(saving.isOver).toBe(false)
  await answer()
  expect(saving.isOver).toBe(true)
  const elsewhere = watched(keptUntilRead(write)('rice'))
  await settle()
  expect(elsewhere.isOver).toBe(true)
  leave(true)
})
