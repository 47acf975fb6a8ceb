import { monthDays, monthOf, parseDay } from '@/core/days'
import { plainDigits } from '@/core/numbers'
import type { ProductWords } from '../products-store'
import type { SkinProduct } from '../records'

/** A product as its form holds it: texts as they are typed. */
export type ProductForm = Omit<ProductWords, 'brand' | 'note' | 'ingredients' | 'expiresOn'> & {
  brand: string
  note: string
  ingredients: string
  /** The printed date, "2027-05" or "2027-05-31". */
  expiry: string
}

export const emptyForm = (toTry: boolean): ProductForm => ({
  name: '',
  brand: '',
  category: '',
  actives: [],
  openedOn: null,
  paoMonths: null,
  expiry: '',
  patchStartedOn: null,
  patchStatus: null,
  note: '',
  toTry,
  ingredients: '',
})

export const formOf = ({ id, photoPath, archivedAt, expiresOn, ...product }: SkinProduct): ProductForm => ({
  ...product,
  brand: product.brand ?? '',
  note: product.note ?? '',
  ingredients: product.ingredients ?? '',
  expiry: typedExpiry(expiresOn),
})

/** The last day of a month stands for the month. */
function typedExpiry(day: string | null): string {
  if (!day) return ''
  return monthDays(monthOf(day)).to === day ? monthOf(day) : day
}

export const NO_DATE = 'Use a date like 2027-05.'
/** The same beside "Save", from where the field may be out of sight. */
export const NO_EXPIRY = "The printed expiry isn't a date yet."

/** The printed date: a day, null for none, or undefined for what is no date. */
export function parseExpiry(text: string): string | null | undefined {
  if (text.trim() === '') return null
  const [, year = '', month = '', day] = /^(\d{4})-(\d{1,2})(?:-(\d{1,2}))?$/.exec(plainDigits(text).trim()) ?? []
  if (year < '2000' || year > '2100' || Number(month) < 1 || Number(month) > 12) return undefined
  const inMonth = `${year}-${month.padStart(2, '0')}`
  if (day === undefined) return monthDays(inMonth).to
  return parseDay(`${inMonth}-${day.padStart(2, '0')}`) ?? undefined
}

/** What is known of something only once one has it. */
const OF_THE_JAR = { openedOn: null, paoMonths: null, expiresOn: null, patchStartedOn: null, patchStatus: null }

/** What is stored of a form, or of the fields of it that were changed. A wish has no jar yet. */
export function wordsOf<F extends Partial<ProductForm>>(
  { expiry, ...words }: F,
  toTry: boolean,
): Partial<ProductWords> {
  return {
    ...words,
    ...(expiry !== undefined && { expiresOn: parseExpiry(expiry) ?? null }),
    ...(words.category === '' && { category: 'other' }),
    ...(toTry && OF_THE_JAR),
  }
}
