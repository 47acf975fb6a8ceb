import { backend } from '@/core/data/backend'
import { isoDay } from '@/core/days'
import { loadConfig } from '@/core/public-config'
import { setShowCalories } from '@/features/health/show-calories'
import { store } from '@/platform/store'
import { newPerson, operate } from '../../../../backend/testing'
import type { PickedPhoto } from '../photo-store'
import { canNameDishes } from './gate-rules'
import { loadGates, nameDishes, optInPhotos } from './naming-store'

const START = [0xff, 0xd8, 0xff, 0xda, 0, 2, 7]
const END = [0xff, 0xd9]

/** A photo with words at its end, by which the local service is asked for an answer. */
async function photo(words = '', type: string | null = 'image/jpeg', size = 0): Promise<PickedPhoto> {
  const uri = `wendlow-files:///${words}-${size}.jpg`
  const bytes = Buffer.concat([Buffer.from(START), Buffer.alloc(size, 1), Buffer.from(words), Buffer.from(END)])
  await store.set(uri, `data:image/jpeg;base64,${bytes.toString('base64')}`)
  return { uri, type }
}

const turn = (value: unknown) =>
  operate(
    `insert into app_config values ('feature.photo_estimates.enabled', $1::jsonb)
     on conflict (key) do update set value = excluded.value`,
    [JSON.stringify(value)],
  )

let uid: string
beforeEach(async () => {
  const { email, password, id } = await newPerson()
  uid = id
  await backend.auth.signInWithPassword({ email, password })
  await turn(true)
})
afterEach(() => jest.restoreAllMocks())
afterAll(() => backend.auth.stopAutoRefresh())

const gate = async () => canNameDishes((await loadGates(uid)).gates)

test('naming is offered only while the operator says exactly so', async () => {
  expect(await gate()).toEqual({ ok: true })
  const resting = { ok: false, blocked: 'resting' }
  for (const value of [false, 'true', 1]) {
    await turn(value)
    expect(await gate()).toEqual(resting)
    expect(await nameDishes(await photo())).toEqual({ kind: 'blocked', code: 'resting' })
  }
  await operate('delete from app_config')
  expect([await loadConfig(), await gate()]).toEqual([{}, resting])
})

test('hidden calories, an age that nobody confirmed and a heavy day are in its way, in this order', async () => {
  await turn(false)
  await backend.from('mood_checkins').insert({ user_id: uid, local_date: isoDay(new Date()), mood: 'tired' })
  expect(await gate()).toEqual({ ok: false, blocked: 'heavy_day' })
  expect(await optInPhotos(uid, false)).toBeNull()
  expect((await loadGates(uid)).prefs).toEqual({ showCalories: true, optedIn: true, adult: false })
  expect(await gate()).toEqual({ ok: false, blocked: 'not_adult' })
  await setShowCalories(uid, false)
  expect(await gate()).toEqual({ ok: false, blocked: 'numbers_off' })
  // What was said once isn't taken back by opting in again.
  await optInPhotos(uid, true)
  await optInPhotos(uid, false)
  expect((await loadGates(uid)).prefs).toEqual({ showCalories: false, optedIn: true, adult: true })
})

test('without a connection everything is in its way', async () => {
  jest.spyOn(globalThis, 'fetch').mockRejectedValue(new TypeError('Failed to fetch'))
  expect(await loadGates(uid)).toEqual({
    prefs: null,
    gates: {
      photosReady: false,
      estimatesReady: false,
      showCalories: false,
      adult: false,
      heavy: null,
      killSwitchOn: true,
    },
  })
  expect(await nameDishes(await photo())).toEqual({ kind: 'failed' })
  expect(await optInPhotos(uid, true)).toBe('Could not save that. Check your connection and try again.')
})

test('a photo has its dishes named, also a large one', async () => {
  for (const size of [0, 6_000_000]) {
    const result = await nameDishes(await photo('', null, size))
    expect(result).toMatchObject({ kind: 'ok', notFood: false, model: 'stand-in' })
    expect(result.kind === 'ok' && result.dishes.length).toBeGreaterThan(1)
  }
  expect(await nameDishes(await photo('not_food'))).toMatchObject({ kind: 'ok', notFood: true, dishes: [] })
  for (const code of ['heavy_day', 'daily_cap', 'month_cap', 'resting']) {
    expect(await nameDishes(await photo(code))).toEqual({ kind: 'blocked', code })
  }
})

test('nothing is sent of a photo in another form, or after the person has left', async () => {
  const [png, jpeg] = [await photo('', 'image/png'), await photo()]
  const sent = jest.spyOn(globalThis, 'fetch')
  expect(await nameDishes(png)).toEqual({ kind: 'failed' })
  expect(await nameDishes(jpeg, AbortSignal.abort())).toEqual({ kind: 'failed' })
  expect(sent).not.toHaveBeenCalled()
})
