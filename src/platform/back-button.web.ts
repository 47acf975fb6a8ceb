type Listener = () => boolean
let listeners: Listener[] = []

/**
 * The browser's back button leads through the pages, and the app puts none of its own among them. But before it does, whoever
 * listens may deal with it as on the phone. Chromium asks only once for each touch of the page, so that nobody is held.
 */
export function onBackButton(listener: Listener): () => void {
  const own = () => listener()
  listeners = [own, ...listeners]
  return () => {
    listeners = listeners.filter((one) => one !== own)
  }
}

/** The router goes back in the browser too, after the app has. Where that leads nowhere, no step follows. */
const SOON_MS = 100
let wentAt = Number.NEGATIVE_INFINITY

if (globalThis.navigation) {
  const go = history.go.bind(history)
  history.go = (steps) => {
    wentAt = performance.now()
    go(steps)
  }
  navigation.addEventListener('navigate', (event) => {
    const { navigationType, destination, userInitiated, cancelable } = event
    if (navigationType !== 'traverse') return
    // Firefox never says that a step is the person's.
    const isTheirs = userInitiated || performance.now() - wentAt > SOON_MS
    wentAt = Number.NEGATIVE_INFINITY
    const isBack = destination.index < (navigation.currentEntry?.index ?? 0)
    if (isBack && isTheirs && cancelable && listeners.some((listener) => listener())) event.preventDefault()
  })
}
