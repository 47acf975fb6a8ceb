import type { Fill } from '../all-records.ts'
import { yearsBefore } from '../dating.ts'
import { makePicture } from '../pictures.ts'
import { chance, insertAll, must, pick } from '../writing.ts'

const CAPTIONS = ['The harbour before the rain', 'Sana found the way up', 'Last light', 'Our usual bench']
/** As many different pictures as a day may need; further days show them again. */
const PICTURES = 12
const UPLOADS_AT_ONCE = 8

/** A few photos on one day in five, and always on the last two. Those of a year ago come back today. */
export const fill: Fill = async (me, days) => {
  const files = await Promise.all(Array.from({ length: PICTURES }, (_, n) => makePicture(`picture ${n}`)))
  const today = days.at(-1) as string
  const longAgo = [2, 1].map((years) => yearsBefore(today, years))
  const photos = [...new Set([...longAgo, ...days])].flatMap((day) => {
    const always = longAgo.includes(day) ? 4 : day === days.at(-2) ? 5 : day === days.at(-3) ? 1 : 0
    const count = always || (chance(day, 'photos') < 0.2 ? 1 + Math.floor(chance(day, 'count') * 4) : 0)
    return Array.from({ length: count }, (_, n) => ({
      file: files[Math.floor(chance(day, 'first') * PICTURES + n) % PICTURES] as Buffer,
      row: {
        local_date: day,
        path: `${me.id}/${day}-${Date.parse(day)}-${n}.jpg`,
        taken_at: `${day}T${10 + n * 2}:15:00Z`,
        date_source: 'photo',
        source: 'phone',
        caption: chance(day, n, 'caption') < 0.3 ? pick(CAPTIONS, day, n) : null,
      },
    }))
  })
  const bucket = me.client.storage.from('day-photos')
  for (let at = 0; at < photos.length; at += UPLOADS_AT_ONCE) {
    const batch = photos.slice(at, at + UPLOADS_AT_ONCE)
    await Promise.all(
      batch.map(async ({ file, row }) => must(await bucket.upload(row.path, file, { contentType: 'image/jpeg' }))),
    )
  }
  await insertAll(
    me,
    'day_photos',
    photos.map(({ row }) => row),
  )
}
