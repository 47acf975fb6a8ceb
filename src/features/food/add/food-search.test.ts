import { hitsOf, searchFoodOrNull } from './food-search'

test('foods are found by their words, those with calories first', async () => {
  const [milk, none, tooShort] = await Promise.all(['milk', 'okra', ' m '].map((words) => searchFoodOrNull(words)))
  expect(milk?.map(({ name, brand, kcal100 }) => [name, brand, kcal100])).toEqual([
    ['Oat milk', 'Morning Mill', 46],
    ['Whole milk', 'Green Meadow', 64],
    ['Milk chocolate', 'Cocoa Lane', 535],
    ['Buttermilk', 'Green Meadow', null],
  ])
  expect([none, tooShort]).toEqual([[], []])
  expect(await searchFoodOrNull('Lentil soup ')).toMatchObject([{ kcal100: 250, serving: '300 g' }])
  expect(await searchFoodOrNull('Field kitchen')).toHaveLength(2)
  expect(await searchFoodOrNull('busy')).toBeNull()
})

test('the catalogue is asked eight times a minute, and never twice for the same', async () => {
  const send = jest.spyOn(globalThis, 'fetch')
  const soon = AbortSignal.timeout(500)
  const words = Array.from({ length: 12 }, (_, n) => `rice ${n}`)
  const answers = await Promise.all([...words, ' MILK'].map((each) => searchFoodOrNull(each, soon)))
  // Five were asked for above.
  expect(send).toHaveBeenCalledTimes(3)
  expect(answers.at(-1)).toHaveLength(4)
  expect(answers.slice(3, -1).every((answer) => answer === null)).toBe(true)
})

const figures = (kcal: unknown) => ({ 'energy-kcal_100g': kcal })
test.each([
  [{ nutriments: figures('-5') }, { kcal100: null }],
  [{ nutriments: figures(-5) }, { kcal100: null }],
  [{ nutriments: figures('') }, { kcal100: null }],
  [{ nutriments: figures(' 12.5 ') }, { kcal100: 12.5 }],
  [{ nutriments: figures('0x10') }, { kcal100: null }],
  [{ nutriments: figures(0) }, { kcal100: 0 }],
  [
    { nutriments: null, brands: ',Second' },
    { kcal100: null, brand: null },
  ],
  [
    { brands: 7, serving_size: ' ' },
    { brand: null, serving: null },
  ],
])('a malformed product is taken as far as it goes (%#)', (part, hit) => {
  expect(hitsOf({ products: [{ code: '1', product_name: ' Tea ', ...part }] })).toMatchObject([{ name: 'Tea', ...hit }])
})

test('what has no name or code is left out, and an answer without products is none', () => {
  expect(hitsOf({ products: [{ code: '', product_name: 'Tea' }, { code: '1' }, null] })).toEqual([])
  expect(hitsOf({})).toEqual([])
})
