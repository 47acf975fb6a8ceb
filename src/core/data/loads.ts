import { type TableName, writesSoFar } from './changed'

/** An answer that says it failed isn't shown: the one before it stays. */
export type Shown<T> = Exclude<T, { state: 'failed' }>

/** The tables after whose writes a load runs again. */
export type Follows = readonly TableName[] | 'all'

export type LoadState<T> = {
  key: string | null
  /** What was last loaded or changed, perhaps on an earlier visit; null before that. */
  data: T | null
  /** The data is of this visit. A form that begins with what is stored waits for it. */
  fresh: boolean
  /** Nothing can be shown yet. */
  loading: boolean
  /** The newest load failed. With data on the screen, the data stays. */
  failed: boolean
  /** A person pulled the screen down and waits. */
  refreshing: boolean
}

/** What was last shown under a key: a screen begins with it when it comes back. The latest stand last. */
const remembered = new Map<string, unknown>()
const MOST_REMEMBERED = 40
let owner = ''

function remember(key: string, data: unknown) {
  remembered.delete(key)
  remembered.set(key, data)
  for (const oldest of remembered.keys()) {
    if (remembered.size <= MOST_REMEMBERED) break
    remembered.delete(oldest)
  }
}

/** What somebody has seen is forgotten as soon as another, or nobody, uses the app. */
export function loadsAreOf(userId: string) {
  if (userId === owner) return
  owner = userId
  remembered.clear()
}

const underWay = new Map<string, { answer: Promise<unknown>; writes: number }>()

function begin<T>(key: string, load: () => Promise<T>, shared: boolean): Promise<T> {
  const running = underWay.get(key)
  if (shared && running?.writes === writesSoFar()) return running.answer as Promise<T>
  // A load that throws before its first await fails like any other.
  const started = (async () => load())()
  underWay.set(key, { answer: started, writes: writesSoFar() })
  const end = () => {
    if (underWay.get(key)?.answer === started) underWay.delete(key)
  }
  started.then(end, end)
  return started
}

const saysFailed = (answer: unknown) => {
  if (typeof answer !== 'object' || answer === null) return false
  const { failed, state } = answer as { failed?: unknown; state?: unknown }
  return failed === true || state === 'failed'
}

/** How a load begins: with what was shown before. */
function opening<T>(key: string | null): LoadState<T> {
  const known = key !== null && remembered.has(key)
  const data = known ? (remembered.get(key) as T) : null
  return { key, data, fresh: false, loading: !known, failed: false, refreshing: false }
}

/** What `useLoad` keeps for one place on a screen. */
export function makeLoader<T>() {
  let state: LoadState<Shown<T>> = opening(null)
  /** Shown between a key's first drawing and its first load. */
  let early = state
  let wanted: { key: string | null; load: () => Promise<T>; follows: Follows } = {
    key: null,
    load: () => Promise.reject(),
    follows: [],
  }
  let newest = 0
  /** How many writes the newest load knows of. */
  let knownWrites = -1
  let changes = 0
  const listeners = new Set<() => void>()

  function show(next: Partial<LoadState<Shown<T>>>) {
    state = { ...state, ...next }
    for (const listener of listeners) listener()
  }

  async function run(shared: boolean, pulled = false): Promise<void> {
    const { key, load } = wanted
    if (key === null) return
    newest += 1
    const mine = newest
    knownWrites = writesSoFar()
    const changesBefore = changes
    const asked = owner
    if (state.key !== key) show({ ...opening(key), refreshing: pulled })
    else if (pulled || (state.failed && state.data === null))
      show({ loading: state.data === null, failed: state.failed && state.data !== null, refreshing: pulled })

    let answer: T | undefined
    let failed = false
    try {
      answer = await begin(key, load, shared)
      failed = saysFailed(answer)
    } catch {
      failed = true
    }
    if (mine !== newest || asked !== owner) return
    // The screen was changed by hand meanwhile: the answer would take the change back.
    if (!failed && changes !== changesBefore && wanted.key === key) return run(false, state.refreshing)
    if (failed) return show({ loading: false, failed, refreshing: false })
    const data = answer as Shown<T>
    remember(key, data)
    show({ data, fresh: true, loading: false, failed, refreshing: false })
  }

  return {
    /** What to show under a key. Another key's data never shows, not even for one frame. */
    state(key = state.key) {
      if (state.key === key) return state
      // The same object at every call, or React would draw without end.
      if (early.key !== key) early = opening(key)
      return early
    },
    subscribe(listener: () => void) {
      listeners.add(listener)
      return () => void listeners.delete(listener)
    },
    want(key: string | null, load: () => Promise<T>, follows: Follows = []) {
      wanted = { key, load, follows }
    },
    visit: () => run(true),
    reload: () => run(false),
    refresh: () => run(false, true),
    /** These tables were written to. */
    async hear(tables: ReadonlySet<TableName>) {
      const { follows } = wanted
      if (knownWrites === writesSoFar()) return
      if (follows === 'all' || follows.some((table) => tables.has(table))) await run(true)
    },
    change(update: (data: Shown<T>) => Shown<T>) {
      if (state.data === null || state.key !== wanted.key) return
      changes += 1
      const data = update(state.data)
      if (state.key !== null) {
        // Whoever asks from now on must not be given an answer from before.
        underWay.delete(state.key)
        remember(state.key, data)
      }
      show({ data })
    },
  }
}
