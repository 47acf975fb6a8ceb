import { backend } from '@/core/data/backend'
import { readDay } from '@/core/day/day-rows'
import { isoDay, shiftDay } from '@/core/days'
import { newPerson } from '../../../backend/testing'
import source from './day-source'

test("a day tells of the skin, of photos and of what was opened, and of no other day's", async () => {
  const me = await newPerson()
  await backend.auth.signInWithPassword(me)
  const today = isoDay(new Date())
  const march = '2026-03-10'
  const photo = (n: number, local_date: string) => ({ path: `${me.id}/${n}.jpg`, local_date })
  await Promise.all([
    backend.from('skin_checkins').insert([
      { local_date: today, feel: 2, tags: ['Dry'], factors: ['Stress', 'Sun'], note: null },
      { local_date: march, feel: 4, tags: [], factors: ['Travel'], note: 'The new pillow,\nperhaps' },
    ]),
    backend.from('skin_photos').insert([photo(1, today), photo(2, march), photo(3, march)]),
    backend.from('skin_products').insert([
      { name: 'Serum', opened_on: today, patch_started_on: today },
      { name: 'Toner', opened_on: shiftDay(today, -1), patch_started_on: null },
    ]),
  ])
  const linesOn = async (day: string) =>
    ((await readDay(me.id, day, [source])(source)) ?? []).map(({ text, detail, at }) => [text, detail, at !== null])
  expect(await linesOn(today)).toEqual([
    ['Skin felt not great · dry', 'Around it: stress, sun', true],
    ['Took a skin photo', 'Private, only you can see them', true],
    ['Opened Serum', undefined, false],
    ['Started a test spot with Serum', undefined, false],
  ])
  expect(await linesOn(march)).toEqual([
    ['Skin felt good', 'Around it: travel · The new pillow, perhaps', false],
    ['Took 2 skin photos', 'Private, only you can see them', false],
  ])
})
