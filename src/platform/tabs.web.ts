let asked: Promise<string> | undefined

const LOCK = 'wendlow:first-tab'

/** The browser's twin: the first tab has no name, as long as it is open, and each later one its own. */
export function tabName(): Promise<string> {
  asked ??= new Promise((tell) => {
    const own = Math.random().toString(36).slice(2, 10)
    const locks = globalThis.navigator?.locks
    if (!locks) return tell('')
    locks
      .request(LOCK, { ifAvailable: true }, (lock) => {
        tell(lock ? '' : own)
        // Held until the tab is closed.
        return lock ? new Promise(() => {}) : undefined
      })
      .catch(() => tell(own))
  })
  return asked
}

/** One step after another, whichever tab begins it. */
export function inTurnWithTabs<T>(name: string, step: () => Promise<T>): Promise<T> {
  const locks = globalThis.navigator?.locks
  return locks ? locks.request(name, step) : step()
}
