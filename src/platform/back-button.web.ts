type Listener = () => boolean
let listeners: Listener[] = []

/**
 * The browser's back button leads through the pages, and the app puts none of its own among them. But before it does, whoever
 * listens may deal with it as on the phone. The browser asks only once for each touch of the page, so that nobody is held.
 */
export function onBackButton(listener: Listener): () => void {
  const own = () => listener()
  listeners = [own, ...listeners]
  return () => {
    listeners = listeners.filter((one) => one !== own)
  }
}

globalThis.navigation?.addEventListener('navigate', (event) => {
  const { navigationType, destination, userInitiated, cancelable } = event
  const isBack = navigationType === 'traverse' && destination.index < (navigation.currentEntry?.index ?? 0)
  if (isBack && userInitiated && cancelable && listeners.some((listener) => listener())) event.preventDefault()
})
