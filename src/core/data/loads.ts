export type LoadState<T> = {
  key: string | null
  /** What was last loaded or changed; null before that. */
  data: T | null
  loading: boolean
  /** The newest load failed. With data on the screen, the data stays. */
  failed: boolean
  /** A person pulled the screen down and waits. */
  refreshing: boolean
}

const underWay = new Map<string, Promise<unknown>>()

function begin<T>(key: string, load: () => Promise<T>, shared: boolean): Promise<T> {
  const running = underWay.get(key)
  if (shared && running) return running as Promise<T>
  // A load that throws before its first await fails like any other.
  const started = (async () => load())()
  underWay.set(key, started)
  const end = () => {
    if (underWay.get(key) === started) underWay.delete(key)
  }
  started.then(end, end)
  return started
}

const saysFailed = (answer: unknown) =>
  typeof answer === 'object' && answer !== null && (answer as { failed?: unknown }).failed === true

/** What `useLoad` keeps for one place on a screen. */
export function makeLoader<T>() {
  let state: LoadState<T> = { key: null, data: null, loading: true, failed: false, refreshing: false }
  let wanted: { key: string | null; load: () => Promise<T> } = { key: null, load: () => Promise.reject() }
  let newest = 0
  let changes = 0
  const listeners = new Set<() => void>()

  function show(next: Partial<LoadState<T>>) {
    state = { ...state, ...next }
    for (const listener of listeners) listener()
  }

  async function run(shared: boolean, pulled = false): Promise<void> {
    const { key, load } = wanted
    if (key === null) return
    newest += 1
    const mine = newest
    const changesBefore = changes
    if (state.key !== key) show({ key, data: null, loading: true, failed: false, refreshing: pulled })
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
    if (mine !== newest) return
    // The screen was changed by hand meanwhile: the answer would take the change back.
    if (!failed && changes !== changesBefore && wanted.key === key) return run(false, state.refreshing)
    const data = failed ? state.data : (answer as T)
    show({ data, loading: false, failed, refreshing: false })
  }

  return {
    state: () => state,
    subscribe(listener: () => void) {
      listeners.add(listener)
      return () => void listeners.delete(listener)
    },
    want(key: string | null, load: () => Promise<T>) {
      wanted = { key, load }
    },
    visit: () => run(true),
    reload: () => run(false),
    refresh: () => run(false, true),
    change(update: (data: T) => T) {
      if (state.data === null || state.key !== wanted.key) return
      changes += 1
      // Whoever asks from now on must not be given an answer from before.
      if (state.key !== null) underWay.delete(state.key)
      show({ data: update(state.data) })
    },
  }
}
