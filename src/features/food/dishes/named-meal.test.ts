import { estimateRange } from './dish-rules'
import type { DishRow } from './dish-table'
import { addedDish, dishOf, makeMeal, mealColumns, sheetDish, suggestions, typedDish } from './named-meal'

const dishes = [
  sheetDish({ id: 'roti', unit: 'piece', count: 2, confidence: 'low' }),
  typedDish(` ${'Keema '.repeat(20)}`),
]
const table: DishRow[] = [
  { id: 'roti', name: 'Roti', oily: false, units: [{ unit: 'piece', kcalLow: 120, kcalHigh: 160 }], oil: null },
]
const estimate = estimateRange(dishes, 'normal', table)
const making = { dishes, oil: 'a_lot' as const, model: 'm', estimate, withNumbers: true, heavy: false }
const CAN_WAIT = 'Saved the photo and the dishes. Numbers can wait.'

test.each([
  ['with its figures', {}, [280, 200, 350], null],
  ['without them, as the person wants it', { withNumbers: false }, [null, null, null], null],
  ['without them on a heavy day', { heavy: true }, [null, null, null], CAN_WAIT],
  ['without them when nobody knows the day', { heavy: null }, [null, null, null], CAN_WAIT],
  ['without them where there are none', { estimate: estimateRange(dishes, 'normal') }, [null, null, null], null],
])('a meal is saved %s', (_name, part, figures, note) => {
  const meal = makeMeal({ ...making, ...part })
  expect([meal.kcal, meal.kcalLow, meal.kcalHigh]).toEqual(figures)
  expect(meal).toMatchObject({
    note,
    oil: null,
    model: 'm',
    dishes: [{ id: 'roti', unit: 'piece', count: 2 }, { id: 'other' }],
  })
})

test('its name holds all dishes and no half emoji, its entry the first six', () => {
  const many = [addedDish('rajma'), ...Array.from({ length: 7 }, () => typedDish(`${'x'.repeat(24)}🍛`))]
  const columns = mealColumns(makeMeal({ ...making, dishes: many }))
  expect(columns.name).toMatch(/^Rajma, (x{24}🍛, ){6}x{24}$/u)
  expect(columns.dishes).toHaveLength(6)
  expect(columns.dishes[0]).toEqual({ id: 'rajma', unit: 'katori', count: 1, oil: 'a_lot', table: '0-unfilled' })
})

test('dishes of the table are found by a part of their name', () => {
  expect(suggestions(' DAAL ').map(({ name }) => name)).toEqual([
    ...['Daal masoor (red lentils)', 'Daal chana', 'Daal mash', 'Daal moong', 'Mixed daal with tarka'],
  ])
  expect([suggestions(' d '), suggestions('pizza')]).toEqual([[], []])
  expect([' rajma ', 'Rajma wrap'].map((typed) => dishOf(typed).id)).toEqual(['rajma', 'other'])
})
