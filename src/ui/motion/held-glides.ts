import { makeMutable } from 'react-native-reanimated'

/** Long enough for what had been waited for to take its place. */
const PLACED_MS = 150

let holding = 0
/** Whether something stands where it belongs at once, instead of gliding there. */
export const glidesHeld = makeMutable(false)

function hold(change: 1 | -1) {
  holding += change
  glidesHeld.set(holding > 0)
}

/** Lets nothing glide until what it answers is called: a page's first cards would lie over one another on their way. */
export function holdGlides(): () => void {
  hold(1)
  return () => void setTimeout(() => hold(-1), PLACED_MS)
}
