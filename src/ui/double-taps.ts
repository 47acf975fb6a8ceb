import { useContext, useEffect, useId } from 'react'
import { noteNewPage, notePress } from './once-still'
import { RecycledRow } from './recycled-row'

/** Where and when a finger or mouse left the screen. */
export type Tap = { x: number; y: number; at: number }

const SOON_MS = 400
const SAME_SPOT = 24
/** What a press has written down may move all around it. Until somebody has seen that, they mean the same thing again. */
const MOVED_MS = 1200

let last: (Tap & { control: string; once: boolean; answered?: number }) | null = null

/**
 * On what the double tap has begun whose end this tap is; null for a tap of its own. If that was another control, what stood
 * there has gone, and the next row or page has moved under the finger. A third tap ends the same double tap as the second.
 */
export function doubleTapOn(tap: Tap, control: string, once = false): string | null {
  const after = last && Math.hypot(tap.x - last.x, tap.y - last.y) < SAME_SPOT ? tap.at - last.at : Infinity
  if (last && after < SOON_MS) {
    last = { ...last, ...tap }
    return last.control
  }
  // Counted from the press itself, or from its answer: whoever goes on tapping has seen by then what lies there.
  const isUnseen = after < MOVED_MS || (after < Infinity && Date.now() - (last?.answered ?? 0) < MOVED_MS)
  if (last?.once && last.control !== control && isUnseen) return last.control
  last = { ...tap, control, once }
  return null
}

/** The last press on a control, and when the app heard of it: gestures tell no time of their own. */
let pressed: (Omit<Tap, 'at'> & { heard: number; row: string | null }) | null = null

/** Whether a tap on a row ends a double tap on what lay over it, such as the answer to a question. */
export function endsPressOver(row: string | null, x: number, y: number): boolean {
  if (!pressed || pressed.row === row) return false
  return Date.now() - pressed.heard < SOON_MS && Math.hypot(x - pressed.x, y - pressed.y) < SAME_SPOT
}

/** The answer to a press may bring something else to its spot, long after it. */
function noteAnswer(control: string): void {
  if (last?.control === control) last = { ...last, answered: Date.now() }
}

/**
 * Another page is on its way. While it comes the button that led there can still be pressed, and a busy phone hears of a
 * double tap's end only then: it would open the page twice, or go back twice. The same goes for the next step of a page, whose
 * button is still the one that led there: nobody would have seen the step.
 */
export function endTaps(): void {
  noteNewPage()
  if (last) last = { ...last, control: 'another page', once: false }
}

/**
 * Of a control that makes one more of something with each press, or starts and stops it by turns: a double tap on it is a
 * single one, and a second press soon after it, at the same spot, is none on what has moved there.
 */
export type Once = { once?: boolean }

/** What a control says of itself: a press on what is ticked or chosen takes that back. */
export type Meaning = { 'aria-checked'?: unknown; 'aria-selected'?: unknown; 'aria-expanded'?: unknown }

/** A button is shut while it works on its press. */
type Shut = { 'aria-disabled'?: boolean }

/**
 * Gives `onPress` only the taps that were meant for this control. As soon as it says something else it is another one, or the
 * end of a double tap would take back what its beginning has done. `tapOf` tells where a press came from, and null for one by
 * keyboard or screen reader, which always counts.
 */
export function useOwnTaps<Event>(
  onPress: ((event: Event) => void) | null | undefined,
  tapOf: (event: Event) => Tap | null,
  says: Meaning & Shut,
  once = false,
): ((event: Event) => void) | undefined {
  const row = useContext(RecycledRow)
  const meaning = [says['aria-checked'], says['aria-selected'], says['aria-expanded']]
  const control = `${useId()} ${row} ${meaning}`
  const waits = once && says['aria-disabled'] === true
  useEffect(() => (waits ? () => noteAnswer(control) : undefined), [waits, control])
  if (!onPress) return
  return (event) => {
    const tap = tapOf(event)
    if (tap) notePress()
    if (tap) pressed = { x: tap.x, y: tap.y, heard: Date.now(), row }
    const begun = tap && doubleTapOn(tap, control, once)
    if (!begun || (begun === control && !once)) onPress(event)
  }
}
