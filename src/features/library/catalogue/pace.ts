/** Services refuse whoever asks too often: so many at once, then one in so many milliseconds. */
export type Pace = { burst: number; every: number }

function after(wait: number, signal?: AbortSignal): Promise<void> {
  return new Promise((done) => {
    const timer = setTimeout(done, wait)
    signal?.addEventListener('abort', () => {
      clearTimeout(timer)
      done()
    })
  })
}

/** Waits until a service may be asked once more. False: the search was given up, and took nobody's turn. */
export function makeTurns({ burst, every }: Pace): (signal?: AbortSignal) => Promise<boolean> {
  /** When one who always kept the pace would be due again. */
  let due = 0
  return async (signal) => {
    while (!signal?.aborted) {
      const now = Date.now()
      // A clock that was set back mustn't stop all searches.
      due = Math.min(due, now + burst * every)
      const wait = due - (burst - 1) * every - now
      if (wait <= 0) {
        due = Math.max(due, now) + every
        return true
      }
      await after(wait, signal)
    }
    return false
  }
}
