import type { NotebookLook } from '@/core/look/notebook'
import type { MonthlyTheme } from './mission-rules'

function luminance(color: string): number | null {
  if (!/^#[\da-f]{6}$/i.test(color)) return null
  const [red = 0, green = 0, blue = 0] = [1, 3, 5].map((at) => {
    const c = Number.parseInt(color.slice(at, at + 2), 16) / 255
    return c <= 0.03928 ? c / 12.92 : ((c + 0.055) / 1.055) ** 2.4
  })
  return 0.2126 * red + 0.7152 * green + 0.0722 * blue
}

/** How well one colour is read on another, from 1 to 21; 0 where one of them is no colour. */
export function contrast(a: string, b: string): number {
  const [one, other] = [luminance(a), luminance(b)]
  if (one === null || other === null) return 0
  return (Math.max(one, other) + 0.05) / (Math.min(one, other) + 0.05)
}

/** The month's own colour where it can be read on the page. */
export function accentOf({ accentLight, accentDark }: MonthlyTheme, look: NotebookLook): string {
  const accent = look.isNight ? accentDark : accentLight
  return contrast(accent, look.page) >= 3 ? accent : look.amber
}

/** By day a ribbon is filled, as long as its letters can be read on it. */
export const isSolid = (accent: string, look: NotebookLook): boolean =>
  !look.isNight && contrast(look.sheet, accent) >= 4.5
