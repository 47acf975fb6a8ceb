import type { Fill } from '../all-records.ts'
import { makeFace, makeLabel } from '../pictures.ts'
import { chance, insertAll, must, pick } from '../writing.ts'

const TAGS = ['Calm', 'Smooth', 'Dry', 'Tight', 'Oily', 'Red', 'Breakout']
const FACTORS = ['Slept badly', 'Stress', 'Sun', 'Weather', 'New product']
const NOTES = ['Drier than yesterday, the heating is on.', 'Slept well, and it shows.', 'The chin again.']
const SIDES = ['front', 'left', 'right'] as const

const EVENING = [
  ['Cleanse', 'Oat cleanser'],
  ['Treat', 'Night serum'],
  ['Moisturise', 'Barrier cream'],
] as const

/** A shelf, an evening routine that uses it, sixty check-ins, and a photo from three sides each week. */
export const fill: Fill = async (me, days) => {
  const user_id = me.id
  const ago = (n: number) => days.at(-1 - n) ?? (days[0] as string)
  const soon = new Date(Date.parse(ago(0)) + 21 * 86_400_000).toISOString().slice(0, 10)
  const product = {
    ...{ user_id, brand: null, actives: [], opened_on: null, pao_months: null, expires_on: null, note: null },
    ...{ patch_started_on: null, patch_status: null, to_try: false, ingredients: null, archived_at: null },
  }
  const products =
    must(
      await me.client
        .from('skin_products')
        .insert([
          { ...product, name: 'Old toner', category: 'toner', archived_at: `${ago(20)}T19:00:00Z`, opened_on: ago(58) },
          { ...product, name: 'Daily sunscreen SPF 50', brand: 'Solea', category: 'sunscreen', expires_on: soon },
          {
            ...{ ...product, name: 'Barrier cream', brand: 'Field & Fern', category: 'moisturiser' },
            ...{ opened_on: ago(50), pao_months: 12, ingredients: 'Aqua, Glycerin, Squalane, Ceramide NP, Parfum' },
          },
          {
            ...{ ...product, name: 'Night serum', brand: 'Field & Fern', category: 'serum', actives: ['retinoid'] },
            ...{ opened_on: ago(12), pao_months: 6, note: 'Two evenings a week for now.' },
          },
          { ...product, name: 'Oat cleanser', category: 'cleanser', opened_on: ago(31), pao_months: 12 },
          {
            ...{ ...product, name: 'Glow toner', category: 'toner', actives: ['aha'] },
            ...{ opened_on: ago(4), patch_started_on: ago(4), patch_status: 'watching' },
          },
          { ...product, name: 'Azelaic gel', brand: 'Solea', category: 'treatment', to_try: true },
        ])
        .select('id, name'),
    ) ?? []
  const cream = products.find(({ name }) => name === 'Barrier cream')?.id
  const label = `${user_id}/products/${cream}/label.jpg`
  const bucket = me.client.storage.from('skin-photos')
  must(await bucket.upload(label, await makeLabel(), { contentType: 'image/jpeg' }))
  must(await me.client.from('skin_products').update({ photo_path: label }).eq('id', cream))

  await insertAll(me, 'skin_avoid', [
    { user_id, word: 'parfum', note: 'Itched for two days last spring.' },
    { user_id, word: 'coconut oil', note: null },
  ])

  const [routine] =
    must(
      await me.client
        .from('routines')
        .insert({ user_id, name: 'Evening skincare', part: 'evening', kind: 'skincare', emoji: '🧴', sort_order: 9 })
        .select('id'),
    ) ?? []
  await insertAll(
    me,
    'routine_steps',
    EVENING.map(([title, name], sort_order) => {
      const product_id = products.find((one) => one.name === name)?.id
      return {
        user_id,
        routine_id: routine?.id,
        title,
        minutes: 1,
        essential: sort_order !== 1,
        sort_order,
        product_id,
      }
    }),
  )

  const checked = days.slice(-71, -1).filter((day) => chance(day, 'skin') < 0.86)
  await insertAll(
    me,
    'skin_checkins',
    checked.map((local_date) => ({
      ...{ user_id, local_date, feel: 1 + Math.floor(chance(local_date, 'feel') ** 0.7 * 5) },
      tags: [...new Set([pick(TAGS, local_date, 1), pick(TAGS, local_date, 2)])],
      factors: chance(local_date, 'around') < 0.4 ? [pick(FACTORS, local_date)] : [],
      note: chance(local_date, 'note') < 0.15 ? pick(NOTES, local_date) : null,
    })),
  )

  const weeks = [56, 49, 42, 35, 28, 21, 14, 7].filter((n) => n < days.length)
  const photos = weeks.flatMap((n) => SIDES.map((area) => ({ area, day: ago(n), spots: Math.round(n / 4) })))
  const rows = await Promise.all(
    photos.map(async ({ area, day, spots }) => {
      const { file, copy } = await makeFace(area, spots)
      const row = { path: `${user_id}/${day}-${area}.jpg`, small_path: `${user_id}/${day}-small-${area}.jpg` }
      const contentType = 'image/jpeg'
      must(await bucket.upload(row.path, file, { contentType }))
      must(await bucket.upload(row.small_path, copy, { contentType }))
      return { ...row, user_id, local_date: day, area }
    }),
  )
  await insertAll(me, 'skin_photos', rows)
}
