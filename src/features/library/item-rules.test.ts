import { dateNear } from '@/core/date-words'
import { datePatchForMove, eventSentence, friendlyDay, patchForMove, statusSince } from './item-rules'

const today = '2026-03-01'

test.each([
  ['doing', '2026-01-02', '2026-02-03', { started_on: today, finished_on: null }],
  ['doing', '2026-01-02', null, {}],
  ['doing', null, null, { started_on: today }],
  ['done', '2026-04-01', null, { started_on: today, finished_on: today }],
  ['done', '2026-01-02', null, { finished_on: today }],
  ['done', null, null, { finished_on: today }],
  ['dropped', '2026-01-02', '2026-02-03', {}],
  ['planned', '2026-01-02', null, {}],
] as const)('moved to %s, started %s and finished %s', (to, started_on, finished_on, patch) => {
  expect(datePatchForMove({ started_on, finished_on }, to, today)).toEqual(patch)
})

test.each([
  ['read anew', 300, '2026-02-03', 'doing', 0],
  ['read anew, and was never paged to its end', 290, '2026-01-20', 'doing', 0],
  ['watched anew, without pages', null, '2026-01-20', 'doing', undefined],
  ['gone on with after a slip', 120, '2026-02-28', 'doing', undefined],
  ['done and taken back', 300, today, 'doing', undefined],
  ['put down', 300, '2026-02-03', 'dropped', undefined],
] as const)('the page of what is %s', (_what, progress, finished_on, to, next) => {
  const item = { started_on: '2026-01-02', finished_on, progress, progress_total: 300 }
  expect(patchForMove(item, to, today).progress).toBe(next)
})

test.each([
  ['film', null, 'planned', 'Added as planned'],
  ['books', 'dropped', 'doing', 'Started reading again'],
  ['books', 'planned', 'doing', 'Started reading'],
  ['games', 'doing', 'done', 'Finished playing'],
  ['pottery', 'interested', 'doing', 'Got into it'],
  ['pottery', 'done', 'doing', 'Picked it up again'],
  ['pottery', 'doing', 'done', 'Marked done'],
  ['books', 'done', 'interested', 'Marked interested'],
] as const)('on the shelf %s from %s to %s: %s', (niche, from, to, sentence) => {
  expect(eventSentence(niche, from, to)).toBe(sentence)
})

test('since when, in words', () => {
  const book = { niche: 'books', status: 'doing', started_on: '2026-02-28', finished_on: null } as const
  expect([
    statusSince(book, today),
    statusSince({ ...book, niche: 'pottery' }, today),
    statusSince({ ...book, status: 'done', finished_on: today }, today),
    statusSince({ ...book, status: 'done' }, today),
    statusSince({ ...book, started_on: null }, today),
    statusSince({ ...book, status: 'dropped' }, today),
  ]).toEqual(['Reading since Yesterday', 'Into it since Yesterday', 'Finished Today', null, null, null])
  expect(friendlyDay('2023-03-03', today)).toBe(dateNear('2023-03-03', today))
  expect(friendlyDay('2023-03-03', today)).toContain('2023')
  expect(friendlyDay('2026-03-02', today)).not.toContain('2026')
})
