import { useState } from 'react'

type Change<T> = {
  show: (value: T) => T
  /** When the server had it. */
  doneAt: number | null
}

/** What was loaded, and when it was asked for. */
type Loaded<T> = { value: T; askedAt: number }

/**
 * Something loaded, with the changes on top that it doesn't know of yet: those on their way to the server, and those that
 * arrived there after it was asked for. So no load brings an old value back, and one change that fails takes back itself
 * alone. Each change must come to the same when it is laid over what has it already.
 */
export function useAhead<T>(loaded: Loaded<T> | null) {
  const [changes, setChanges] = useState<Change<T>[]>([])
  const open = changes.filter(({ doneAt }) => doneAt === null || (loaded !== null && doneAt > loaded.askedAt))
  if (open.length < changes.length) setChanges(open)

  const lay = (over: Change<T>[]) => (loaded ? over.reduce((value, { show }) => show(value), loaded.value) : null)
  return {
    value: lay(open),
    /** The same without what is still on its way. */
    stored: lay(open.filter(({ doneAt }) => doneAt !== null)),
    /** Shows a change while it is written, and takes it back if that fails. Answers whether it was written. */
    async whileWriting(show: (value: T) => T, write: () => Promise<boolean>): Promise<boolean> {
      const change: Change<T> = { show, doneAt: null }
      setChanges((all) => [...all, change])
      const done = await write().catch(() => false)
      setChanges((all) =>
        done
          ? all.map((one) => (one === change ? { show, doneAt: Date.now() } : one))
          : all.filter((one) => one !== change),
      )
      return done
    },
  }
}
