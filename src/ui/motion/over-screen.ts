/** So many windows lie over the screen in view, such as sheets, also on their way down. */
let windows = 0
const waiting = new Set<() => void>()

/** A window that goes gives the focus back where it was, and only then another may have it. */
const BACK_AFTER_MS = 100

const soon = (run: () => void) => void setTimeout(run, BACK_AFTER_MS)

/** For a window, as long as it stands there. */
export function lieOver(): () => void {
  windows += 1
  return () => {
    windows -= 1
    if (windows > 0) return
    for (const run of waiting) soon(run)
    waiting.clear()
  }
}

/** Puts the caret into a field of the screen, say: while a window lies over it, that would be lost. */
export function onceBare(run: () => void): void {
  if (windows > 0) waiting.add(run)
  else soon(run)
}
