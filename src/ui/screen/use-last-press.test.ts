/** @jest-environment jsdom */
import { act, createElement } from 'react'

let mockIsFocused = true
const mockScreen = { isFocused: () => mockIsFocused }
jest.mock('expo-router', () => ({ useNavigation: () => mockScreen }))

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
  // One that was read on an earlier visit doesn't know of the press, unless that was later: the row may have changed in another way.
  const readAt = (later: number) => new Date(Date.now() + later).toISOString()
  expect([rows.shown('a', true, readAt(-60_000)), rows.shown('a', true, readAt(60_000))]).toEqual([false, true])

  // Nobody reads it on a page that lies below another, or was left: a note says it there.
  const note = jest.spyOn(toast, 'show').mockReturnValue(undefined as never)
  mockIsFocused = false
  await act(async () => void (await press('a', true, false)))
  mockIsFocused = true
  const answered = new Promise<boolean>((done) => {
    answer = done
  })
  act(() => void rows.press('a', true, false, () => answered))
  act(() => root.unmount())
  await act(async () => answer(false))
  expect(note.mock.calls).toEqual([[{ text: 'Not saved.' }], [{ text: 'Not saved.' }]])

  // Whoever signs in next has pressed nothing.
  const leave = async () => {
    toast.leave()
    return false
  }
  await act(async () => void (await rows.press('a', true, false, leave)))
  expect(note).toHaveBeenCalledTimes(2)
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
  // It went first already, and is what was pressed last. Also the list that was left hears of it.
  const toldOnce = ['c', true]
  expect([written, told, await ended]).toEqual([[true], [toldOnce, toldOnce], true])
})

const lists: (typeof rows)[] = []
function One({ at }: { at: number }) {
  lists[at] = useLastPress<boolean>('circles')
  return null
}

test('lists that are drawn at once share what is pressed, also for whoever comes back to them', async () => {
  Object.assign(globalThis, { IS_REACT_ACT_ENVIRONMENT: true })
  const open = () => {
    const root = createRoot(document.createElement('div'))
    act(() => root.render([0, 1].map((at) => createElement(One, { key: at, at }))))
    return root
  }
  const written: string[] = []
  const answers: (() => void)[] = []
  const press = (at: number, id: string, to: boolean) =>
    lists[at]?.press(id, !to, to, (next) => {
      written.push(`${id} ${next}`)
      return new Promise<boolean>((done) => answers.push(() => done(true)))
    })
  const first = open()
  act(() => {
    void press(0, 'a', true)
    void press(1, 'b', true)
  })
  expect([lists[0]?.shown('b', false), lists[1]?.shown('a', false)]).toEqual([true, true])
  act(() => first.unmount())
  open()
  act(() => void press(1, 'a', false))
  expect([lists[0]?.shown('a', true), lists[0]?.shown('b', false), written]).toEqual([
    false,
    true,
    ['a true', 'b true'],
  ])
  await act(async () => answers[0]?.())
  expect(written).toEqual(['a true', 'b true', 'a false'])
})

test('what failed after its list was left is said in a note, whatever stood below that all along', async () => {
  Object.assign(globalThis, { IS_REACT_ACT_ENVIRONMENT: true })
  const note = jest.spyOn(toast, 'show').mockReturnValue(undefined as never)
  note.mockClear()
  const open = () => {
    const page = document.createElement('div')
    const root = createRoot(page)
    act(() => root.render(createElement(List)))
    return { page, root }
  }
  const today = open()
  const all = open()
  let answer = (_saved: boolean) => {}
  const fail = () => new Promise<boolean>((done) => (answer = done))
  act(() => void rows.press('b', false, true, fail))
  act(() => all.root.unmount())
  await act(async () => answer(false))
  expect(note.mock.calls).toEqual([[{ text: 'Not saved.' }]])

  // Whoever came back reads it there.
  note.mockClear()
  const again = open()
  act(() => void rows.press('b', false, true, fail))
  act(() => again.root.unmount())
  const back = open()
  await act(async () => answer(false))
  expect([note.mock.calls, back.page.textContent]).toEqual([[], 'a: fine, b: Not saved.'])
  act(() => today.root.unmount())
})
