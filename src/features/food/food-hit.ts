/** A food that can be picked, from the public catalogue, the favourites or one's own foods. Unknown figures are null, never 0. */
export type FoodHit = {
  /** The catalogue's product code, "my:<id>" for an own food, or empty. */
  externalId: string
  name: string
  brand: string | null
  imageUrl: string | null
  kcal100: number | null
  protein100: number | null
  carbs100: number | null
  fat100: number | null
  /** As the pack says it: "30 g" or "1 bar (40 g)". */
  serving: string | null
}

/** The figures of a portion, named as the columns of an entry. */
export type Figures = {
  kcal: number | null
  protein_g: number | null
  carbs_g: number | null
  fat_g: number | null
}

export const isOwnFood = ({ externalId }: Pick<FoodHit, 'externalId'>): boolean => externalId.startsWith('my:')

export const sourceOf = (food: Pick<FoodHit, 'externalId'>) =>
  !food.externalId ? 'manual' : isOwnFood(food) ? 'my_food' : 'openfoodfacts'
