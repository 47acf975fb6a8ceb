/** A whole number with a comma between the thousands. */
export const grouped = (n: number): string => String(Math.round(n)).replace(/\B(?=(\d{3})+$)/g, ',')

/**
 * The zeros of the keyboards' digits, whose other nine follow them: Arabic, Persian, Devanagari, Bengali, Gurmukhi, Gujarati,
 * Tamil, Telugu, Kannada, Malayalam, Thai, Burmese, Khmer and full-width.
 */
const ZEROS = [...'\u0660\u06F0\u0966\u09E6\u0A66\u0AE6\u0BE6\u0C66\u0CE6\u0D66\u0E50\u1040\u17E0\uFF10']

const MARKS: Record<string, string> = {
  '\u066B': '.',
  '\u066C': ',',
  '\uFF0E': '.',
  '\uFF0C': ',',
  '\uFF1A': ':',
  '\uFF0D': '-',
  '\u2212': '-',
}

function plainDigit(digit: string): string {
  const values = ZEROS.map((zero) => digit.charCodeAt(0) - zero.charCodeAt(0))
  return String(values.find((value) => value >= 0 && value < 10) ?? digit)
}

/** The digits, and the marks in numbers and times, of all keyboards as the ones that the app reads. No sign is added or lost. */
export const plainDigits = (text: string): string =>
  text
    .replace(/\p{Nd}/gu, plainDigit)
    .replace(/[\u066B\u066C\uFF0E\uFF0C\uFF1A\uFF0D\u2212]/g, (mark) => MARKS[mark] ?? mark)

/** A typed code, username or time with the letters and digits that these are made of: Japanese keyboards have wide ones. */
export const plainCode = (text: string): string => plainDigits(text.normalize('NFKC'))

/** What a field for whole numbers, or for a code, takes of what is typed into it. */
export const onlyDigits = (text: string): string => plainDigits(text).replace(/\D/g, '')

/** The same for a number that may have decimals: its marks stay. */
export const onlyFigure = (text: string): string =>
  plainDigits(text)
    .replaceAll('،', ',')
    .replace(/[^\d.,]/g, '')

/** Copied from an Arabic or Hebrew text, a number brings signs that nobody sees. */
const withoutFormat = (text: string): string => text.replace(/\p{Cf}/gu, '')

/** "1,250", "1.250": a thousand to some, and to others one and a quarter. */
const UNCLEAR = /^[1-9]\d{0,2}[.,]\d{3}$/
/** Blanks and apostrophes part thousands, too, and in India groups of two: "1,50,000". */
const GROUPED = /^([1-9]\d{0,2}([.,\s'’])(?:\d{2,3}\2)*\d{3})(?:(?!\2)[.,](\d*))?$/
const PLAIN = /^(\d*)([.,]?)(\d*)$/

/**
 * A typed number and how many decimals it has. Where both marks stand, the last one is the decimal one; one that stands twice
 * parts thousands. `parts` tells whether the mark of an unclear one does.
 */
function readNumber(text: string, parts: (unclear: string) => boolean): { value: number; decimals: number } | null {
  const typed = withoutFormat(plainDigits(text))
    .replaceAll('،', ',')
    .trim()
    // Keyboards set a blank behind a comma by themselves.
    .replace(/\s*([.,])\s*/g, '$1')
  const isDecimal = UNCLEAR.test(typed) && !parts(typed)
  const [, whole = '', , decimals = ''] = (isDecimal ? null : GROUPED.exec(typed)) ?? PLAIN.exec(typed) ?? []
  if (whole + decimals === '') return null
  return { value: Number(`${whole.replace(/\D/g, '')}.${decimals}`), decimals: decimals.length }
}

/** Every field is for metric figures and calories: "160 lbs" are no 160 kg. */
const OTHER_UNIT = /\d\s*(?:lbs?|pounds?|st|stones?|(?:fl\.?\s*)?oz|ounces?|mi|miles?|ft|feet|kj)(?![a-z])/i

/** "72.5 kg" without its unit, and without what was pasted before it: "Weight: 72.5", "~70". */
function unitless(text: string): string {
  const typed = withoutFormat(plainDigits(text))
  return OTHER_UNIT.test(typed) ? '' : (/^(?:[^\p{N}.,-]*[\s\p{S}:])?(.*\p{Nd})\P{N}*$/su.exec(typed)?.[1] ?? '')
}

/**
 * A typed weight, length or whatever else may have three decimals: "72,5 kg" is 72.5, and "1,234" is 1.234. Of what nobody counts
 * in thousandths, such as minutes and grams, it is 1234 (`inWholes`).
 */
export const parseNumber = (text: string, inWholes = false): number | null =>
  readNumber(unitless(text), () => inWholes)?.value ?? null

/** A typed number of whole things: "8,420 steps" is 8420, since here a comma or point parts the thousands. */
export function parseWhole(text: string): number | null {
  const number = readNumber(unitless(text), () => true)
  return number && Math.round(number.value)
}

/** The same for a field that has sentences of its own for "2200.5" and "-1": they stay, and "2.000" is "2000". */
export const withoutThousands = (text: string): string =>
  String(readNumber(text, () => true)?.value ?? plainDigits(text).trim())

/**
 * A typed amount of money in whole units: "12,50" is 12.5, and "1,250" is 1250. Null for "1.250", where nobody knows what was
 * meant, and for whatever has more decimals than the currency.
 */
export function parseMoney(text: string, decimals: number): number | null {
  const typed = withoutFormat(plainDigits(text)).trim()
  const number = /^\d.*[^.]$|^\d$/s.test(typed) ? readNumber(typed, (unclear) => unclear.includes(',')) : null
  return number && number.decimals <= decimals ? number.value : null
}

/**
 * A typed distance, time or count of something: "42.195" is 42.195, but "1.000" is a thousand. Of what nobody counts in
 * thousandths, such as minutes and pages, "1,250" is 1250 as well (`inWholes`).
 */
export const parseMeasure = (text: string, inWholes = false): number | null =>
  readNumber(text, (unclear) => inWholes || unclear.endsWith('000'))?.value ?? null
