import { shiftDay } from '@/core/days'
import { compareWeeks, dayScore, findPatterns, type PatternDay } from './pattern-rules'

const TODAY = '2026-03-15'
const day = (back: number, more: Partial<PatternDay> = {}): PatternDay => ({
  date: shiftDay(TODAY, -back),
  hasPage: false,
  checkins: 0,
  score: null,
  tags: [],
  sleepHrs: null,
  waterLitres: null,
  friendsHrs: null,
  chillScreenHrs: null,
  ...more,
})
const days = (count: number, more: Partial<PatternDay>) => Array.from({ length: count }, (_, n) => day(n, more))

test('a day is the mean of its moods, and a word from a newer app counts as okay', () => {
  expect(dayScore(['loved', 'down', null, ''])).toBe(3)
  expect(dayScore(['sparkling'])).toBe(3)
  expect(dayScore([null, undefined])).toBeNull()
})

test('a pattern needs three days on each side and half a step between them', () => {
  const slept = (count: number, score: number) => [
    ...days(count, { sleepHrs: 7, score }),
    ...days(3, { sleepHrs: 6.9, score: 3 }),
    ...days(9, { score: 1 }),
  ]
  expect(findPatterns(slept(3, 3.5))).toEqual([
    {
      key: 'sleep7',
      text: 'On days with 7 hours or more of sleep on your pages, your mood tended to be better.',
      detail: '3 days with, 3 without, in the last 90 days.',
      better: true,
      difference: 0.5,
      withDays: 3,
      withoutDays: 3,
    },
  ])
  expect(findPatterns(slept(2, 5))).toEqual([])
  expect(findPatterns(slept(3, 3.4))).toEqual([])
})

test('a tag counts once a day, in its own letters', () => {
  const others = days(4, { score: 4 })
  const tagged = (tags: string[]) => day(0, { score: 2, tags })
  const keys = (found: PatternDay[]) => findPatterns([...found, ...others]).map(({ key, text }) => [key, text])
  expect(keys([tagged(['Work', 'Work']), tagged(['Work']), tagged(['work'])])).toEqual([])
  expect(keys([tagged(['Work']), tagged(['Work']), tagged(['Work'])])).toEqual([
    ['tag:Work', 'On days you tagged work, your mood tended to be lower.'],
  ])
})

test('what many days tell comes before a greater difference over few', () => {
  const found = findPatterns([
    ...days(4, { waterLitres: 2, score: 4 }),
    ...days(30, { waterLitres: 1, score: 3 }),
    ...days(25, { friendsHrs: 1, score: 3.6 }),
    ...days(20, { friendsHrs: 0, score: 3 }),
  ])
  expect(found.map(({ key }) => key)).toEqual(['friends', 'water2'])
})

test('two weeks side by side leave out what neither has', () => {
  expect(compareWeeks([], TODAY)).toEqual([])
  const found = compareWeeks(
    [
      day(0, { hasPage: true, score: 2.5, waterLitres: 1 }),
      day(6, { hasPage: true, score: 2.5 }),
      day(7, { score: 1.4, checkins: 2, sleepHrs: 7 }),
      day(13, { sleepHrs: 7.5 }),
      day(14, { hasPage: true }),
    ],
    TODAY,
  )
  expect(found.map(({ label, now, before }) => [label, now, before])).toEqual([
    ['Pages written', '2', '0'],
    ['Mood, on average', 'okay', 'rough'],
    ['Check ins', '0', '2'],
    ['Sleep on your pages, on average', 'none yet', '7.3 h'],
    ['Water, on average', '1.0 L', 'none yet'],
  ])
})
