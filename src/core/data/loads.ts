import { isId } from '../ids'
import { awaited } from './at-rest'
import { hasRead, type TableName, writesSoFar, writtenSince } from './changed'
import { forgetCopiesAbout, forgetCopy, keepCopy, readCopy, saysOffline, whenGone } from './copies'
import { isCutOff } from './patient-fetch'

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
  /** When it was read, if that was on an earlier visit: what somebody has pressed since is newer. */
  readBefore: string | null
  /** Nothing can be shown yet. */
  loading: boolean
  /** The newest load failed. With data on the screen, the data stays. */
  failed: boolean
  /** Without a network: since when the phone has what is shown. */
  savedAt: string | null
  /** A person pulled the screen down and waits. */
  refreshing: boolean
}

/** What was last shown under a key: a screen begins with it when it comes back. The latest stand last. */
const remembered = new Map<string, Remembered>()
type Remembered = {
  data: unknown
  at: string
  /** How many writes the answer knows of; missing where a screen has changed it by hand. */
  writes?: number
  follows: Follows
}
const MOST_REMEMBERED = 40
let owner = ''

function remember(key: string, last: Remembered) {
  remembered.delete(key)
  remembered.set(key, last)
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
  underWay.clear()
}

/** Screens that are opened from now on begin with the phone's copy, or with nothing. */
export const forgetShown = () => remembered.clear()

whenGone((ids) => {
  for (const key of remembered.keys()) if (ids.some((id) => key.includes(id))) remembered.delete(key)
})

const underWay = new Map<string, { answer: Promise<unknown>; writes: number }>()

function begin<T>(key: string, load: () => Promise<T>, shared: boolean): Promise<T> {
  const running = underWay.get(key)
  if (shared && running?.writes === writesSoFar()) return running.answer as Promise<T>
  // A load that throws before its first await fails like any other.
  const started = awaited((async () => load())())
  underWay.set(key, { answer: started, writes: writesSoFar() })
  const end = () => {
    if (underWay.get(key)?.answer === started) underWay.delete(key)
  }
  started.then(end, end)
  return started
}

/** What a place was given so lately, another one that takes over from it doesn't ask for once more. */
const HANDED_MS = 500

const isHanded = (key: string): boolean => {
  const last = remembered.get(key)
  return last?.writes === writesSoFar() && Date.now() - Date.parse(last.at) < HANDED_MS
}

const MOMENT_MS = 30_000

/**
 * For what follows a screen, such as the reminders of what it lists: the answer that the screen got under this key a moment
 * ago, or still waits for. Where it has none, or something was written since, this asks.
 */
export async function justLoaded<T>(key: string, load: () => Promise<T>): Promise<T> {
  const last = remembered.get(key)
  const holds = last?.writes === writesSoFar() && Date.now() - Date.parse(last.at) < MOMENT_MS
  return holds ? (last.data as T) : begin(key, load, true)
}

/** Whether a load failed, told from what it answered or threw. */
function outcomeOf(answer: unknown, threw: boolean): 'ready' | 'failed' | 'offline' {
  const { failed, state, why, offline, message } = (answer ?? {}) as Record<string, unknown>
  if (!threw && failed !== true && state !== 'failed') return 'ready'
  return offline === true || why === 'offline' || isCutOff() || saysOffline(String(message ?? ''))
    ? 'offline'
    : 'failed'
}

/** Of copies named after what they are of, such as "food:2026-05-01", the newest stay. */
const MOST_OF_A_KIND = 40

const nameOf = <T>(copy: string | CopyOfSome<T>) => (typeof copy === 'string' ? copy : copy.name)

function keep<T>(copy: string | CopyOfSome<T>, answer: Shown<T>, savedAt: string) {
  const name = nameOf(copy)
  const keeps = typeof copy === 'string' || !copy.keeps || copy.keeps(answer)
  if (keeps === 'earlier') return
  const [kind = '', one] = name.split(':')
  if (!keeps) {
    // What stood on the page of a circle or a goal is no more to be read than the page itself.
    return one && isId(one) ? forgetCopiesAbout(owner, one) : forgetCopy(owner, name)
  }
  const index = one === undefined ? undefined : { name: kind, keep: MOST_OF_A_KIND }
  const of = typeof copy === 'string' ? null : copy.of?.(answer)
  return keepCopy(owner, name, answer, index, { of, savedAt })
}

const touches = (follows: Follows, tables: ReadonlySet<TableName>) =>
  follows === 'all' ? tables.size > 0 : follows.some((table) => tables.has(table))

