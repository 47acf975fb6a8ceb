import { type Answer, type Call, type Context, Refusal } from '../http.ts'

// Stands in for a service that looks at photos. Nothing of a photo is kept or logged.

/** A photo of 25 MB, as Base64 and with what is sent beside it. */
const LARGEST = 36_000_000

const dish = (dish_id: string, count: number, unit: string, confidence: string) => ({
  dish_id,
  count,
  unit,
  confidence,
})

const MEALS = [
  [dish('daal_chana', 1, 'katori', 'high'), dish('roti', 2, 'piece', 'high'), dish('salad', 0.5, 'plate', 'low')],
  [dish('boiled_egg', 2, 'piece', 'high'), dish('chai_milk_sugar', 1, 'cup', 'medium')],
  [
    dish('chicken_karahi', 3, 'serving_spoon', 'medium'),
    dish('naan', 1, 'piece', 'high'),
    dish('other', 1, 'cup', 'low'),
  ],
]

/** Words at the end of a photo's points ask for another answer than a meal. */
const ASKED = /(not_food|heavy_day|daily_cap|month_cap|resting)\xff\xd9$/

export default async function photoDishes(call: Call, { db }: Context): Promise<Answer> {
  if (!call.claims.sub) throw new Refusal(401, { error: 'not_signed_in' })
  const photo = photoIn(await call.body(LARGEST))
  if (!photo) throw new Refusal(400, { error: 'no_photo' })

  const asked = ASKED.exec(photo.subarray(-20).toString('latin1'))?.[1]
  if (asked === 'not_food') return { status: 200, body: { ok: true, not_food: true, dishes: [], model: 'stand-in' } }
  const [on] = await db.admin((tx) =>
    tx.query(`select from app_config where key = 'feature.photo_estimates.enabled' and value = 'true'`),
  )
  const code = asked ?? (on ? null : 'resting')
  if (code) return { status: 200, body: { ok: false, code } }
  return {
    status: 200,
    body: { ok: true, not_food: false, dishes: MEALS[photo.length % MEALS.length], model: 'stand-in' },
  }
}

/** Null when there is none. The parser's own words would quote what was sent. */
function photoIn(body: Buffer): Buffer | null {
  try {
    const photo = Buffer.from(JSON.parse(body.toString()).image_b64, 'base64')
    return photo.subarray(0, 3).toString('hex') === 'ffd8ff' ? photo : null
  } catch {
    return null
  }
}
