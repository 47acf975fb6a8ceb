/** A meal whose dishes were named from its photo, as it is handed over to be saved. */
export type NamedMeal = {
  name: string
  kcal: number | null
  kcalLow: number | null
  kcalHigh: number | null
  /** Which model named the dishes. */
  model: string | null
  dishes: { id: string; unit: string; count: number }[]
  /** What was said about oil, where a dish is fried. */
  oil: string | null
  /** For the food page to show once it is saved. */
  note: string | null
}
