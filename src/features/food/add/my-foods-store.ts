import { cutText } from '@/core/cut-text'
import { type Answer, ask, mapAnswer } from '@/core/data/answer'
import { backend } from '@/core/data/backend'
import { addOnce } from '@/core/data/writes'
import { finder } from '@/core/find-words'
import type { FoodHit } from '../food-hit'
import { MOST_KEPT, NOT_SAVED } from './favourites-store'

/** A food as somebody reads it from its pack. Figures are of 100 g; NaN stands for a text that was no number. */
export type MyFoodInput = {
  name: string
  brand?: string
  kcal100: number | null
  protein100: number | null
  carbs100: number | null
  fat100: number | null
  servingG: number | null
}

const LONGEST = 120

/** Newest first. */
export async function loadMyFoods(uid: string): Promise<Answer<FoodHit[]>> {
  const answer = await ask(
    backend
      .from('my_foods')
      .select('id, name, brand, kcal100, protein100, carbs100, fat100, serving_g')
      .eq('user_id', uid)
      .order('created_at', { ascending: false })
      .limit(MOST_KEPT),
  )
  return mapAnswer(answer, (rows) => rows.map(({ id, serving_g, ...food }) => ({ ...food, ...ownFood(id, serving_g) })))
}

const ownFood = (id: string, grams: number | null) => ({
  externalId: `my:${id}`,
  imageUrl: null,
  serving: grams === null ? null : `${grams} g`,
})

/** The own foods whose name and brand hold every word. */
export function searchMyFoods(foods: FoodHit[], query: string): FoodHit[] {
  if (!query.trim()) return []
  const isFound = finder(query)
  return foods.filter(({ name, brand }) => isFound(name, brand))
}

const isWithin = (value: number | null, least: number, most: number) =>
  value === null || (value >= least && value <= most)

export function myFoodProblem({ name, kcal100, protein100, carbs100, fat100, servingG }: MyFoodInput): string | null {
  if (!name.trim()) return 'Give it a name, as on the pack.'
  if (!isWithin(kcal100, 0, 900)) return 'Calories per 100 g are between 0 and 900.'
  if (![protein100, carbs100, fat100].every((grams) => isWithin(grams, 0, 100))) {
    return 'Protein, carbs and fat per 100 g are between 0 and 100.'
  }
  return isWithin(servingG, 1, 5000) ? null : 'A serving is between 1 and 5,000 g.'
}

/** Sent again with the same id it is stored once. */
export async function addMyFood(
  uid: string,
  input: MyFoodInput,
  id: string,
): Promise<{ food: FoodHit } | { error: string }> {
  const problem = myFoodProblem(input)
  if (problem) return { error: problem }
  const { kcal100, protein100, carbs100, fat100, servingG } = input
  const name = cutText(input.name.trim(), LONGEST)
  const brand = cutText(input.brand?.trim() ?? '', LONGEST) || null
  const figures = { kcal100, protein100, carbs100, fat100 }
  const row = { id, user_id: uid, name, brand, ...figures, serving_g: servingG }
  const added = await addOnce('my_foods', row, { back: ['id'] })
  if (added.state === 'ready') return { food: { name, brand, ...figures, ...ownFood(added.value.id, servingG) } }
  if (added.state === 'failed') console.info('[my-foods] add failed', added.message)
  const isTaken = added.state === 'failed' && added.why === 'taken'
  return { error: isTaken ? 'You already have a food with that name and brand.' : NOT_SAVED }
}