/** Whether an answer says that there is nothing: it has lists, and none of them holds anything. */
function isBare(answer: unknown): boolean {
  let lists = 0
  const holds = (part: unknown): boolean => {
    if (part === null || typeof part !== 'object') return false
    const isList = Array.isArray(part) || part instanceof Map || part instanceof Set
    if (isList) lists += 1
    return isList ? [...part].length > 0 : Object.values(part).some(holds)
  }
  return !holds(answer) && lists > 0
}

/** It says that there is nothing, and something was stored since. */
const isOverBy = (answer: unknown, follows: Follows, writes: number) =>
  touches(follows, writtenSince(writes)) && isBare(answer)

/** How a load begins: with what was shown before. */
function opening<T>(key: string | null): LoadState<T> {
  const last = key === null ? undefined : remembered.get(key)
  const known = last?.writes !== undefined && isOverBy(last.data, last.follows, last.writes) ? undefined : last
  const data = known ? (known.data as T) : null
  const readBefore = known?.at ?? null
  return { key, data, fresh: false, readBefore, loading: !known, failed: false, savedAt: null, refreshing: false }
}

/** Told which tables were written to, when that is why it loads again. */
export type Loading<T> = (written?: ReadonlySet<TableName>) => Promise<T>

export type CopyOfSome<T> = {
  name: string
  /** Of which answers the phone keeps a copy. Any other takes away the one from before, unless that is to stay. */
  keeps?: (answer: Shown<T>) => boolean | 'earlier'
  /** What this phone knows better than its copy, such as what waits here to be sent, is laid over it before it shows. */
  overlaid?: (copy: Shown<T>) => Promise<Shown<T>>
  /** The circle or goal whose part it is, "circle:ID": once that may not be read any more, neither may this. */
  of?: (answer: Shown<T>) => string | null | undefined
}

type Wanted<T> = { key: string | null; load: Loading<T>; follows: Follows; copy: string | CopyOfSome<T> | null }

/** The places on the screen that have nothing to show yet, numbered as they came, and who waits for them. */
const blank = new Map<object, number>()
const blankListeners = new Set<() => void>()
let blankSoFar = 0

export const countBlank = (): number => blankSoFar
/** Whether one of them still waits that came after so many others. */
export const someBlank = (after = 0): boolean => [...blank.values()].some((place) => place > after)

/** What has been drawn with nothing to show, and begins to load once it is on the screen. */
const aboutToLoad = new Set<object>()

/** For what loads in another way than by a loader. */
export function makePlace(isBlank: boolean) {
  const place = {}
  if (isBlank) aboutToLoad.add(place)
  return { tell: (isBlank: boolean) => setBlank(place, isBlank) }
}

export const someAboutToLoad = (): boolean => aboutToLoad.size > 0
/** By now all of them load, but for those that never came onto the screen. */
export const allLoad = () => aboutToLoad.clear()
export function onBlank(listener: () => void): () => void {
  blankListeners.add(listener)
  return () => void blankListeners.delete(listener)
}
function setBlank(place: object, isBlank: boolean) {
  if (blank.has(place) === isBlank) return
  if (isBlank) {
    blankSoFar += 1
    blank.set(place, blankSoFar)
  } else blank.delete(place)
  for (const listener of blankListeners) listener()
}

