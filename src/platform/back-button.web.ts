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

if (globalThis.navigation) {
  const here = () => navigation.currentEntry?.index ?? 0
  /** Where the router goes in the browser, after the app has. Firefox never tells whether a step is the person's. */
  let ownStep = -1
  const go = history.go.bind(history)
  history.go = (steps = 0) => {
    ownStep = here() + steps
    go(steps)
  }
  navigation.addEventListener('navigate', (event) => {
    const { navigationType, destination, cancelable } = event
    const isTheirs = destination.index !== ownStep
    // A step that led nowhere is over as well.
    ownStep = -1
    const isBack = navigationType === 'traverse' && destination.index < here()
    if (isBack && isTheirs && cancelable && listeners.some((listener) => listener())) event.preventDefault()
  })
}
