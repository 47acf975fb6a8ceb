import { useEffect, useState } from 'react'
import { folded, type Meal, type RecentFood, rankRecentFoods } from './meal-rules'

/** Before that nobody has read the list: a newer one may still take its place. */
const READ_MS = 700

const idOf = ({ name, portion }: RecentFood) => `${folded(name)}|${folded(portion)}`

/** What stood there before keeps its place, and new ones follow. */
function inPlace(foods: RecentFood[], before: RecentFood[]): RecentFood[] {
  const places = new Map(before.map((food, place) => [idOf(food), place]))
  const placeOf = (food: RecentFood) => places.get(idOf(food)) ?? before.length
  return [...foods].sort((a, b) => placeOf(a) - placeOf(b))
}

/**
 * Foods to eat again, the likeliest for a meal first. Each tap changes which those are, but none moves before the next meal:
 * the second of two quick taps would write down another food.
 */
export function useSteadyFoods(eaten: RecentFood[] | null, meal: Meal, isTapped: boolean): RecentFood[] {
  const [readOf, setRead] = useState<Meal | null>(null)
  const [shown, setShown] = useState<{ foods: RecentFood[]; of: RecentFood[] | null; meal: Meal }>({
    foods: [],
    of: null,
    meal,
  })
  useEffect(() => {
    const timer = setTimeout(() => setRead(meal), READ_MS)
    return () => clearTimeout(timer)
  }, [meal])
  if (isTapped && readOf !== meal) setRead(meal)
  if (!eaten || (shown.of === eaten && shown.meal === meal)) return shown.foods

  const likely = rankRecentFoods(eaten, meal)
  const foods = readOf === meal && shown.meal === meal ? inPlace(likely, shown.foods) : likely
  setShown({ foods, of: eaten, meal })
  return foods
}
