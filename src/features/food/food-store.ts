import { backend } from '@/core/data/backend'
import { attempt, QUICK_FAILED, takingBack } from '@/core/data/quick-writes'
import type { IdFor } from '@/core/data/tries'
import { isoDay, shiftDay } from '@/core/days'
import { MEALS, type Meal, mealForHour, mealLabel, type RecentFood, rankRecentFoods } from './meal-rules'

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

/** Saves an earlier food or a typed name. Sent again with the same id it is stored once. */
export async function saveFood(
  uid: string,
  food: RecentFood | { name: string },
  meal: Meal,
  id: string,
  at = new Date(),
  day = isoDay(at),
): Promise<string | null> {
  const name = food.name.trim()
  if (!name) return 'What did you eat?'
  const row = { id, user_id: uid, local_date: day, meal, name, ...columnsOf(food) }
  const saved = await attempt('save food', () =>
    backend.from('food_logs').upsert(row, { onConflict: 'id', ignoreDuplicates: true }),
  )
  return saved ? null : QUICK_FAILED
}

/** Saves a food with one tap: what to say then, and the way back. */
export async function eatNow(uid: string, food: RecentFood | { name: string }, meal: Meal, idFor: IdFor, at?: Date) {
  const id = idFor('food')
  const error = await saveFood(uid, food, meal, id, at)
  if (error) return { error }
  return { text: `Saved to ${mealLabel(meal).toLowerCase()}: ${food.name.trim()}.`, undo: removeFoods([id]) }
}

/** The last day before this one on which each meal was eaten; null when it can't be read. */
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

/** Eats an earlier day's meal again. Photos and estimates stay where they are. */
export async function copyMeal(
  uid: string,
  from: string,
  meal: Meal,
  to: string,
  idFor: IdFor,
): Promise<{ error: string | null; ids: string[] }> {
  const earlier = await attempt('read meal', () =>
    backend
      .from('food_logs')
      .select(`id, ${FOOD}`)
      .eq('user_id', uid)
      .eq('local_date', from)
      .eq('meal', meal)
      .order('created_at')
      .returns<(RecentFood & { id: string })[]>(),
  )
  if (!earlier) return { error: QUICK_FAILED, ids: [] }
  const rows = (earlier.data ?? []).map((food) => ({
    id: idFor(`food:${food.id}`),
    user_id: uid,
    local_date: to,
    meal,
    name: food.name,
    ...columnsOf(food),
  }))
  if (rows.length === 0) return { error: 'That meal is not there any more.', ids: [] }
  const saved = await attempt('copy meal', () =>
    backend.from('food_logs').upsert(rows, { onConflict: 'id', ignoreDuplicates: true }),
  )
  return saved ? { error: null, ids: rows.map(({ id }) => id) } : { error: QUICK_FAILED, ids: [] }
}

const figure = (value: unknown) => (value === null || !Number.isFinite(Number(value)) ? null : Number(value))

/** What was eaten in the last thirty days, the likeliest for this hour first; null when it can't be read. */
export async function loadRecentFoods(uid: string, limit = 4, now = new Date()): Promise<RecentFood[] | null> {
  try {
    const { data, error } = await backend
      .from('food_logs')
      .select(`${FOOD}, meal`)
      .eq('user_id', uid)
      .gte('local_date', shiftDay(isoDay(now), -30))
      .order('created_at', { ascending: false })
      .limit(80)
      .returns<RecentFood[]>()
    if (error) return null
    const foods = data.map((row) => ({
      ...row,
      name: row.name ?? '',
      source: row.source ?? 'manual',
      kcal: figure(row.kcal),
      protein_g: figure(row.protein_g),
      carbs_g: figure(row.carbs_g),
      fat_g: figure(row.fat_g),
    }))
    return rankRecentFoods(foods, mealForHour(now.getHours()), limit)
  } catch {
    return null
  }
}

/** Takes back what was saved with one tap: done when at least one of them went. */
export const removeFoods = (ids: string[]) =>
  takingBack('undo food', () => backend.from('food_logs').delete().in('id', ids).select('id'))
