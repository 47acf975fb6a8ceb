import { dayTotals, totalsCaveat } from './totals-rules'

const eaten = (...kcal: (number | null)[]) =>
  kcal.map((each) => ({ kcal: each, protein_g: 0.3, carbs_g: null, fat_g: null }))

test.each([
  [eaten(), { kcal: 0, counted: 0, total: 0 }, null],
  // Rounded once, at the end.
  [eaten(100.4, 100.4), { kcal: 201, protein: 1, carbs: 0, counted: 2, total: 2 }, null],
  [eaten(100, 0, null), { kcal: 100, counted: 2, total: 3 }, '1 of 3 items has no calorie figure'],
  [eaten(100, null, null), { counted: 1, total: 3 }, '2 of 3 items have no calorie figure'],
  [eaten(null, null), { kcal: 0, counted: 0, total: 2 }, 'Nothing logged today has a calorie figure'],
])('a day and what its sum leaves out (%#)', (entries, totals, caveat) => {
  const sum = dayTotals(entries)
  expect(sum).toMatchObject(totals)
  expect(totalsCaveat(sum)).toBe(caveat)
  expect(totalsCaveat(sum, false)).toBe(caveat?.replace('today', 'that day') ?? null)
})
