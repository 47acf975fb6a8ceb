/** A whole number with a comma between the thousands. */
export const grouped = (n: number): string => String(Math.round(n)).replace(/\B(?=(\d{3})+$)/g, ',')

/** Digits and separators of Arabic, Persian and Urdu keyboards as the ones that the app reads. */
export const plainDigits = (text: string): string =>
  text
    .replace(/[\u0660-\u0669\u06F0-\u06F9]/g, (digit) => String(digit.charCodeAt(0) & 15))
    .replaceAll('\u066B', '.')
    .replaceAll('\u066C', ',')

/** A typed number: "72,5 kg" is 72.5, since a comma is a decimal point. */
export function parseNumber(text: string): number | null {
  const digits = plainDigits(text)
    .replace(',', '.')
    .replace(/[^\d.]/g, '')
  const value = digits === '' ? Number.NaN : Number(digits)
  return Number.isFinite(value) ? value : null
}

/** A typed number of whole things: "8,420 steps" is 8420, since here a comma or point parts the thousands. */
export function parseWhole(text: string): number | null {
  const value = parseNumber(plainDigits(text).replace(/(\d)[\s.,'’](?=\d{3}(?!\d))/g, '$1'))
  return value === null ? null : Math.round(value)
}
