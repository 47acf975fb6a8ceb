import type { FoodHit } from '../food-hit'
import type { RecentFood } from '../meal-rules'
import { type AddForm, dropPick, EMPTY_FORM, entryOf, figuresLine, pickFood, pickRecent } from './entry-rules'

const figures = { kcal100: 400, protein100: 10, carbs100: null, fat100: null }
const bar: FoodHit = {
  ...figures,
  externalId: '77',
  name: 'Oat bar',
  brand: 'Mill',
  imageUrl: 'https://pictures.example/77.jpg',
  serving: '1 bar (40 g)',
}
const yoghurt: FoodHit = { ...bar, externalId: 'my:5', name: 'Yoghurt', brand: null, imageUrl: null, serving: null }
const soup: RecentFood = {
  name: 'Soup',
  brand: null,
  portion: '200 g',
  kcal: 300,
  protein_g: 8,
  carbs_g: null,
  fat_g: null,
  image_url: null,
  source: 'openfoodfacts',
  external_id: '9',
}
const form = (part: Partial<AddForm>): AddForm => ({ ...EMPTY_FORM, ...part })
const photo = { uri: 'file:///1.jpg', type: 'image/jpeg' }

test.each<[string, Partial<AddForm>, object]>([
  ['a name', { text: ' Dal ' }, { name: 'Dal', kcal: null, source: 'manual', portion: null, external_id: null }],
  ['a decimal comma', { text: 'Tea', kcal: '12,5', protein: '7,25' }, { kcal: 13, protein_g: 7.3 }],
  ['grouped thousands', { text: 'Pizza', kcal: '1,200' }, { kcal: 1200 }],
  ['figures alone', { kcal: '250' }, { name: 'Quick add', kcal: 250 }],
  ['a photo alone', { photo }, { name: 'Photo', kcal: null }],
  [
    'a product',
    { food: bar, text: 'oat', portion: '50 g' },
    { name: 'Oat bar', kcal: 200, protein_g: 5, portion: '50 g', source: 'openfoodfacts', external_id: '77' },
  ],
  ['an own food', { food: yoghurt, portion: '100 g' }, { source: 'my_food', external_id: 'my:5', kcal: 400 }],
  ['a product without a portion', { food: bar }, { portion: '1 bar (40 g)', kcal: null }],
  [
    'half of the last soup',
    { recent: soup, text: 'Soup', portion: '100 g' },
    { kcal: 150, portion: '100 g', source: 'openfoodfacts', external_id: '9' },
  ],
  ['a bowl of it', { recent: soup, portion: '1 bowl' }, { kcal: null, protein_g: null }],
  ['half an emoji', { text: `${'a'.repeat(499)}🍲` }, { name: 'a'.repeat(499) }],
])('%s is saved', (_, part, entry) => {
  expect(entryOf(form(part))).toMatchObject({ entry })
})

test.each<[Partial<AddForm>, string]>([
  [{ text: ' ' }, 'What did you eat?'],
  [{ text: 'Tea', kcal: '10001' }, 'Calories should be a number up to 10000.'],
  [{ text: 'Tea', kcal: '1.2.3' }, 'Calories should be a number up to 10000.'],
  [{ text: 'Tea', protein: '1000,5' }, 'Protein should be grams, up to 1000.'],
])('%j is not', (part, problem) => {
  expect(entryOf(form(part))).toEqual({ problem })
})

test('a portion that came with a pick goes with it, and a typed one stays', () => {
  const picked = pickFood(form({}), bar)
  expect(picked).toMatchObject({ food: bar, portion: '40 g' })
  expect(pickFood(picked, yoghurt)).toMatchObject({ food: yoghurt, portion: '100 g' })
  expect(dropPick(picked)).toMatchObject({ food: null, portion: '' })
  expect(pickRecent(soup)).toMatchObject({ food: null, recent: soup, portion: '200 g' })
  const typed = form({ portion: '2 bowls' })
  expect(dropPick(pickFood(typed, bar))).toMatchObject({ food: null, portion: '2 bowls' })
})

test.each<[Partial<AddForm>, string | null]>([
  [{}, null],
  [{ food: bar, portion: '40 g' }, 'That works out at about 160 kcal'],
  [{ food: { ...bar, kcal100: null }, portion: '40 g' }, null],
  [{ food: bar, portion: '2 bars' }, 'Give a portion in grams and the numbers fill themselves in'],
  [{ recent: soup, portion: '200 g' }, 'Same as last time: 300 kcal'],
  [{ recent: soup, portion: '100 g' }, 'Scaled to this portion: about 150 kcal'],
  [{ recent: soup, portion: 'a bowl' }, 'A different portion, so the numbers are left out rather than guessed'],
  [{ recent: { ...soup, kcal: null }, portion: '200 g' }, 'Logged by name, as last time'],
])('what a portion comes to (%#)', (part, line) => {
  expect(figuresLine(form(part))).toBe(line)
})
