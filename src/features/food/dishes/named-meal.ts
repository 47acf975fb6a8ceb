import { cutText } from '@/core/cut-text'
import { finder } from '@/core/find-words'
import { type DishEstimate, dishById, MOST_DISHES, type NamedDish, type OilAnswer, rangeMidpoint } from './dish-rules'
import { OTHER_ID, PK_DISHES, TABLE_VERSION } from './dish-table'

/** A dish as the person checks it. */
export type SheetDish = {
  key: number
  id: string
  unit: string
  count: number
  /** The service wasn't sure of it. */
  low: boolean
  /** The person's own word for what the table lacks. */
  other?: string
}

/** What came of naming a photo's dishes, to be saved as one entry. */
export type NamedMeal = {
  name: string
  kcal: number | null
  kcalLow: number | null
  kcalHigh: number | null
  model: string | null
  dishes: { id: string; unit: string; count: number }[]
  oil: OilAnswer | null
  /** To be shown once it is saved. */
  note: string | null
}

export const SHORTEST_WORD = 2
export const LONGEST_WORD = 60
const LONGEST_NAME = 200

let lastKey = 0
const withKey = (dish: Omit<SheetDish, 'key'>): SheetDish => {
  lastKey += 1
  return { ...dish, key: lastKey }
}

export const sheetDish = ({ id, unit, count, confidence }: NamedDish): SheetDish =>
  withKey({ id, unit, count, low: confidence === 'low' })

/** One of a dish of the table, in its usual unit. */
export const addedDish = (id: string): SheetDish =>
  withKey({ id, unit: dishById(id)?.units[0]?.unit ?? 'piece', count: 1, low: false })

export const typedDish = (text: string): SheetDish =>
  withKey({ id: OTHER_ID, unit: 'piece', count: 1, low: false, other: cutText(text.trim(), LONGEST_WORD) })

/** What was typed and not tapped: the dish of the table that bears this very name, or the person's own word. */
export function dishOf(text: string): SheetDish {
  const same = PK_DISHES.find(({ name }) => name.toLowerCase() === text.trim().toLowerCase())
  return same ? addedDish(same.id) : typedDish(text)
}

export const dishName = ({ id, other }: Pick<SheetDish, 'id' | 'other'>): string =>
  id === OTHER_ID ? other || 'Something else' : (dishById(id)?.name ?? id)

/** Whether its figures hang on the oil. Where there are none yet, the answer is kept for them. */
export const isOily = (dishes: SheetDish[]): boolean => dishes.some(({ id }) => dishById(id)?.oily)

/** Dishes of the table whose names hold what is being typed. */
export function suggestions(text: string): { id: string; name: string }[] {
  if (text.trim().length < SHORTEST_WORD) return []
  const isFound = finder(text)
  return PK_DISHES.filter(({ name }) => isFound(name)).slice(0, 5)
}

type Making = {
  dishes: SheetDish[]
  oil: OilAnswer
  model: string | null
  estimate: DishEstimate
  /** Whether the person wants the figures in their day. */
  withNumbers: boolean
  /** Whether today is a heavy day; null when nobody can tell. Then figures can wait. */
  heavy: boolean | null
}

export function makeMeal({ dishes, oil, model, estimate, withNumbers, heavy }: Making): NamedMeal {
  const light = heavy === false
  const total = withNumbers && light ? estimate.total : null
  return {
    name: cutText(dishes.map(dishName).join(', '), LONGEST_NAME),
    kcal: total && rangeMidpoint(total),
    kcalLow: total?.low ?? null,
    kcalHigh: total?.high ?? null,
    model,
    dishes: dishes.map(({ id, unit, count }) => ({ id, unit, count })),
    oil: isOily(dishes) ? oil : null,
    note: withNumbers && !light ? 'Saved the photo and the dishes. Numbers can wait.' : null,
  }
}

/** A named meal as columns of its entry. */
export const mealColumns = ({ name, kcal, kcalLow, kcalHigh, model, dishes, oil }: NamedMeal) => ({
  name,
  kcal,
  kcal_low: kcalLow,
  kcal_high: kcalHigh,
  est_source: 'photo',
  est_model: model,
  dishes: dishes.slice(0, MOST_DISHES).map((dish) => ({ ...dish, oil, table: TABLE_VERSION })),
  protein_g: null,
  carbs_g: null,
  fat_g: null,
  brand: null,
  portion: null,
  external_id: null,
  image_url: null,
  source: 'manual',
})
