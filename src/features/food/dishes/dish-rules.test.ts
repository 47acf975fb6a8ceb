import {
  cleanDishes,
  countStep,
  countWords,
  estimateRange,
  type OilAnswer,
  rangeLine,
  rangeMidpoint,
} from './dish-rules'
import { type DishRow, PK_DISHES, type Unit } from './dish-table'

const row = (id: string, low: number | null, high: number | null, oil: DishRow['oil'] = null): DishRow => ({
  id,
  name: id,
  oily: oil !== null,
  units: [{ unit: 'piece', kcalLow: low, kcalHigh: high }],
  oil,
})
const TABLE = [
  row('roti', 120, 160),
  row('puri', 100, 140, { veryLittle: -30, aLot: 60 }),
  row('dry', 20, 30, { veryLittle: -50, aLot: null }),
  row('half', null, 100),
]
const dish = (id: string, count: number, unit: Unit = 'piece') => ({ id, unit, count })
const range = (low: number, high: number) => ({ low, high })

test.each<[string, ReturnType<typeof dish>[], OilAnswer, object]>([
  ['a dish', [dish('roti', 2)], 'a_lot', { total: range(200, 350), perDish: [range(200, 350)], wide: false }],
  // 60 to 80 and 50 to 70: each is rounded for itself, and the total from the exact sums.
  [
    'two dishes',
    [dish('roti', 0.5), dish('puri', 0.5)],
    'normal',
    { total: range(100, 150), perDish: [range(50, 100), range(50, 100)], wide: false },
  ],
  ['little oil', [dish('puri', 2)], 'very_little', { total: range(100, 250), wide: false }],
  ['much oil', [dish('puri', 2)], 'a_lot', { total: range(300, 400) }],
  ['who knows how much oil', [dish('puri', 1)], 'unknown', { total: range(100, 200) }],
  ['never less than nothing', [dish('dry', 1)], 'very_little', { total: range(0, 0), wide: false }],
  ['an oil figure that is missing', [dish('dry', 1)], 'a_lot', { total: range(0, 50), wide: true }],
  [
    'dishes without a figure',
    [dish('other', 1), dish('roti', 1), dish('roti', 1, 'plate'), dish('roti', 0), dish('half', 1)],
    'normal',
    { total: range(100, 200), perDish: [null, range(100, 200), null, null, null], noFigure: 4 },
  ],
  ['nothing', [], 'normal', { total: null, perDish: [], noFigure: 0, wide: false }],
])('the calories of %s', (_name, dishes, oil, expected) => {
  expect(estimateRange(dishes, oil, TABLE)).toMatchObject(expected)
})

test('a total is wide from two and a half times on, and can be widened', () => {
  const wide = (high: number) => estimateRange([dish('x', 1)], 'normal', [row('x', 100, high)]).wide
  expect([wide(250), wide(251)]).toEqual([false, true])
  const { total } = estimateRange([dish('roti', 2)], 'normal', TABLE, { low: 0.2, high: 0.2 })
  expect(total).toEqual(range(150, 400))
})

test('the table names its dishes once, and has no figures yet', () => {
  expect(new Set(PK_DISHES.map(({ id }) => id)).size).toBe(60)
  const all = PK_DISHES.flatMap(({ id, units }) => units.map(({ unit }) => ({ id, unit, count: 1 })))
  expect(estimateRange(all, 'a_lot')).toMatchObject({ total: null, wide: false, noFigure: all.length })
})

test('ranges and counts in words', () => {
  expect([rangeLine(range(200, 350)), rangeLine(range(150, 150))]).toEqual(['About 200 to 350 kcal', 'About 150 kcal'])
  expect([range(200, 350), range(0, 50), range(100, 100)].map(rangeMidpoint)).toEqual([280, 30, 100])
  expect([0.25, 0.5, 0.75, 1, 1.25, 2.5, 8].map(countWords)).toEqual([
    ...['a quarter', 'a half', 'three quarters', '1', '1 and a quarter', '2 and a half', '8'],
  ])
  expect(['piece', 'glass', 'katori'].map(countStep)).toEqual([0.5, 0.5, 0.25])
})

describe('what the naming service answers', () => {
  const named = (part: object = {}) => ({ dish_id: 'roti', unit: 'piece', count: 1, confidence: 'high', ...part })

  test.each<[string, unknown]>([
    ['no list', { dishes: [] }],
    ['no dish', [null, 'roti', 3]],
    ['counts that are none', [0.2, 0.3, 8.25, Number.NaN, '2'].map((count) => named({ count }))],
    ['no certainty', [named({ confidence: undefined }), named({ confidence: 'sure' })]],
    ['a dish that the table lacks', [named({ dish_id: 'pizza' })]],
    ["another dish's unit", [named({ unit: 'plate' })]],
  ])('%s is left out', (_name, reply) => {
    expect(cleanDishes(reply)).toEqual([])
  })

  test('the first six stay, the least certain of them first', () => {
    const reply = ['high', 'low', 'medium', 'low', 'high', 'high', 'low', 'low'].map((confidence, at) =>
      named({ dish_id: 'other', unit: `bit ${at}`, confidence }),
    )
    expect(cleanDishes(reply).map(({ unit }) => unit)).toEqual(['bit 1', 'bit 3', 'bit 2', 'bit 0', 'bit 4', 'bit 5'])
  })
})
