export const MEALS = ['breakfast', 'lunch', 'dinner', 'snack'] as const
export type Meal = (typeof MEALS)[number]

const LABELS: Record<string, string> = { breakfast: 'Breakfast', lunch: 'Lunch', dinner: 'Dinner' }

export const mealLabel = (meal: string): string => LABELS[meal] ?? 'Snacks'

export function mealForHour(hour: number): Meal {
  // After midnight nobody has breakfast yet, least of all on the page of the day before.
  if (hour < 4) return 'snack'
  if (hour < 11) return 'breakfast'
  if (hour < 16) return 'lunch'
  return hour < 22 ? 'dinner' : 'snack'
}

/** What is written where somebody gave no name. Nobody can tell by it what to eat again. */
export const FIGURES_ALONE = 'Quick add'
export const PHOTO_ALONE = 'Photo'
const NAMELESS = ['', FIGURES_ALONE, PHOTO_ALONE]

/** An earlier entry offered again. The figures are those of its portion; one that isn't known is null, never 0. */
export type RecentFood = {
  name: string
  brand: string | null
  portion: string | null
  kcal: number | null
  protein_g: number | null
  carbs_g: number | null
  fat_g: number | null
  image_url: string | null
  source: string
  external_id: string | null
  /** Only on entries as they were loaded. */
  meal?: string | null
}

/** A food's words as they are compared. */
export const folded = (text: string | null) => (text ?? '').trim().toLowerCase()

/**
 * The foods eaten most often, those of the given meal first. The same food in another portion counts as another one. The
 * list comes newest first, and of equals the newest leads.
 */
export function rankRecentFoods(newestFirst: RecentFood[], meal: string, n = 12): RecentFood[] {
  const ranked = new Map<string, { food: RecentFood; score: number }>()
  for (const { meal: eatenAt, ...food } of newestFirst) {
    if (NAMELESS.includes(food.name.trim())) continue
    const identity = `${folded(food.name)}|${folded(food.portion)}`
    const known = ranked.get(identity) ?? { food: { ...food, name: food.name.trim() }, score: 0 }
    known.score += eatenAt === meal ? 3 : 1
    ranked.set(identity, known)
  }
  return [...ranked.values()]
    .sort((a, b) => b.score - a.score)
    .slice(0, n)
    .map(({ food }) => food)
}
