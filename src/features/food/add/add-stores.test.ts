import { backend } from '@/core/data/backend'
import { uuidv4 } from '@/core/ids'
import { newPerson, type Person } from '../../../../backend/testing'
import type { FoodHit } from '../food-hit'
import { makeEntrySave } from './entry-store'
import { addFavourite, loadFavourites, NOT_SAVED, removeFavourite } from './favourites-store'
import { addMyFood, loadMyFoods, type MyFoodInput, searchMyFoods } from './my-foods-store'

const realFetch = globalThis.fetch
const PHOTO = { uri: 'data:image/png;base64,iVBORw0KGgo=', type: 'image/png' }
const today = '2026-03-10'
let me: Person

beforeAll(async () => {
  me = await newPerson()
  await backend.auth.signInWithPassword(me)
})
afterEach(() => {
  globalThis.fetch = realFetch
})
afterAll(() => backend.auth.stopAutoRefresh())

/** The next request to a path arrives, and its answer doesn't. */
function loseAnswer(path: string) {
  globalThis.fetch = async (input, init) => {
    const answer = await realFetch(input, init)
    if (init?.method !== 'POST' || !String(input).includes(path)) return answer
    globalThis.fetch = realFetch
    throw new TypeError('fetch failed')
  }
}

const files = async () => (await me.client.storage.from('food-photos').list(me.id)).data?.map(({ name }) => name)
const entries = async () =>
  (await me.client.from('food_logs').select('id, name, kcal, kcal_low, photo_path').order('created_at')).data

test('an entry whose answer got lost is one, with its newest words and one photo', async () => {
  const save = makeEntrySave()
  const row = { id: uuidv4(), user_id: me.id, local_date: today, meal: 'lunch', name: 'Dal', kcal: 250 }
  loseAnswer('/rest/v1/food_logs')
  expect(await save({ ...row, kcal_low: 200 }, PHOTO)).toMatchObject({ why: 'offline' })
  const [photo = ''] = (await files()) ?? []
  expect(photo).toMatch(new RegExp(`^${today}-[0-9a-f-]{36}\\.png$`))
  // The entry is there, and names it: a refusal of newer words must not take it away.
  expect(await save({ ...row, meal: 'brunch' }, PHOTO)).toMatchObject({ why: 'refused' })
  expect(await save({ ...row, name: 'Dal and rice' }, PHOTO)).toMatchObject({ state: 'ready' })
  expect(await files()).toEqual([photo])
  expect(await entries()).toEqual([
    { id: row.id, name: 'Dal and rice', kcal: 250, kcal_low: null, photo_path: `${me.id}/${photo}` },
  ])

  // One that the server refuses keeps no file, and one whose file is gone says so.
  const next = { ...row, id: uuidv4(), meal: 'brunch' }
  expect(await save(next, PHOTO)).toMatchObject({ why: 'refused' })
  expect(await files()).toEqual([photo])
  expect(await save(next, { uri: 'wendlow-files:///gone.jpg', type: null })).toMatchObject({ message: 'photo:gone' })
})

const tea: FoodHit = {
  externalId: '42',
  name: `${'a'.repeat(199)}🍵`,
  brand: null,
  imageUrl: `https://pictures.example/${'x'.repeat(500)}`,
  kcal100: 1,
  protein100: null,
  carbs100: null,
  fat100: null,
  serving: '250 ml',
}

test('a favourite is kept once, newest first, and taken out again', async () => {
  const scone = { ...tea, externalId: '43', name: 'Scone' }
  expect([await addFavourite(me.id, tea), await addFavourite(me.id, tea), await addFavourite(me.id, scone)]).toEqual([
    ...[null, null, null],
  ])
  expect(await loadFavourites(me.id)).toEqual({
    state: 'ready',
    value: [
      { ...scone, imageUrl: null },
      { ...tea, name: 'a'.repeat(199), imageUrl: null },
    ],
  })
  expect(await addFavourite(me.id, { ...tea, externalId: '44', kcal100: -1 })).toContain('cannot be kept')
  expect([await removeFavourite(me.id, tea), await removeFavourite(me.id, scone)]).toEqual([null, null])
  expect(await loadFavourites(me.id)).toEqual({ state: 'ready', value: [] })
})

const bar: MyFoodInput = {
  name: ' Bar ',
  brand: 'Oat Co',
  kcal100: 900,
  protein100: null,
  carbs100: null,
  fat100: 100,
  servingG: 1,
}

test('an own food is stored once, found by its words, and the only one of its name', async () => {
  const id = uuidv4()
  loseAnswer('/rest/v1/my_foods')
  expect(await addMyFood(me.id, bar, id)).toEqual({ error: NOT_SAVED })
  const food = { ...tea, externalId: `my:${id}`, name: 'Bar', brand: 'Oat Co', imageUrl: null, serving: '1 g' }
  expect(await addMyFood(me.id, bar, id)).toEqual({ food: { ...food, kcal100: 900, fat100: 100 } })
  expect(await addMyFood(me.id, bar, uuidv4())).toEqual({ error: 'You already have a food with that name and brand.' })
  const own = await loadMyFoods(me.id)
  const foods = own.state === 'ready' ? own.value : []
  expect(foods).toEqual([{ ...food, kcal100: 900, fat100: 100 }])
  expect([' ', 'OAT  bar', 'oat tea'].map((words) => searchMyFoods(foods, words).length)).toEqual([0, 1, 0])
})

test.each<[Partial<MyFoodInput>, string]>([
  [{ name: ' ', kcal100: 901 }, 'Give it a name, as on the pack.'],
  [{ kcal100: 900.5 }, 'Calories per 100 g are between 0 and 900.'],
  [{ kcal100: Number.NaN }, 'Calories per 100 g are between 0 and 900.'],
  [{ carbs100: 101 }, 'Protein, carbs and fat per 100 g are between 0 and 100.'],
  [{ servingG: 0 }, 'A serving is between 1 and 5,000 g.'],
])('an own food with %j is refused', async (part, error) => {
  expect(await addMyFood(me.id, { ...bar, ...part }, uuidv4())).toEqual({ error })
})
