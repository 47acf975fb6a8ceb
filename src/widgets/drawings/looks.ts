/*
 * Supplies the looks that the widget drawings share: a day and a night palette, a font table, the
 * moods offered for one tap, and two functions that build SVG text. A drawing gets one palette as
 * `look` and hands it on, so the same markup comes out in either set of colours. No state is kept
 * here.
 */
import { font, paper } from '@/core/look/notebook'
import type { Mood } from '@/features/moods/mood-rules'

type Colour =
  | 'page'
  | 'sheet'
  | 'raised'
  | 'ink'
  | 'inkSoft'
  | 'inkFaint'
  | 'line'
  | 'lineStrong'
  | 'amber'
  | 'amberText'
  | 'amberInk'

/** The app's paper in the form that the home screen asks for. It follows the phone's own setting, not the app's. */
export type WidgetLook = { readonly [colour in Colour]: `#${string}` }

export const LIGHT = paper.day as WidgetLook
export const NIGHT = paper.night as WidgetLook

export const FONT = { regular: font.regular, semibold: font.semibold, bold: font.bold }

/**
 * MoodWidget draws one tap area for each, in this order, with the mood as its React key: a mood
 * may stand here only once.
 */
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
  // Both boxes are equally large. Half of the empty one's stroke lies outside its rectangle: it
  // starts at 2.75 - 0.75 = 2 and is 18.5 + 1.5 = 20 wide, like the filled one.
  const box = done
    ? `<rect x="2" y="2" width="20" height="20" rx="6" fill="${look.ink}"/>
       <path d="M7 12.5L10.2 15.7L17 9" fill="none" stroke="${look.page}" stroke-width="2.4" stroke-linecap="round" stroke-linejoin="round"/>`
    : `<rect x="2.75" y="2.75" width="18.5" height="18.5" rx="5.5" fill="none" stroke="${look.lineStrong}" stroke-width="1.5"/>`
  return `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 24 24">${box}</svg>`
}
