import { parseMoney } from '@/core/numbers'

/**
 * Amounts are whole minor units of one currency (paisa, cents; yen have none) wherever they are stored, counted or passed.
 * Only this file turns typed words into them, and them into words.
 */
export type Currency = {
  /** Upper-case ISO 4217 code. */
  code: string
  symbol: string
  name: string
  /** How many digits its minor units have. Every stored amount hangs on it: it never changes. */
  decimals: 0 | 2
  /** A blank stands between symbol and number. */
  space: boolean
}

const currency = (code: string, symbol: string, name: string, space = false, decimals: 0 | 2 = 2): Currency => ({
  code,
  symbol,
  name,
  decimals,
  space,
})

/** In the order in which every picker shows them. */
export const CURRENCIES: readonly Currency[] = [
  currency('PKR', 'Rs', 'Pakistani rupee', true),
  currency('USD', '$', 'US dollar'),
  currency('GBP', '£', 'British pound'),
  currency('EUR', '€', 'Euro'),
  currency('AED', 'AED', 'UAE dirham', true),
  currency('SAR', 'SAR', 'Saudi riyal', true),
  currency('INR', '₹', 'Indian rupee'),
  currency('BDT', 'Tk', 'Bangladeshi taka', true),
  currency('CAD', 'CA$', 'Canadian dollar'),
  currency('AUD', 'A$', 'Australian dollar'),
  currency('TRY', '₺', 'Turkish lira'),
  currency('MYR', 'RM', 'Malaysian ringgit', true),
  currency('NGN', '₦', 'Nigerian naira'),
  currency('JPY', '¥', 'Japanese yen', false, 0),
]

/** The largest amount that one entry holds. */
export const MAX_MINOR = 100_000_000_000

/** An unknown code is a currency of its own: entries keep whatever they were saved in. */
export function currencyOf(code: string | null | undefined): Currency {
  const wanted = (code || 'USD').toUpperCase()
  const known = code ? CURRENCIES.find((one) => one.code === wanted) : undefined
  return known ?? currency(wanted, wanted, wanted, true)
}

/** Typed words as minor units, however many; null for what is no amount of this currency. */
function minorOf(text: string, code: string | null | undefined): number | null {
  const { decimals } = currencyOf(code)
  const amount = parseMoney(text, decimals)
  return amount && Math.round(amount * 10 ** decimals)
}

/** Typed words as minor units, from 1 to `MAX_MINOR`; null for what is no amount of this currency. */
export function parseAmount(text: string, code: string | null | undefined): number | null {
  const minor = minorOf(text, code)
  return minor && minor <= MAX_MINOR ? minor : null
}

/** What is wrong with a typed amount; null for a good one. Each form has its own sentence for these words. */
export function amountProblem(text: string, code: string | null | undefined): 'empty' | 'too_large' | 'invalid' | null {
  if (text.trim() === '') return 'empty'
  if (parseAmount(text, code) !== null) return null
  return minorOf(text, code) ? 'too_large' : 'invalid'
}

function partsOf(minor: number, { decimals }: Currency): [whole: string, fraction: string] {
  const size = Math.round(Math.abs(minor))
  const rest = size % 10 ** decimals
  return [String(Math.floor(size / 10 ** decimals)), rest === 0 ? '' : `.${String(rest).padStart(decimals, '0')}`]
}

/** "Rs 1,250", "$12.50", "-Rs 12.50". */
export function formatMoney(minor: number, code: string | null | undefined): string {
  const own = currencyOf(code)
  const [whole, fraction] = partsOf(minor, own)
  return `${minor < 0 ? '-' : ''}${own.symbol}${own.space ? ' ' : ''}${whole.replace(/\B(?=(\d{3})+$)/g, ',')}${fraction}`
}

/** The number alone, for fields and files: "1250", "12.50". */
export const amountText = (minor: number, code: string | null | undefined): string =>
  partsOf(minor, currencyOf(code)).join('')

/** What stands for an amount while amounts are hidden: "Rs ••••". */
export function maskedMoney(code: string | null | undefined): string {
  const { symbol, space } = currencyOf(code)
  return `${symbol}${space ? ' ' : ''}••••`
}

/** The same for somebody's own words, which may tell it, too: "petrol 3000". */
export const maskedWords = (text: string): string => text.replace(/\p{Nd}(?:[\p{Nd}.,]*\p{Nd})?/gu, '••••')
