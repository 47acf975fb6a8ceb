import { MOOD_LABEL } from '@/features/moods/mood-rules'
import type { LibraryEvent } from '../item-rules'
import { notesMoodHint, spanLine, storySteps } from './item-words'

test.each([
  ['done', '2026-03-01', '2026-03-01', 'Started and finished the same day.'],
  ['done', '2026-03-01', '2026-03-03', 'Took 3 days.'],
  ['doing', '2026-03-08', null, 'Day 2.'],
  ['planned', '2026-03-08', null, null],
  ['done', null, '2026-03-08', null],
] as const)('%s from %s to %s: %s', (status, started_on, finished_on, line) => {
  expect(spanLine({ status, started_on, finished_on }, '2026-03-09')).toBe(line)
})

test('a story tells its moves, or that the thing was added', () => {
  const book = { niche: 'books', status: 'done' } as const
  expect(storySteps(book, [], '2026-03-01')).toEqual([
    { key: 'added', to: 'done', sentence: 'Added to your shelf', day: '2026-03-01', event: null },
  ])
  const event = { id: 'e', local_date: '2026-03-02', from_status: 'doing', to_status: 'done' } as LibraryEvent
  expect(storySteps(book, [event], '2026-03-01')).toEqual([
    { key: 'e', to: 'done', sentence: 'Finished reading', day: '2026-03-02', event },
  ])
})

test.each([
  [['calm', 'calm', 'tired', null], 'Your notes on this were mostly on calm days.'],
  [['calm', 'calm', 'tired', 'tired'], null],
  [['calm', 'calm'], null],
] as const)('%s: %s', (moods, hint) => {
  expect(
    notesMoodHint(
      moods.map((mood) => ({ mood })),
      MOOD_LABEL,
    ),
  ).toBe(hint)
})
