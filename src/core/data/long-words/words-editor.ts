import { oneAtATime } from '../one-at-a-time'

/** How the phone took what it was to keep. */
export type Kept = 'saved' | 'full' | 'failed'

/** Where words lie on the phone until they are saved. */
export type Shelf<D> = { keep: (draft: D) => Promise<Kept>; forget: () => Promise<unknown> }

export type WordsOptions<W, S, D> = {
  words: W
  state: S
  /** What the screen draws of them, and of how they are kept. */
  drawn: (words: W, kept: Kept | null) => Partial<S>
  /** The texts that stand in fields of their own, which no key draws anew. */
  texts?: (words: W) => readonly string[]
  /** What the phone keeps: null when nobody would miss it, undefined leaves there what lies there. */
  draftOf: (words: W) => D | null | undefined
  shelf: Shelf<D>
  /** No change is on the screen alone for longer. */
  keepMs: number
  /** The phone doesn't have the first words either. */
  isNew?: boolean
}

export type WordsEditor<W, S, D> = {
  subscribe: (listener: () => void) => () => void
  state: () => S
  show: (next?: Partial<S>) => void
  words: () => W
  /** Takes a change by the person's own hand. */
  change: (part?: Partial<W>, next?: Partial<S>) => void
  /** Takes words from elsewhere than their fields. These begin anew where they differ. */
  put: (next: W, more?: Partial<S>) => void
  /** Changes by hand so far. */
  edits: () => number
  lastEdit: () => number
  /** There are changes that the phone doesn't keep yet. */
  isNewer: () => boolean
  draft: () => D | null
  /** Keeps what has changed since the last time; with more to note, in any case. False: the phone couldn't. */
  keep: (more?: Partial<D>) => Promise<boolean>
  /** The words are safe elsewhere, or nobody wants them. */
  forget: () => Promise<void>
  /** As `forget`, and nothing is kept from now on. Answers what the shelf does. */
  end: () => Promise<unknown>
  /** They weren't ended after all. */
  goOn: () => void
  isOver: () => boolean
  /** Whatever writes to the server waits for the one before, and goes by what it left. */
  inTurn: <T>(step: () => Promise<T>) => Promise<T>
  /** Something is on its way to the server. Until it has ended, nobody else may edit these words. */
  isBusy: () => boolean
}

/**
 * Words of any length while somebody writes them. They are on the phone within a moment, whatever becomes of the screen, the
 * connection or the app. `openStored` adds what is stored on the server.
 */
export function openWords<W extends object, S extends object, D extends object>(
  options: WordsOptions<W, S, D>,
): WordsEditor<W, S, D> {
  const { drawn, texts = () => [], draftOf, shelf, keepMs } = options
  const listeners = new Set<() => void>()
  let { words, state } = options
  let edits = 0
  let lastEdit = 0
  /** How many of these the phone has. */
  let safe = options.isNew ? -1 : 0
  let kept: Kept | null = null
  let isOver = false
  let timer: ReturnType<typeof setTimeout> | undefined

  const tell = () => {
    for (const listener of listeners) listener()
  }
  function show(next: Partial<S> = {}) {
    const now = { ...state, ...next, ...drawn(words, kept) }
    const isNews = (Object.keys(now) as (keyof S)[]).some((part) => now[part] !== state[part])
    if (!isNews) return
    state = now
    tell()
  }
  function stop() {
    clearTimeout(timer)
    timer = undefined
  }

  async function keep(more?: Partial<D>): Promise<boolean> {
    stop()
    if (isOver || (edits === safe && !more)) return true
    const upTo = edits
    const draft = draftOf(words)
    if (draft === undefined) return true
    const how = draft ? await shelf.keep({ ...draft, ...more }) : await shelf.forget().then(() => 'saved' as const)
    if (how === 'saved') safe = Math.max(safe, upTo)
    kept = how
    show()
    return how === 'saved'
  }

  const queue = oneAtATime()
  let waiting = 0

  return {
    subscribe(listener) {
      listeners.add(listener)
      return () => void listeners.delete(listener)
    },
    state: () => state,
    show,
    words: () => words,
    change(part, next) {
      words = { ...words, ...part }
      edits += 1
      lastEdit = Date.now()
      timer ??= setTimeout(keep, keepMs)
      show(next)
    },
    put(next, more) {
      const before = texts(words)
      words = next
      state = { ...state, ...more }
      const isOther = texts(words).some((text, at) => text !== before[at])
      const { textRun = 0 } = state as { textRun?: number }
      state = { ...state, ...drawn(words, kept), ...(isOther && { textRun: textRun + 1 }) }
      tell()
    },
    edits: () => edits,
    lastEdit: () => lastEdit,
    isNewer: () => edits !== safe,
    draft: () => draftOf(words) ?? null,
    keep,
    async forget() {
      stop()
      safe = edits
      await shelf.forget()
      kept = null
      show()
    },
    end() {
      isOver = true
      stop()
      return shelf.forget()
    },
    goOn() {
      isOver = false
    },
    isOver: () => isOver,
    async inTurn(step) {
      waiting += 1
      try {
        return await queue(step)
      } finally {
        waiting -= 1
        tell()
      }
    },
    isBusy: () => waiting > 0,
  }
}
