import { type Answer, ask, failed, mapAnswer } from '@/core/data/answer'
import { backend } from '@/core/data/backend'
import { changed } from '@/core/data/changed'
import { surely } from '@/core/data/last-press'
import { addOnce, rowName } from '@/core/data/writes'
import { isoDay, shiftDay } from '@/core/days'
import { uuidOf } from '@/core/ids'
import { MEALS, type Meal, mealLabel, PHOTO_ALONE, type RecentFood } from './meal-rules'

const FOOD = 'name, brand, portion, kcal, protein_g, carbs_g, fat_g, image_url, source, external_id'

/** Under which the phone keeps what is being added to a day. */
export const addDraftKey = (uid: string, day: string): string => `wendlow:food:draft:${uid}:${day}`

/** A food's columns; a typed name has no others. */
function columnsOf(food: Partial<RecentFood>) {
  return {
    brand: food.brand ?? null,
    portion: food.portion ?? null,
    kcal: food.kcal ?? null,
    protein_g: food.protein_g ?? null,
    carbs_g: food.carbs_g ?? null,
    fat_g: food.fat_g ?? null,
    source: food.source || 'manual',
    external_id: food.external_id ?? null,
    image_url: food.image_url ?? null,
  }
}

/** Saves an earlier food or a typed name, and answers the id under which it stands. */
export function saveFood(
  uid: string,
  food: RecentFood | { name: string },
  meal: Meal,
  id: string,
  at = new Date(),
  day = isoDay(at),
): Promise<Answer<{ id: string }>> {
  const row = { id, user_id: uid, local_date: day, meal, name: food.name.trim(), ...columnsOf(food) }
  return addOnce('food_logs', row, { back: ['id'] })
}

/** What was saved with one tap, in a sentence, and the way back. */
export type Eaten = { text: string; ids: string[]; undo: () => Promise<Answer<unknown>> }

/** Saves a food that was eaten now. */
export const eatNow = async (
  uid: string,
  food: RecentFood | { name: string },
  meal: Meal,
  id: string,
  at?: Date,
): Promise<Answer<Eaten>> =>
  mapAnswer(await saveFood(uid, food, meal, id, at), (saved) => ({
    text: `Saved to ${mealLabel(meal).toLowerCase()}: ${food.name.trim()}.`,
    ids: [saved.id],
    undo: () => removeFoods([saved.id]),
  }))

/** The last day before this one on which each meal was eaten, by more than a photo; null when it can't be read. */
export async function earlierMeals(
  uid: string,
  day: string,
  days = 7,
): Promise<Partial<Record<Meal, { date: string }>> | null> {
  try {
    const { data, error } = await backend
      .from('food_logs')
      .select('meal, local_date')
      .eq('user_id', uid)
      .neq('name', PHOTO_ALONE)
      .gte('local_date', shiftDay(day, -days))
      .lt('local_date', day)
      .order('local_date', { ascending: false })
    if (error) return null
    const latest: Partial<Record<Meal, { date: string }>> = {}
    for (const meal of MEALS) {
      const row = data.find((entry) => entry.meal === meal)
      if (row) latest[meal] = { date: row.local_date }
    }
    return latest
  } catch {
    return null
  }
}

/** For `failureWords`. */
export const MEAL_GONE = { 'food:meal-gone': 'That meal is not there any more.' }

/** What is written about a meal that was copied: its deletion may be on its way while it is copied once more. */
const aboutCopy = ([first]: string[]) => rowName('food_logs', { id: first })

/**
 * Eats an earlier day's meal again, and answers what was added. Photos and estimates stay where they are. Each food has one
 * copy a day, with an id that follows from its own: a page that doesn't show the copy yet offers it once more.
 */
export async function copyMeal(uid: string, from: string, meal: Meal, to: string): Promise<Answer<string[]>> {
  const earlier = await ask(
    backend
      .from('food_logs')
      .select(`id, ${FOOD}`)
      .eq('user_id', uid)
      .eq('local_date', from)
      .eq('meal', meal)
      .neq('name', PHOTO_ALONE)
      .order('created_at')
      .order('id')
      .returns<(RecentFood & { id: string })[]>(),
  )
  if (earlier.state !== 'ready') return earlier
  const rows = earlier.value.map((food) => ({
    id: uuidOf(`${food.id} ${to}`),
    user_id: uid,
    local_date: to,
    meal,
    name: food.name,
    ...columnsOf(food),
  }))
  if (rows.length === 0) return failed('refused', 'food:meal-gone')
  const ids = rows.map((row) => row.id)
  const added = await surely(aboutCopy(ids), () => ask(backend.from('food_logs').insert(rows)))
  // They go in one request, and so are all there or none. Nobody was told of those whose answer got lost.
  if (added.state === 'failed' && added.why === 'taken') changed('food_logs')
  else if (added.state !== 'ready') return added
  return { state: 'ready', value: ids }
}

const figure = (value: unknown) => (value === null || !Number.isFinite(Number(value)) ? null : Number(value))

/** What was eaten in the last thirty days, newest first: `rankRecentFoods` tells what is likely to be eaten again. */
export async function loadRecentFoods(uid: string): Promise<RecentFood[]> {
  const { data, error } = await backend
    .from('food_logs')
    .select(`${FOOD}, meal`)
    .eq('user_id', uid)
    .gte('local_date', shiftDay(isoDay(new Date()), -30))
    .order('created_at', { ascending: false })
    .limit(80)
    .returns<RecentFood[]>()
  if (error) throw error
  return data.map((row) => ({
    ...row,
    name: row.name ?? '',
    source: row.source ?? 'manual',
    kcal: figure(row.kcal),
    protein_g: figure(row.protein_g),
    carbs_g: figure(row.carbs_g),
    fat_g: figure(row.fat_g),
  }))
}

/** Takes back what was saved with one tap. What is gone already is as good. */
export const removeFoods = (ids: string[]): Promise<Answer<unknown>> =>
  surely(aboutCopy(ids), () => ask(backend.from('food_logs').delete().in('id', ids)))
