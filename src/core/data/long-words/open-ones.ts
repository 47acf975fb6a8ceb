type One = {
  /** The first screen shows it. */
  open: () => unknown
  /** The last one has closed. True when something isn't saved. */
  close: () => Promise<boolean>
  isBusy: () => boolean
  subscribe: (listener: () => void) => () => void
}

/**
 * Each thing has one editor, whoever shows it: two screens, one over the other, or one that was closed during a save and is
 * opened again. A second one would bring old words back.
 */
export function openOnes<E extends One>(
  /** One that was closed has nothing on its way any more. */
  onIdle?: () => void,
) {
  const screens = new Map<E, number>()

  /** Whoever opens it during its save goes on with the same editor. */
  function forgetOnceIdle(one: E) {
    const look = () => {
      if (one.isBusy()) return
      stop()
      if (screens.get(one) === 0) screens.delete(one)
      onIdle?.()
    }
    const stop = one.subscribe(look)
    look()
  }

  const find = (isThis: (one: E) => boolean) => [...screens.keys()].find(isThis)

  return {
    find,
    of(isThis: (one: E) => boolean, make: () => E): E {
      const found = find(isThis) ?? make()
      if (!screens.has(found)) screens.set(found, 0)
      return found
    },
    /** A screen begins to show it. Gives back what to call when it ends: true when something isn't saved. */
    show(one: E): () => Promise<boolean> {
      const count = (screens.get(one) ?? 0) + 1
      screens.set(one, count)
      if (count === 1) void one.open()
      return async () => {
        const left = (screens.get(one) ?? 1) - 1
        screens.set(one, left)
        if (left > 0) return false
        const unsaved = one.close()
        forgetOnceIdle(one)
        return unsaved
      }
    },
  }
}
