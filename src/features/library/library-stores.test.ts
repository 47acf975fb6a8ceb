import type { Answer } from '@/core/data/answer'
import { backend } from '@/core/data/backend'
import { failureWords } from '@/core/data/failure-words'
import { uuidv4 } from '@/core/ids'
import { newPerson, type Person } from '../../../backend/testing'
import {
  addItem,
  changeItem,
  changeItemList,
  changeNote,
  changeProgress,
  loadItem,
  loadItems,
  type NewItem,
  removeItem,
} from './items-store'
import { addQuote, deleteQuote, loadItemQuotes, loadMyQuotes } from './lines/quotes-store'
import { loadMoves, loadStory, moveItem, undoMove } from './moves-store'
import { libraryWords } from './save-words'
import { withTag } from './tag-rules'
import { reordered } from './up-next/up-next-rules'
import { changeUpNext, loadUpNext } from './up-next/up-next-store'

const today = '2026-03-01'
let me: Person

async function signIn() {
  const person = await newPerson()
  await backend.auth.signInWithPassword(person)
  return person
}

beforeEach(async () => {
  me = await signIn()
})

function must<T>(answer: Answer<T>): T {
  if (answer.state !== 'ready') throw new Error(JSON.stringify(answer))
  return answer.value
}

const shelve = async (title: string, more: Partial<NewItem> = {}) =>
  must(await addItem(me.id, { niche: 'books', title, status: 'planned', ...more }, { id: uuidv4(), today }))
const titles = async () => must(await loadItems(me.id)).map(({ title }) => title)

/** The next write arrives, but its answer doesn't. */
function loseNextAnswer() {
  const real = globalThis.fetch
  globalThis.fetch = async (input, init) => {
    const answer = await real(input, init)
    if (/^(GET|HEAD)$/.test(init?.method ?? 'GET')) return answer
    globalThis.fetch = real
    throw new TypeError('fetch failed')
  }
}

test('a thing of a catalogue is one thing, however often and wherever it is added', async () => {
  const found = { external_source: 'openlibrary', external_id: 'OL1', creator: 'x'.repeat(300) }
  const dune = await shelve('Dune', found)
  must(await moveItem(me.id, dune, 'done', today))
  expect(await shelve('Dune', found)).toMatchObject({ id: dune.id, status: 'done' })
  expect(await titles()).toEqual(['Dune'])
  expect(must(await loadStory(dune.id)).map(({ to_status }) => to_status)).toEqual(['planned', 'done'])
  // Added from another phone's form, with words of its own.
  expect(await shelve('Dune', { ...found, note: 'Sand.' })).toMatchObject({ status: 'done', note: 'Sand.' })
  expect((await shelve('Dune', { ...found, note: 'Worms.' })).note).toBe('Sand.\n\nWorms.')
})

test('after a lost answer the newer words of a form hold', async () => {
  const first: NewItem = {
    ...{ niche: 'books', title: 'Dune', external_source: 'openlibrary', external_id: 'OL1', year: 20155 },
    ...{ status: 'doing', started_on: today, note: 'Sand.' },
  }
  const adding = { id: uuidv4(), today }
  loseNextAnswer()
  expect(await addItem(me.id, first, adding)).toMatchObject({ why: 'offline' })
  const item: NewItem = { ...first, status: 'done', started_on: null, finished_on: today, note: 'Worms.' }
  const stored = must(await addItem(me.id, item, { ...adding, tried: first }))
  expect(stored).toMatchObject({ status: 'done', started_on: null, finished_on: today, note: 'Worms.', year: null })
  expect(must(await loadStory(stored.id)).map(({ to_status }) => to_status)).toEqual(['done'])
})

test('the shelves show what was added, changed and taken off since, and keep the records of all else', async () => {
  const [a, b] = [await shelve('A'), await shelve('B')]
  const before = must(await loadItems(me.id))
  expect(before.map(({ title }) => title)).toEqual(['B', 'A'])
  await changeItem(a.id, { rating: 4 })
  await shelve('C')
  const after = must(await loadItems(me.id))
  expect(after.map(({ title, rating }) => [title, rating])).toEqual([
    ['C', null],
    ['A', 4],
    ['B', null],
  ])
  expect(after[2]).toBe(before[0])
  // One went and another came: as many as before.
  await Promise.all([removeItem(b.id), shelve('D')])
  expect(await titles()).toEqual(['D', 'C', 'A'])
  expect([must(await removeItem(b.id)), must(await loadItem(b.id))]).toEqual([false, null])
  me = await signIn()
  expect(await titles()).toEqual([])
  expect(must(await loadItem(a.id))).toBeNull()
})

