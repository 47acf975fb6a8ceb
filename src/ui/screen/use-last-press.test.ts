/** @jest-environment jsdom */
import { act, createElement } from 'react'

const { createRoot } = require('react-dom/client')
// What draws the notes asks for both as soon as it is read, and jsdom has neither.
Object.assign(window, { matchMedia: () => ({ matches: false }) })
Object.assign(document, { adoptedStyleSheets: [] })
const { toast } = require('../motion/toast') as typeof import('../motion/toast')
const { useLastPress } = require('./use-last-press') as typeof import('./use-last-press')

const told: unknown[] = []
let rows: ReturnType<typeof useLastPress<boolean>>
function List() {
  rows = useLastPress<boolean>('rows', { failed: 'Not saved.', stored: (...heard) => told.push(heard) })
  return ['a', 'b'].map((id) => `${id}: ${rows.errorOf(id) ?? 'fine'}`).join(', ')
}

test('each row says why its own last press was not saved, until it is pressed again', async () => {
  Object.assign(globalThis, { IS_REACT_ACT_ENVIRONMENT: true })
  const page = document.createElement('div')
  const root = createRoot(page)
  act(() => root.render(createElement(List)))
  const press = (id: string, to: boolean, ...answers: (boolean | string)[]) =>
    rows.press(id, !to, to, async () => answers.shift() ?? true)

  await act(async () => void (await press('a', true, false)))
  await act(async () => void (await press('b', true)))
  expect(page.textContent).toBe('a: Not saved., b: fine')
  await act(async () => void (await press('b', false, 'You have left the team.')))
  await act(async () => void (await press('a', true)))
  expect(page.textContent).toBe('a: fine, b: You have left the team.')

  // One that failed while the next one waited is over as soon as that is saved.
  await act(async () => void (await Promise.all([press('b', true, false, true), press('b', false)])))
  expect(page.textContent).toBe('a: fine, b: fine')

  // A list that is read between two writes tells of the first one.
  let answer = (_saved: boolean) => {}
  const first = new Promise<boolean>((done) => {
    answer = done
  })
  await act(async () => {
    void rows.press('a', false, true, (to) => (to ? first : Promise.resolve(true)))
    void press('a', false)
  })
  expect([rows.shown('a', true), rows.shown('b', true)]).toEqual([false, true])
  await act(async () => answer(true))
  expect(rows.shown('a', true)).toBe(true)

  // Nobody reads it on a page that was left: a note says it there.
  const note = jest.spyOn(toast, 'show').mockReturnValue(undefined as never)
  const answered = new Promise<boolean>((done) => {
    answer = done
  })
  act(() => void rows.press('a', true, false, () => answered))
  act(() => root.unmount())
  await act(async () => answer(false))
  expect(note.mock.calls).toEqual([[{ text: 'Not saved.' }]])
})

test('whoever leaves and comes back finds the last press there, and the next one counts', async () => {
  Object.assign(globalThis, { IS_REACT_ACT_ENVIRONMENT: true })
  const answers: (() => void)[] = []
  const written: boolean[] = []
  const write = (to: boolean) => {
    written.push(to)
    return new Promise<boolean>((done) => answers.push(() => done(true)))
  }
  const open = () => {
    const root = createRoot(document.createElement('div'))
    act(() => root.render(createElement(List)))
    return root
  }
  const first = open()
  act(() => {
    void rows.press('c', false, true, write)
    void rows.press('c', true, false, write)
  })
  act(() => first.unmount())
  told.length = 0

  open()
  expect(rows.shown('c', true)).toBe(false)
  let ended: Promise<boolean | undefined> = Promise.resolve(undefined)
  act(() => {
    ended = rows.press('c', false, true, write)
  })
  await act(async () => answers[0]?.())
  // It went first already, and is what was pressed last.
  expect([written, told, await ended]).toEqual([[true], [['c', true]], true])
})
