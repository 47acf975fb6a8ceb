import type { FoodHit } from '../food-hit'
import {
  gramsFromPortion,
  numbersFor,
  nutritionFor,
  portionLine,
  portionsFor,
  portionText,
  rankFoods,
} from './portion-rules'

const food = (more: Partial<FoodHit> = {}): FoodHit => ({
  externalId: '1',
  name: 'Bar',
  brand: null,
  imageUrl: null,
  kcal100: 250,
  protein100: null,
  carbs100: null,
  fat100: null,
  serving: null,
  ...more,
})

test.each([
  ['1,5 kg', 1500],
  ['250ml', 250],
  [' 2 L ', 2000],
  ['100', 100],
  ['.5kg', 500],
  ['1,000 g', 1000],
  ['1.500 ml', 1500],
  ['1,250', 1250],
  ['1,125 kg', 1125],
  ['28.349 g', 28.349],
  ['٢٥٠ g', 250],
  ['0 g', null],
  // So many slices or bars.
  ['2', null],
  ['1,5', null],
  ['2 g', 2],
  ['2. g', null],
  ['2 cups', null],
  ['about 100 g', null],
])('%s weighs %s', (text, grams) => {
  expect(gramsFromPortion(text)).toBe(grams)
})

test.each([
  ['', '30 g', 75],
  ['40 g', '30 g', 100],
  ['One bowl', '30 g', 75],
  ['1 bar', '30 g', 75],
  ['1', '30 g', 75],
  // An amount that can't be read is never taken for a serving.
  ['2 bars', '30 g', null],
  ['2', '30 g', null],
  ['Half a bar', '30 g', null],
  ['1½ bars', '30 g', null],
  ['two bars', '30 g', null],
  ['about 100 g', '30 g', null],
  ['', '1 bar (40 g)', null],
])('a portion "%s" with a serving of "%s" has %s kcal', (portion, serving, kcal) => {
  expect(nutritionFor(food({ serving }), portion)).toEqual({ kcal, protein_g: null, carbs_g: null, fat_g: null })
})

const eaten = { portion: '100 g', kcal: 200, protein_g: 4.5, carbs_g: null, fat_g: null }
test.each([
  [eaten, '50 g', { kcal: 100, protein_g: 2.3, carbs_g: null, scaled: true, dropped: false }],
  [eaten, ' 100 G', { kcal: 200, scaled: false, dropped: false }],
  [eaten, '1 bowl', { kcal: null, protein_g: null, scaled: false, dropped: true }],
  [eaten, '', { kcal: null, dropped: true }],
  [eaten, '2', { kcal: null, dropped: true }],
  [{ ...eaten, portion: '2' }, '3', { kcal: 300, scaled: true }],
  [{ ...eaten, portion: null }, '50 g', { kcal: null, dropped: true }],
  [{ ...eaten, kcal: null, protein_g: null }, '1 bowl', { kcal: null, dropped: false }],
])('an earlier entry in another portion (%#)', (entry, portion, figures) => {
  expect(numbersFor(entry, portion)).toMatchObject(figures)
})

test.each([
  ['1 bar (40 g)', ['1 serving, 40 g', '100 g', '50 g', '200 g']],
  ['100g', ['1 serving, 100 g', '50 g', '200 g']],
  ['99.6 g', ['1 serving, 99.6 g', '50 g', '200 g']],
  ['99.5 g', ['1 serving, 99.5 g', '100 g', '50 g', '200 g']],
  ['1,5 KG', ['1 serving, 1500 g', '100 g', '50 g', '200 g']],
  ['2 glasses', ['100 g', '50 g', '200 g']],
  [null, ['100 g', '50 g', '200 g']],
])('the portions of a serving of %s', (serving, labels) => {
  expect(portionsFor({ serving }).map(({ label }) => label)).toEqual(labels)
})

test('a portion in words and figures', () => {
  const [serving] = portionsFor({ serving: '28.349 g' })
  expect([serving.grams, portionText(serving)]).toEqual([28.349, '28.3 g'])
  const lines = [food(), food({ protein100: 8.1 }), food({ kcal100: null })].map((each) => portionLine(each, 40))
  expect(lines).toEqual(['100 kcal', '100 kcal · 3.2 g protein', 'no figures'])
  expect(portionLine(food(), 40, false)).toBe('')
})

test('the closest name leads, and of two alike the one with calories', () => {
  const names = (foods: FoodHit[]) => rankFoods(' Milk', foods).map(({ externalId }) => externalId)
  const named = (name: string, more = {}) => food({ name, externalId: name, ...more })
  const exact = named('Milk', { kcal100: null })
  expect(names([named('Buttermilk'), named('Oat milk'), named('Milk chocolate'), exact])).toEqual([
    ...['Milk', 'Milk chocolate', 'Oat milk', 'Buttermilk'],
  ])
  const twin = { name: 'Oat milk' }
  expect(names([named('my:1', twin), named('2', { ...twin, kcal100: null }), named('3', twin)])).toEqual([
    ...['my:1', '3', '2'],
  ])
})