test('a move is taken back with its dates and its line, also when answers got lost', async () => {
  const book = await shelve('Dune', { status: 'doing', started_on: '2026-02-01' })
  loseNextAnswer()
  const move = must(await moveItem(me.id, book, 'done', today))
  expect(must(await moveItem(me.id, book, 'done', today)).eventId).toBe(move.eventId)
  expect(move.patch).toMatchObject({ status: 'done', finished_on: today })
  expect(must(await loadMoves(me.id)).map(({ to_status }) => to_status)).toEqual(['done', 'doing'])
  loseNextAnswer()
  must(await undoMove(move))
  must(await undoMove(move))
  expect(must(await loadItem(book.id))).toMatchObject({ status: 'doing', started_on: '2026-02-01', finished_on: null })
  expect(must(await loadStory(book.id))).toHaveLength(1)
  expect(await undoMove({ ...move, before: { ...book, id: uuidv4() } })).toMatchObject({ why: 'gone' })
  // Moved on since, it stays where it was put last.
  const done = must(await moveItem(me.id, book, 'done', today))
  must(await moveItem(me.id, { ...book, ...done.patch }, 'dropped', today))
  expect(await undoMove(done)).toMatchObject({ why: 'gone' })
  expect(must(await loadItem(book.id))?.status).toBe('dropped')
  expect(must(await loadStory(book.id))).toHaveLength(3)
})

test('what is read again begins with its first page, and goes back to its last with the move', async () => {
  const read = { status: 'done', started_on: '2026-01-02', finished_on: '2026-02-03', progress: 300 } as const
  const book = await shelve('Dune', { ...read, progress_total: 300 })
  const again = must(await moveItem(me.id, book, 'doing', today))
  expect(must(await loadItem(book.id))).toMatchObject({ started_on: today, finished_on: null, progress: 0 })
  // Pressed once more, as after lost answers, it is the same move.
  expect(must(await moveItem(me.id, book, 'doing', today))).toEqual(again)
  // Another phone that has it as read finds it on the page where it is by now.
  must(await changeItem(book.id, { progress: 20 }))
  expect(must(await moveItem(me.id, book, 'doing', today)).patch.progress).toBe(20)
  must(await undoMove(again))
  expect(must(await loadItem(book.id))).toMatchObject(read)
})

test('what two phones finish was finished once, and what another one moved on moves from there', async () => {
  const seen = await shelve('Dune', { status: 'doing', started_on: '2026-02-01' })
  must(await changeItem(seen.id, { progress: 412 }))
  const read = must(await loadItem(seen.id))
  const first = must(await moveItem(me.id, read ?? seen, 'done', today))
  const second = must(await moveItem(me.id, seen, 'done', '2026-03-02'))
  expect(second).toMatchObject({ eventId: first.eventId, patch: { status: 'done', finished_on: today } })
  must(await moveItem(me.id, seen, 'dropped', '2026-03-02'))
  const story = must(await loadStory(seen.id)).map(({ from_status, to_status }) => [from_status, to_status])
  expect(story.slice(1)).toEqual([
    ['doing', 'done'],
    ['done', 'dropped'],
  ])
})

test('a step on goes from where another phone has got to, and once where its answer got lost', async () => {
  const { id } = await shelve('Dune', { status: 'doing' })
  await changeItem(id, { progress: 10 })
  loseNextAnswer()
  expect(must(await changeProgress(id, 6, [5]))).toEqual({ progress: 11 })
})

test('a line that breaks between a move and its story leaves no gap in it', async () => {
  const book = await shelve('Dune')
  const real = globalThis.fetch
  globalThis.fetch = async (input, init) => {
    if (!String(input).includes('library_events')) return real(input, init)
    globalThis.fetch = real
    throw new TypeError('fetch failed')
  }
  must(await moveItem(me.id, book, 'done', today))
  expect(must(await loadStory(book.id)).map(({ to_status }) => to_status)).toEqual(['planned', 'done'])
})