/** What `useLoad` keeps for one place on a screen. */
export function makeLoader<T>() {
  let state: LoadState<Shown<T>> = opening(null)
  /** Shown between a key's first drawing and its first load. */
  let early = state
  let wanted: Wanted<T> = { key: null, load: () => Promise.reject(), follows: [], copy: null }
  let newest = 0
  /** How many writes the newest load knows of. */
  let knownWrites = -1
  /** How many were there when what is shown was asked for; at first, when the place came. */
  let shownWrites = writesSoFar()
  let changes = 0
  const listeners = new Set<() => void>()

  function show(next: Partial<LoadState<Shown<T>>>) {
    state = { ...state, ...next }
    setBlank(listeners, state.loading && listeners.size > 0)
    for (const listener of listeners) listener()
  }

  /** When what is shown was loaded. */
  let loadedAt = ''

  /** What the phone kept stands in until the server has answered. */
  async function showCopy(kept: string | CopyOfSome<T>, hasFailed = false) {
    const { key } = state
    const copy = await readCopy<Shown<T>>(owner, nameOf(kept))
    if (copy && !hasFailed && isOverBy(copy.value, wanted.follows, 0)) return
    const data = copy && typeof kept !== 'string' && kept.overlaid ? await kept.overlaid(copy.value) : copy?.value
    if (copy && state.key === key && state.loading) {
      loadedAt = copy.savedAt
      show({ data: data as Shown<T>, readBefore: loadedAt, loading: false })
    }
  }

  let last = Promise.resolve()
  function run(...how: Parameters<typeof ask>): Promise<void> {
    last = ask(...how)
    return last
  }

  async function ask(shared: boolean, pulled = false, written?: ReadonlySet<TableName>): Promise<void> {
    const { key, load, copy } = wanted
    if (key === null) return
    aboutToLoad.delete(listeners)
    newest += 1
    const mine = newest
    knownWrites = writesSoFar()
    if (shared && state.key !== key && isHanded(key)) {
      shownWrites = knownWrites
      loadedAt = remembered.get(key)?.at ?? ''
      return show({ ...opening(key), fresh: true, readBefore: null })
    }
    const changesBefore = changes
    const asked = owner
    if (state.key !== key) {
      show({ ...opening(key), refreshing: pulled })
      loadedAt = remembered.get(key)?.at ?? ''
    } else if (pulled || (state.failed && state.data === null))
      show({ loading: state.data === null, failed: state.failed && state.data !== null, refreshing: pulled })

    const stored = copy && state.loading ? showCopy(copy) : null
    const [answer, threw] = await begin(key, () => load(written), shared).then(
      (answer): [unknown, boolean] => [answer, false],
      (problem): [unknown, boolean] => [problem, true],
    )
    const outcome = outcomeOf(answer, threw)
    if (outcome !== 'ready') {
      await stored
      if (copy && state.loading) await showCopy(copy, true)
    }
    if (mine !== newest || asked !== owner) return
    // The screen was changed by hand meanwhile: the answer would take the change back.
    if (outcome === 'ready' && changes !== changesBefore && wanted.key === key) return ask(false, state.refreshing)
    if (outcome !== 'ready') {
      const savedAt = outcome === 'offline' && state.data !== null ? loadedAt : null
      return show({ loading: false, failed: true, savedAt, refreshing: false })
    }
    // What a procedure answered holds rows, too.
    if (wanted.follows !== 'all') hasRead(...wanted.follows)
    loadedAt = new Date().toISOString()
    shownWrites = knownWrites
    remember(key, { data: answer, at: loadedAt, writes: knownWrites, follows: wanted.follows })
    if (copy) void keep(copy, answer as Shown<T>, loadedAt)
    const now = { fresh: true, readBefore: null, loading: false, failed: false, savedAt: null, refreshing: false }
    show({ data: answer as Shown<T>, ...now })
  }

  return {
    /** What to show under a key. Another key's data never shows, not even for one frame. */
    state(key = state.key) {
      if (state.key === key) return state
      // The same object at every call, or React would draw without end.
      if (early.key !== key) {
        early = opening(key)
        if (early.loading && key !== null) aboutToLoad.add(listeners)
      }
      return early
    },
    subscribe(listener: () => void) {
      listeners.add(listener)
      return () => {
        listeners.delete(listener)
        aboutToLoad.delete(listeners)
        if (listeners.size === 0) setBlank(listeners, false)
      }
    },
    want(key: string | null, load: Loading<T>, follows: Follows = [], copy: Wanted<T>['copy'] = null) {
      wanted = { key, load, follows, copy }
    },
    visit: () => run(true),
    /** Back on its page: what was just read below the other one stands. */
    async comeBack() {
      if (!(state.fresh && state.key === wanted.key && isHanded(wanted.key ?? ''))) await run(true)
    },
    reload: () => run(false),
    refresh: () => run(false, true),
    /** These tables were written to. */
    async hear(tables: ReadonlySet<TableName>) {
      if (knownWrites !== writesSoFar() && touches(wanted.follows, tables)) await run(true, false, tables)
    },
    /** Until it shows all that was written to these tables. */
    async catchUp() {
      const tables = writtenSince(knownWrites)
      if (wanted.key !== null && touches(wanted.follows, tables)) void run(true, false, tables)
      // Nothing of that is missing here: nobody need wait for what else it loads.
      if (!touches(wanted.follows, writtenSince(shownWrites))) return
      for (let awaited: unknown; awaited !== last; ) {
        awaited = last
        await last
      }
    },
    lacks: (table: TableName) => touches(wanted.follows, new Set([table])) && writtenSince(shownWrites).has(table),
    change(update: (data: Shown<T>) => Shown<T>) {
      if (state.data === null || state.key !== wanted.key) return
      changes += 1
      const data = update(state.data)
      if (state.key !== null) {
        // Whoever asks from now on must not be given an answer from before.
        underWay.delete(state.key)
        remember(state.key, { data, at: loadedAt, follows: wanted.follows })
        if (wanted.copy && state.fresh) void keep(wanted.copy, data, loadedAt)
      }
      show({ data })
    },
  }
}
