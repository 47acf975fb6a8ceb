import type { LibraryEvent, LibraryItem } from '../item-rules'
import type { LibraryNote } from '../lines/notes-store'
import { asTheyStood, captionOf, finishedInYear, inRows, labelsOf, latelyOf, shelvesOf } from './shelf-rules'

const thing = (id: string, more: Partial<LibraryItem> = {}) =>
  ({ id, niche: 'books', status: 'doing', finished_on: null, labels: [], ...more }) as LibraryItem

test('the fullest shelf stands first, and equal ones as their latest thing does', () => {
  const niches = ['film', 'art', 'books', 'books', 'art', 'music']
  const shelves = shelvesOf(niches.map((niche, place) => thing(`${place}`, { niche })))
  expect(shelves.map(({ niche }) => niche)).toEqual(['art', 'books', 'film', 'music'])
})

test("a year counts what was finished in it once, by its story or its own date, if it's still there", () => {
  const items = [thing('a'), thing('b', { finished_on: '2026-02-01' }), thing('c', { finished_on: '2025-12-31' })]
  const finish = (item_id: string, local_date: string) => ({ item_id, local_date })
  const finishes = [finish('b', '2025-05-01'), finish('b', '2026-02-01'), finish('gone', '2026-02-01')]
  expect(finishedInYear(items, finishes, '2026-03-01')).toBe(1)
  expect(finishedInYear(items, [finish('c', '2026-01-01')], '2026-03-01')).toBe(2)
})

test.each([
  [{ progress: 40, progress_total: 300 }, 'Page 40 of 300'],
  [{ progress: 40 }, 'Page 40'],
  [{ progress: 0, started_on: '2026-02-28' }, 'Reading since Yesterday'],
  [{ progress: 40, status: 'done' as const, finished_on: '2026-02-28' }, 'Finished Yesterday'],
  [{ niche: 'film', progress: 40, started_on: '2026-03-01' }, 'Watching since Today'],
  [{}, null],
])('how far: %j', (more, words) => {
  const none = { progress: null, progress_total: null, started_on: null }
  expect(captionOf(thing('a', { ...none, ...more }), '2026-03-01')).toBe(words)
})

test('what was moved stays where it stood, and what is new comes first', () => {
  const ids = (text: string) => Array.from(text, (id) => ({ id }))
  expect(asTheyStood(ids('cnab'), ids('abcd'))).toEqual(ids('nabc'))
  expect(inRows(ids('abcd'), 3)).toEqual([
    { id: 'a', items: ids('abc') },
    { id: 'd', items: ids('d') },
  ])
})

test('lately, by the day that a move or thought is about and then by when it was written', () => {
  const row = (id: string, local_date: string, at: string, item_id = 'a') =>
    ({ id, item_id, local_date, created_at: `${at}+00:00` }) as LibraryEvent & LibraryNote
  const events = [row('1', '2026-03-02', '2026-03-02T08:00:00'), row('2', '2026-03-01', '2026-03-02T07:00:00', 'gone')]
  const notes = [row('3', '2026-03-01', '2026-03-02T09:00:00'), row('4', '2026-03-02', '2026-03-02T08:00:00.5')]
  expect(latelyOf([thing('a')], events, notes).map(({ id }) => id)).toEqual(['4', '1', '3'])
})

test('labels are counted whatever their case, and written as on the latest thing', () => {
  const items = [['Rewatch', 'stalled'], ['rewatch'], ['art']].map((labels) => ({ labels }))
  expect(labelsOf(items).map(({ label, count }) => `${label} ${count}`)).toEqual(['Rewatch 2', 'art 1', 'stalled 1'])
})
