import { plainDigits } from '@/core/numbers'
import type { Figures, FoodHit } from '../food-hit'
import { folded, type RecentFood } from '../meal-rules'

const NOTHING: Figures = { kcal: null, protein_g: null, carbs_g: null, fat_g: null }
const A_THOUSAND = ['kg', 'l']

const toTenth = (n: number) => Math.round(n * 10) / 10

function gramsOf(found: RegExpExecArray | null): number | null {
  const amount = Number(found?.[1] ?? 0)
  return amount > 0 ? amount * (A_THOUSAND.includes(found?.[2]?.toLowerCase() ?? '') ? 1000 : 1) : null
}

/** "1,500" g without what parts the thousand. Packs do say "28.349 g". */
export const withoutMark = (text: string): string =>
  plainDigits(text)
    .trim()
    .replace(/^([1-9])[.,](?=\d{3}\s*(?:g|ml)?$)/i, '$1')

const amountOf = (text: string): number | null =>
  gramsOf(/^(\d*\.?\d+)\s*(kg|g|ml|l)?$/i.exec(withoutMark(text).replace(',', '.')))

/** A bare "2" is so many slices or bars: nobody weighs so little. */
const isCount = (text: string): boolean => /\d$/.test(withoutMark(text)) && (amountOf(text) ?? 10) < 10

/** "1,5 kg" is 1500, a bare "100" is grams, and a millilitre weighs a gram. Null for words and counts. */
export const gramsFromPortion = (text: string): number | null => (isCount(text) ? null : amountOf(text))

/** Packs say more than an amount: "1 bar (40 g)" is 40. Without a unit it is no weight. */
const gramsOfServing = (serving: string | null): number | null =>
  gramsOf(/(\d*\.?\d+)\s*(kg|g|ml|l)(?![\p{L}\d])/iu.exec((serving ?? '').replace(',', '.')))

export const scaleTo = (per100: number | null, grams: number | null): number | null =>
  per100 === null || grams === null || grams <= 0 ? null : toTenth((per100 * grams) / 100)

const OTHER_AMOUNT = /[¼½¾]|\b(half|quarter|third|two|three|four|five|six|couple|few|double)\b/i

/** "One bowl" and "1 bar" are a serving; "2 cups", "half a bar" and "about 100 g" say something else. */
const isServing = (portion: string) =>
  /^(1(?![\d.,/]))?\D*$/.test(plainDigits(portion).trim()) && !OTHER_AMOUNT.test(portion)

/** A food's figures for a portion. Without one, or where its words name no other amount, they are those of a serving. */
export function nutritionFor(food: FoodHit, portion: string): Figures {
  const grams = gramsFromPortion(portion) ?? (isServing(portion) ? gramsFromPortion(food.serving ?? '') : null)
  return {
    kcal: scaleTo(food.kcal100, grams),
    protein_g: scaleTo(food.protein100, grams),
    carbs_g: scaleTo(food.carbs100, grams),
    fat_g: scaleTo(food.fat100, grams),
  }
}

/**
 * An earlier entry's figures for another portion. `dropped`: they were given up, because the portions can't be compared.
 */
export function numbersFor(
  entry: Figures & Pick<RecentFood, 'portion'>,
  portion: string,
): Figures & { scaled: boolean; dropped: boolean } {
  const { kcal, protein_g, carbs_g, fat_g } = entry
  const figures = { kcal, protein_g, carbs_g, fat_g }
  if (folded(entry.portion) === folded(portion)) return { ...figures, scaled: false, dropped: false }
  const read = isCount(entry.portion ?? '') && isCount(portion) ? amountOf : gramsFromPortion
  const before = read(entry.portion ?? '')
  const now = read(portion)
  if (before === null || now === null) {
    return { ...NOTHING, scaled: false, dropped: Object.values(figures).some((figure) => figure !== null) }
  }
  const scaled = (figure: number | null) => (figure === null ? null : toTenth((figure * now) / before))
  return {
    kcal: scaled(kcal),
    protein_g: scaled(protein_g),
    carbs_g: scaled(carbs_g),
    fat_g: scaled(fat_g),
    scaled: true,
    dropped: false,
  }
}

export type PortionChoice = { label: string; grams: number }

export const portionText = ({ grams }: Pick<PortionChoice, 'grams'>): string => `${toTenth(grams)} g`

/** The pack's serving, where it tells one, and the usual weights beside it. */
export function portionsFor(food: Pick<FoodHit, 'serving'>): [PortionChoice, ...PortionChoice[]] {
  const serving = gramsOfServing(food.serving)
  const usual = [100, 50, 200]
    .filter((grams) => serving === null || Math.abs(grams - serving) >= 0.5)
    .map((grams) => ({ label: portionText({ grams }), grams }))
  const first = serving === null ? [] : [{ label: `1 serving, ${portionText({ grams: serving })}`, grams: serving }]
  return [...first, ...usual] as [PortionChoice, ...PortionChoice[]]
}

/** "100 kcal · 3.5 g protein"; empty for whoever doesn't want to see figures. */
export function portionLine(food: FoodHit, grams: number, show = true): string {
  if (!show) return ''
  const known = [
    food.kcal100 !== null && `${Math.round((food.kcal100 * grams) / 100)} kcal`,
    food.protein100 !== null && `${scaleTo(food.protein100, grams)} g protein`,
  ]
  return known.filter(Boolean).join(' · ') || 'no figures'
}

/** The closest names first. Foods without calories fall behind others that match as well. */
export function rankFoods(query: string, foods: FoodHit[]): FoodHit[] {
  const asked = folded(query)
  const score = ({ name, kcal100 }: FoodHit) => {
    const own = folded(name)
    const match = own === asked ? 0 : own.startsWith(asked) ? 1 : own.split(/\s+/).includes(asked) ? 2 : 3
    return match * 10 + (kcal100 === null ? 5 : 0)
  }
  return foods
    .map((food) => ({ food, score: score(food) }))
    .sort((a, b) => a.score - b.score || a.food.name.length - b.food.name.length)
    .map(({ food }) => food)
}
