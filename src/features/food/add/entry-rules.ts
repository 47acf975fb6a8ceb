import { cutText } from '@/core/cut-text'
import { parseNumber, parseWhole } from '@/core/numbers'
import { type Figures, type FoodHit, sourceOf } from '../food-hit'
import { FIGURES_ALONE, type Meal, PHOTO_ALONE, type RecentFood } from '../meal-rules'
import type { PickedPhoto } from '../photo-store'
import { numbersFor, nutritionFor, portionsFor, portionText, withoutMark } from './portion-rules'

/** What the sheet holds. A picked food and one eaten lately exclude each other. */
export type AddForm = {
  /** Null until one is chosen. */
  meal: Meal | null
  /** What is looked for, and the name of what isn't picked. */
  text: string
  food: FoodHit | null
  recent: RecentFood | null
  portion: string
  /** The portion came with the pick, and goes with it. */
  filled: boolean
  kcal: string
  protein: string
  photo: PickedPhoto | null
}

export const EMPTY_FORM: AddForm = {
  meal: null,
  text: '',
  food: null,
  recent: null,
  portion: '',
  filled: false,
  kcal: '',
  protein: '',
  photo: null,
}

export const hasEntry = ({ food, recent, text, kcal, protein, photo }: AddForm): boolean =>
  !!food || !!recent || !!photo || [text, kcal, protein].some((words) => words.trim() !== '')

type Picks = Pick<AddForm, 'food' | 'recent' | 'portion' | 'filled'>

/** Another pick, or none. A portion that the person typed stays; the last pick's goes. */
function pick(form: Picks, food: FoodHit | null, recent: RecentFood | null, portion: string): Picks {
  const isOwn = form.portion.trim() !== '' && !form.filled
  return { food, recent, portion: isOwn ? form.portion : portion, filled: !isOwn }
}

export const pickFood = (form: Picks, food: FoodHit): Picks => pick(form, food, null, portionText(portionsFor(food)[0]))

/** The numbers are those of the portion that was eaten. */
export const pickRecent = (recent: RecentFood): Picks => ({
  food: null,
  recent,
  portion: recent.portion ?? '',
  filled: true,
})

export const dropPick = (form: Picks): Picks => pick(form, null, null, '')

/** A number of grams or calories, as nobody counts them in thousandths: a serving of "1,500" g. */
export const parseLarge = (text: string): number | null => parseNumber(withoutMark(text))

/** A typed figure: null for none, NaN for what is no number. */
export const figureOf = (text: string, read = parseNumber): number | null =>
  text.trim() === '' ? null : (read(text) ?? Number.NaN)

const isWithin = (figure: number | null, most: number) => figure === null || (figure >= 0 && figure <= most)

type Entry = Figures & {
  name: string
  brand: string | null
  portion: string | null
  source: string
  external_id: string | null
  image_url: string | null
}

const LONGEST = 500

/** The columns of what was picked or typed, or the sentence that says what is missing. */
export function entryOf(form: AddForm): { entry: Entry } | { problem: string } {
  const { food, recent, photo } = form
  const isTyped = !food && !recent
  const kcal = isTyped ? figureOf(form.kcal, parseWhole) : null
  const protein = isTyped ? figureOf(form.protein) : null
  if (!isWithin(kcal, 10_000)) return { problem: 'Calories should be a number up to 10000.' }
  if (!isWithin(protein, 1000)) return { problem: 'Protein should be grams, up to 1000.' }

  const hasFigure = kcal !== null || protein !== null
  const unnamed = hasFigure ? FIGURES_ALONE : photo ? PHOTO_ALONE : ''
  const name = cutText((food ?? recent)?.name.trim() || form.text.trim() || unnamed, LONGEST)
  if (!name) return { problem: 'What did you eat?' }

  const portion = cutText(form.portion.trim(), LONGEST) || null
  if (food) {
    return {
      entry: {
        ...nutritionFor(food, form.portion),
        name,
        brand: food.brand && cutText(food.brand, LONGEST),
        portion: portion ?? (food.serving && cutText(food.serving, LONGEST)),
        source: sourceOf(food),
        external_id: food.externalId || null,
        image_url: food.imageUrl,
      },
    }
  }
  if (recent) {
    const { scaled: _scaled, dropped: _dropped, ...figures } = numbersFor(recent, form.portion)
    const { brand, source, external_id, image_url } = recent
    return { entry: { ...figures, name, brand, portion, source, external_id, image_url } }
  }
  const protein_g = protein === null ? null : Math.round(protein * 10) / 10
  const figures = { kcal, protein_g, carbs_g: null, fat_g: null }
  return { entry: { ...figures, name, brand: null, portion, source: 'manual', external_id: null, image_url: null } }
}

/** What the chosen portion comes to, in a sentence; null where there is nothing to say. */
export function figuresLine({ food, recent, portion }: Pick<AddForm, 'food' | 'recent' | 'portion'>): string | null {
  if (food) {
    // The food's own line says that it has none.
    if (food.kcal100 === null) return null
    const { kcal } = nutritionFor(food, portion)
    if (kcal === null) return 'Give a portion in grams and the numbers fill themselves in'
    return `That works out at about ${Math.round(kcal)} kcal`
  }
  if (!recent) return null
  const { kcal, scaled, dropped } = numbersFor(recent, portion)
  if (dropped) return 'A different portion, so the numbers are left out rather than guessed'
  if (kcal === null) return 'Logged by name, as last time'
  return `${scaled ? 'Scaled to this portion: about' : 'Same as last time:'} ${Math.round(kcal)} kcal`
}
