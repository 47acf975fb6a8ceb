import { font } from '@/core/look/notebook'
import type { Mood } from '@/features/moods/mood-rules'

/** The paper by day and by night. The home screen follows the phone's own setting, not the app's. */
export const LIGHT = {
  page: '#F6F1E7',
  sheet: '#FFFDF8',
  raised: '#F0E9DC',
  ink: '#1D2A23',
  inkSoft: '#57625B',
  inkFaint: '#767F78',
  line: '#E4DCCC',
  lineStrong: '#CFC4AF',
  amber: '#E3741C',
  amberText: '#9A4A0C',
  amberInk: '#1B1206',
} satisfies Record<string, `#${string}`>

export type WidgetLook = { readonly [colour in keyof typeof LIGHT]: `#${string}` }

export const NIGHT: WidgetLook = {
  page: '#0C0C0B',
  sheet: '#24231F',
  raised: '#312F2B',
  ink: '#F2EDE3',
  inkSoft: '#C9C3B8',
  inkFaint: '#9A948A',
  line: '#3C3A35',
  lineStrong: '#55524B',
  amber: '#EE8A35',
  amberText: '#F5B57A',
  amberInk: '#1B1206',
}

export const FONT = { regular: font.regular, semibold: font.semibold, bold: font.bold }

export const QUICK_MOODS: readonly Mood[] = ['happy', 'calm', 'okay', 'tired', 'down']

/** The app's lamp, alight once today's page is written. */
export function lampSvg(look: WidgetLook, lit: boolean): string {
  const bulb = lit
    ? `<circle cx="24" cy="31" r="5.5" fill="${look.amber}"/>
       <path d="M15 38L12 41M33 38L36 41M24 40V44" stroke="${look.amber}" stroke-width="2" stroke-linecap="round"/>`
    : `<circle cx="24" cy="31" r="5" fill="none" stroke="${look.inkFaint}" stroke-width="1.6"/>`
  return `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 48 48">
    <path d="M24 3V11" stroke="${look.ink}" stroke-width="2" stroke-linecap="round"/>
    <path d="M12 27L18 11H30L36 27Z" fill="${look.sheet}" stroke="${look.ink}" stroke-width="2" stroke-linejoin="round"/>
    ${bulb}</svg>`
}

export function tickSvg(look: WidgetLook, done: boolean): string {
  const box = done
    ? `<rect x="2" y="2" width="20" height="20" rx="6" fill="${look.ink}"/>
       <path d="M7 12.5L10.2 15.7L17 9" fill="none" stroke="${look.page}" stroke-width="2.4" stroke-linecap="round" stroke-linejoin="round"/>`
    : `<rect x="2.75" y="2.75" width="18.5" height="18.5" rx="5.5" fill="none" stroke="${look.lineStrong}" stroke-width="1.5"/>`
  return `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 24 24">${box}</svg>`
}