test('two quick labels are both there, and what the server refuses has its sentence', async () => {
  const { id } = await shelve('Dune')
  const label = (tag: string) => changeItemList(id, 'labels', (stored) => withTag(stored, tag, 12))
  await Promise.all([label('rewatch'), label('stalled'), label('Rewatch')])
  expect(must(await loadItem(id))?.labels).toEqual(['rewatch', 'stalled'])
  const said = async (answer: Promise<Answer<unknown>>) => {
    const refused = await answer
    return refused.state === 'ready' ? null : failureWords(refused, libraryWords())
  }
  expect([
    await said(changeItemList(id, 'feel_tags', () => ['sad', 'dark', 'slow', 'fast'])),
    await said(changeItem(id, { started_on: today, finished_on: '2026-02-01' })),
    await said(changeItem(id, { rating: 9 })),
    await said(changeUpNext(me.id, () => Array.from({ length: 6 }, uuidv4))),
  ]).toEqual([
    'Three feel tags is the most one thing can hold.',
    'The finish date cannot be before the start date.',
    'Could not save. Nothing was lost. Try again.',
    'Up next holds five. Move one back to its shelf first.',
  ])
})

test('thoughts that were typed over an older note stand below the newer one, and a second try adds nothing', async () => {
  const { id } = await shelve('Dune', { note: 'Sand.' })
  const write = async (words: string, seen: string) => must(await changeNote(id, words, [{ note: seen }])).note
  expect(await write('Sand. Worms.', 'Sand.')).toBe('Sand. Worms.')
  expect(await write('Sand. Worms. Spice.', 'Sand.')).toBe('Sand. Worms. Spice.')
  expect(await write('Too long', 'Sand.')).toBe('Sand. Worms. Spice.\n\nToo long')
  expect(await write(' ', 'Sand. Worms. Spice.\n\nToo long')).toBe(null)
})

test('a new order of what comes next keeps what another phone has put in', async () => {
  const [a, b, c] = [(await shelve('A')).id, (await shelve('B')).id, (await shelve('C')).id]
  const seen = must(await changeUpNext(me.id, () => [a, b]))
  await me.client.rpc('library_set_up_next', { _ids: [a, b, c] })
  must(await changeUpNext(me.id, (stored) => reordered([b, a], { seen, stored })))
  expect(must(await loadUpNext(me.id)).map(({ title }) => title)).toEqual(['B', 'A', 'C'])
  expect((await titles()).length).toBe(3)
  must(await removeItem(b))
  expect(must(await loadUpNext(me.id)).map(({ up_next_pos }) => up_next_pos)).toEqual([1, 2])
  must(await changeUpNext(me.id, () => []))
  expect(must(await loadUpNext(me.id))).toEqual([])
})

test('kept lines stand with their thing, the newest first', async () => {
  const earlier = { item_id: (await shelve('Emma')).id, local_date: today }
  const many = Array.from({ length: 1000 }, (_, n) => ({ ...earlier, body: `Line ${n}` }))
  expect((await me.client.from('library_quotes').insert(many)).error).toBeNull()
  const item_id = (await shelve('Dune')).id
  const line = { item_id, location: ' ', mood: 'calm', local_date: today } as const
  const first = must(await addQuote(me.id, { ...line, id: uuidv4(), body: ' Fear is the mind-killer. ' }))
  expect(first).toMatchObject({ body: 'Fear is the mind-killer.', location: null })
  await addQuote(me.id, { ...line, id: uuidv4(), body: 'The spice' })
  expect(must(await loadItemQuotes(item_id)).map(({ body }) => body)).toEqual(['The spice', first.body])
  // A search goes through all of them.
  const all = must(await loadMyQuotes(me.id)).map(({ body }) => body)
  expect([all.length, new Set(all).size, all[0], all[1]]).toEqual([1002, 1002, 'The spice', first.body])
  expect([must(await deleteQuote(first.id)), must(await deleteQuote(first.id))]).toEqual([true, false])
})
