import { cutText } from '@/core/cut-text'
import { type Answer, ask, mapAnswer } from '@/core/data/answer'
import { backend } from '@/core/data/backend'
import { surely } from '@/core/data/last-press'
import { deleteOne, rowName } from '@/core/data/writes'
import { type FoodHit, sourceOf } from '../food-hit'
import { folded } from '../meal-rules'

export const NOT_SAVED = 'Could not save that. Check your connection and try again.'
export const MOST_KEPT = 1000

/** What tells one favourite from another. */
export const favouriteKey = ({ externalId, name, brand }: Pick<FoodHit, 'externalId' | 'name' | 'brand'>): string =>
  externalId ? `id:${externalId}` : `name:${folded(name)}|${folded(brand)}`

/** Newest first. */
export async function loadFavourites(uid: string): Promise<Answer<FoodHit[]>> {
  const answer = await ask(
    backend
      .from('food_favourites')
      .select('external_id, name, brand, image_url, kcal100, protein100, carbs100, fat100, serving')
      .eq('user_id', uid)
      .order('created_at', { ascending: false })
      .limit(MOST_KEPT),
  )
  return mapAnswer(answer, (rows) =>
    rows.map(({ external_id, image_url, ...food }) => ({
      ...food,
      externalId: external_id ?? '',
      imageUrl: image_url,
    })),
  )
}

const whichOf = (uid: string, food: FoodHit) => ({ user_id: uid, fav_key: favouriteKey(food) })

/** Null when it is kept, also when it was before; else the sentence to show. */
export async function addFavourite(uid: string, food: FoodHit): Promise<string | null> {
  const { externalId, imageUrl, brand, serving, kcal100, protein100, carbs100, fat100 } = food
  const which = whichOf(uid, food)
  const row = {
    ...which,
    name: cutText(food.name, 200),
    brand: brand && cutText(brand, 200),
    source: sourceOf(food),
    external_id: externalId || null,
    kcal100,
    protein100,
    carbs100,
    fat100,
    serving: serving && cutText(serving, 80),
    image_url: imageUrl && imageUrl.length <= 500 ? imageUrl : null,
  }
  const options = { onConflict: 'user_id,fav_key', ignoreDuplicates: true }
  const added = await surely(rowName('food_favourites', which), () =>
    ask(backend.from('food_favourites').upsert(row, options)),
  )
  if (added.state !== 'failed') return added.state === 'ready' ? null : NOT_SAVED
  console.info('[favourites] add failed', added.message)
  return added.code === '23514' ? 'This one cannot be kept as a favourite. You can still add it.' : NOT_SAVED
}

export async function removeFavourite(uid: string, food: FoodHit): Promise<string | null> {
  const removed = await deleteOne('food_favourites', whichOf(uid, food))
  if (removed.state === 'ready') return null
  if (removed.state === 'failed') console.info('[favourites] remove failed', removed.message)
  return NOT_SAVED
}
