import { useId } from 'react'

/** Where and when a finger or mouse left the screen. */
export type Tap = { x: number; y: number; at: number }

const SOON_MS = 400
const SAME_SPOT = 24

let last: (Tap & { control: string }) | null = null

/**
 * Whether a tap is the end of a double tap whose beginning met another control: what stood there has gone, and the next
 * row or page has moved under the finger. A third tap is no more meant for it than the second.
 */
export function endsDoubleTap(tap: Tap, control: string): boolean {
  const { at, x, y } = last ?? { at: Number.NEGATIVE_INFINITY, x: 0, y: 0 }
  const follows = tap.at - at < SOON_MS && Math.hypot(tap.x - x, tap.y - y) < SAME_SPOT
  const first = follows && last ? last.control : control
  last = { ...tap, control: first }
  return first !== control
}

/**
 * Gives `onPress` only the taps that were meant for this control. `tapOf` tells where a press came from, and null for one by
 * keyboard or screen reader, which always counts.
 */
export function useOwnTaps<Event>(
  onPress: ((event: Event) => void) | null | undefined,
  tapOf: (event: Event) => Tap | null,
): ((event: Event) => void) | undefined {
  const control = useId()
  if (!onPress) return
  return (event) => {
    const tap = tapOf(event)
    if (!tap || !endsDoubleTap(tap, control)) onPress(event)
  }
}
