import { oneLine, partsWithin } from '@/core/cut-text'
import { daysBetween, parseDay, shiftDayByMonths } from '@/core/days'
import type { SkinProduct, TestSpotStatus } from './records'
import { activeLabel, categoryLabel } from './skin-words'

const MONTHS = ['Jan', 'Feb', 'Mar', 'Apr', 'May', 'Jun', 'Jul', 'Aug', 'Sep', 'Oct', 'Nov', 'Dec']
const monthIn = (day: string) => MONTHS[Number(day.slice(5, 7)) - 1] ?? ''
/** "4 Mar"; what is no day stays as it is. */
export const shortDate = (day: string): string => (parseDay(day) ? `${Number(day.slice(8, 10))} ${monthIn(day)}` : day)

export type ShelfLifeLine = { line: string; past: boolean; soon: boolean }

/** Until when a product is good, by whichever date comes first; null where none is known. */
export function shelfLife(
  { openedOn, paoMonths, expiresOn }: Pick<SkinProduct, 'openedOn' | 'paoMonths' | 'expiresOn'>,
  today: string,
): ShelfLifeLine | null {
  const opened =
    openedOn && paoMonths ? { until: shiftDayByMonths(openedOn, paoMonths), label: `${paoMonths}M on the jar` } : null
  const printed = expiresOn ? { until: expiresOn, label: 'printed date' } : null
  const first = opened && printed ? (printed.until < opened.until ? printed : opened) : (opened ?? printed)
  if (!first) return null
  const month = `${monthIn(first.until)} ${first.until.slice(0, 4)}`
  const days = daysBetween(today, first.until)
  if (days < 0) return { line: `Past its ${first.label} (${month})`, past: true, soon: false }
  if (days > 30) return { line: `Good until about ${month} by its ${first.label}`, past: false, soon: false }
  const left = days <= 1 ? 'About a day left' : `About ${days} days left`
  return { line: `${left} by its ${first.label}`, past: false, soon: true }
}

/** Null where no test spot is set. */
export function testSpotLine(startedOn: string | null, status: TestSpotStatus | null, today: string): string | null {
  if (!startedOn || !status) return null
  if (status === 'fine') return 'Test spot: no reaction'
  if (status === 'reacted') return 'Test spot: it reacted'
  const day = Math.max(1, daysBetween(startedOn, today) + 1)
  return day > 10 ? `Test spot, day ${day}. Time to note how it went` : `Test spot, day ${day} of 7 to 10`
}

/** The shelf as a text to share. */
export function shelfText(products: readonly SkinProduct[]): string {
  const there = products.filter(({ archivedAt }) => !archivedAt)
  const [shelf, toTry] = [there.filter((product) => !product.toTry), there.filter((product) => product.toTry)]
  const lineOf = (product: SkinProduct) => {
    const opened = product.toTry ? null : product.openedOn
    const parts = [
      product.name.trim() || 'Product',
      product.brand?.trim(),
      product.category && product.category !== 'other' && categoryLabel(product.category),
      ...[...new Set(product.actives)].map(activeLabel),
      opened && `opened ${parseDay(opened) ? `${shortDate(opened)} ${opened.slice(0, 4)}` : opened}`,
    ]
    const ingredients = oneLine(product.ingredients ?? '')
    return [partsWithin(parts.filter(Boolean).join(' · ')), ...(ingredients ? [`    Ingredients: ${ingredients}`] : [])]
  }
  return [
    'My skincare shelf',
    '',
    ...(shelf.length === 0 ? ['Nothing on it yet.'] : shelf.flatMap(lineOf)),
    ...(toTry.length === 0 ? [] : ['', 'To try', ...toTry.flatMap(lineOf)]),
    '',
    'From Wendlow.',
  ].join('\n')
}
