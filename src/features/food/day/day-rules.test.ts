import { entryLine, type FoodEntry, weekOf, weekValue, weekWords, whenWord } from './day-rules'

test('a week shows what is known of each day, and no figure to whoever hides them', () => {
  const day = '2026-03-10'
  const rows = (local_date: string, ...kcal: (number | null)[]) => kcal.map((each) => ({ local_date, kcal: each }))
  const week = weekOf(
    [
      ...rows('2026-03-03', 900),
      ...rows('2026-03-04', 999),
      ...rows('2026-03-06', 600.4, 399.8),
      ...rows('2026-03-07', 2340, null),
      ...rows(day, null),
    ],
    day,
  )
  expect(week.map(({ date }) => date.slice(-2)).join()).toBe('04,05,06,07,08,09,10')
  expect(week.map((one) => weekValue(one, true))).toEqual(['999', '·', '1k', '2.3k', '·', '·', '?'])
  expect(week.map((one) => weekWords(one, true))).toEqual([
    '999 kcal',
    'nothing logged',
    '1,000 kcal',
    '2,340 kcal counted',
    'nothing logged',
    'nothing logged',
    'no calorie figure',
  ])
  expect(week.map((one) => weekValue(one, false) + weekWords(one, false)).join()).not.toMatch(/\d/)
})

test('an entry says what it knows, and an earlier meal when it was', () => {
  const entry = { brand: 'Oatly', portion: '250 ml', kcal: 1150.4 } as FoodEntry
  expect([
    entryLine(entry, true),
    entryLine({ ...entry, brand: null, kcal: null }, true),
    entryLine(entry, false),
  ]).toEqual(['Oatly · 250 ml · 1,150 kcal', '250 ml · no calorie figure', 'Oatly · 250 ml'])
  expect([whenWord('2026-02-28', '2026-03-01'), whenWord('2026-02-24', '2026-03-01')]).toEqual(['yesterday', 'Tue'])
})
