import { clearDraft, readDraft, writeDraft } from '@/core/data/drafts'
import { addOnce } from '@/core/data/writes'
import { tellMeasured } from '@/core/day/measured'
import { isoDay } from '@/core/days'
import { uuidv4 } from '@/core/ids'
import { tickAndTell } from '@/features/circles/habit-ticks'
import { onAppState } from '@/platform/app-state'
import { askPosition, watchPosition } from '@/platform/position'
import { askStepPermission, stepPermission, watchSteps } from '@/platform/steps'
import { success, warn } from '@/ui/haptics'
import { toast } from '@/ui/motion/toast'
import { takeBackDiscarded } from '../discarded'
import { SENT_LATER, sendWalkLater } from '../finished'
import type { WalkFix } from './geometry'
import { type PackedRoute, packRoute, unpackRoute } from './route'
import { follow, NO_TRACK, type Track } from './track'

/** A finished walk, as it is stored. Its id is made with its first step, so that no retry makes a second one. */
export type WalkRow = {
  id: string
  user_id: string
  local_date: string
  kind: 'walk'
  started_at: string
  ended_at: string
  duration_s: number
  distance_m: number
  steps: number | null
  source: 'walk'
  route: PackedRoute | null
}

export type WalkState = {
  status: 'idle' | 'asking' | 'running' | 'saving'
  track: Track
  steps: number
  startedAt: number
  /** How long the walk took that has ended. */
  elapsed: number
  /** Of the newest fix; undefined before the first one. */
  accuracy: number | null | undefined
  error: string | null
  notice: string | null
  /** A walk that has ended and isn't stored yet. */
  unsaved: WalkRow | null
}

const NO_PLACE = 'Location is needed to measure distance. Steps alone cannot tell you kilometres honestly.'
const NOT_STARTED = 'Could not start the walk.'
const NOT_SAVED = 'This walk did not save yet. It is kept here. Tap Save walk to try again.'
const STILL_NOT_SAVED = 'Still not saved. The walk is kept here. Check your connection and try again.'
/** Said to whoever has left already. */
const KEPT = 'The walk is not saved yet. It is kept on this phone.'
const TICKED = 'Your rule ticked a habit for today. Undo it on the habit if that is wrong.'

/** What the phone shows while it counts with the screen off. */
const SERVICE = { title: 'Walk', body: 'Your walk is being measured.' }

/** No more of a walk is lost when the phone ends the app. */
const KEEP_MS = 30_000

const draftKey = (uid: string) => `wendlow:walk:draft:${uid}`

/** What the phone keeps of a walk. One that is found `saving` later was cut short in that, with the app. */
type KeptWalk = WalkRow & { saving?: true }

const START: WalkState = {
  status: 'idle',
  track: NO_TRACK,
  steps: 0,
  startedAt: 0,
  elapsed: 0,
  accuracy: undefined,
  error: null,
  notice: null,
  unsaved: null,
}

/**
 * One person's walk, from its start until it is stored. It is kept on the phone all the while: one that was cut off waits
 * to be saved at the next opening.
 */
export function makeWalk(uid: string) {
  let state = START
  const listeners = new Set<() => void>()
  let screens = 0
  let id = ''
  let keptAt = 0
  let sources: (() => void)[] = []
  let reading: Promise<void> | undefined
  let looked = true

  /** With the light off a phone heaps up whatever is drawn, and would have hours of it to do at the next look. */
  function show(next: Partial<WalkState>) {
    state = { ...state, ...next }
    if (looked) for (const listener of listeners) listener()
  }

  function look(now: 'active' | 'background') {
    looked = now === 'active'
    if (looked) show({})
    else keep()
  }

  /** The walk as if it ended now. */
  function rowNow(): WalkRow {
    const end = Date.now()
    const route = packRoute(state.track.points)
    return {
      id,
      user_id: uid,
      local_date: isoDay(new Date(end)),
      kind: 'walk',
      started_at: new Date(state.startedAt).toISOString(),
      ended_at: new Date(end).toISOString(),
      duration_s: Math.round((end - state.startedAt) / 1000),
      distance_m: Math.round(state.track.metres * 100) / 100,
      steps: Math.round(state.steps) || null,
      source: 'walk',
      route: route.length > 1 ? route : null,
    }
  }

  function keep(): WalkRow {
    const row = rowNow()
    keptAt = Date.now()
    void writeDraft(draftKey(uid), row)
    return row
  }

  /** The phone stops an app's timers with the light, but goes on telling it where it is. */
  function hear(fix: WalkFix) {
    show({ accuracy: fix.accuracy, track: follow(state.track, fix) })
    if (state.status === 'running' && Date.now() - keptAt >= KEEP_MS) keep()
  }

  function stop() {
    for (const end of sources) end()
    sources = []
    looked = true
  }

  async function readKept() {
    const kept = await readDraft<KeptWalk>(draftKey(uid))
    if (!kept?.id || state.unsaved) return
    const { saving, ...row } = kept
    // The server may have it already: it goes by itself, and there is nothing left to be discarded.
    if (saving && (await sendWalkLater(uid, row))) return clearDraft<WalkRow>(draftKey(uid), ({ id }) => id === row.id)
    const track = { ...NO_TRACK, metres: row.distance_m, points: unpackRoute(row.route) }
    show({ unsaved: row, track, steps: row.steps ?? 0, elapsed: row.duration_s * 1000, error: NOT_SAVED })
  }

  /** Whoever left while they were asked doesn't walk. */
  async function begin(): Promise<Partial<WalkState>> {
    await reading
    if (state.unsaved) return { status: 'idle' }
    if (!(await askPosition())) return { status: 'idle', error: NO_PLACE }
    const counts = screens > 0 && (await mayCountSteps())
    if (screens === 0) return { status: 'idle' }

    id = uuidv4()
    show({ track: NO_TRACK, steps: 0, elapsed: 0, accuracy: undefined, startedAt: Date.now() })
    sources.push(await watchPosition(SERVICE, hear))
    if (screens === 0) {
      stop()
      return { status: 'idle' }
    }
    if (counts) sources.push(watchSteps((steps) => show({ steps })))
    sources.push(onAppState(look))
    keptAt = Date.now()
    success()
    return { status: 'running' }
  }

  async function save(row: WalkRow, failed: string): Promise<boolean> {
    show({ status: 'saving', error: null, notice: null })
    await writeDraft<KeptWalk>(draftKey(uid), { ...row, saving: true })
    const saved = await addOnce('activity_sessions', row, { isOurs: true })
    const offline = saved.state === 'failed' && saved.why === 'offline'
    const later = offline && (await sendWalkLater(uid, row))
    if (saved.state !== 'ready' && !later) {
      void writeDraft(draftKey(uid), row)
      warn()
      show({ status: 'idle', unsaved: row, error: failed })
      if (screens === 0) toast.show({ text: KEPT, ms: 5000 })
      return false
    }
    await clearDraft<WalkRow>(draftKey(uid), (kept) => kept.id === row.id)
    success()
    show({ status: 'idle', unsaved: null })
    toast.show(later ? { text: `The walk ${SENT_LATER}`, ms: 5000 } : { text: 'The walk is saved.' })
    forget()
    if (later) return true
    void tellMeasured(uid).then((ticked) => ticked > 0 && screens > 0 && show({ notice: TICKED }))
    void tickAndTell(uid, 'walk', row.local_date)
    return true
  }

  /** A walk that is stored is shown until its screen is left. */
  function forget() {
    if (screens === 0 && state.status === 'idle' && !state.unsaved) show(START)
  }

  /** Ends the walk where it is, and keeps it. */
  function end(): WalkRow {
    stop()
    show({ elapsed: Date.now() - state.startedAt })
    return keep()
  }

  return {
    state: () => state,
    subscribe(listener: () => void) {
      listeners.add(listener)
      return () => void listeners.delete(listener)
    },
    /** Finds the walk that was cut off, if there is one. */
    read() {
      reading ??= readKept()
    },
    /** A screen shows the walk until it calls what this answers. Without one nothing is measured. */
    open() {
      screens += 1
      reading ??= readKept()
      return () => {
        screens -= 1
        if (screens === 0 && state.status === 'running') show({ status: 'idle', unsaved: end(), error: NOT_SAVED })
        forget()
      }
    },
    async start() {
      if (state.status !== 'idle') return
      show({ status: 'asking', error: null, notice: null })
      // What the phone says of a failure is meant for whoever writes apps.
      const next = await begin().catch((): Partial<WalkState> => {
        stop()
        return { status: 'idle', error: NOT_STARTED }
      })
      show(next)
    },
    /** Answers whether the walk is safe: stored, or on its way. */
    finish: async (): Promise<boolean> => state.status === 'running' && save(end(), NOT_SAVED),
    retrySave: async (): Promise<boolean> =>
      state.status === 'idle' && state.unsaved !== null && save(state.unsaved, STILL_NOT_SAVED),
    /** Throws the walk away, also one that runs. */
    discard() {
      stop()
      const { unsaved } = state
      show({ ...START, accuracy: state.accuracy })
      void clearDraft(draftKey(uid))
      if (unsaved) void takeBackDiscarded(uid, unsaved.id)
    },
  }
}

async function mayCountSteps(): Promise<boolean> {
  try {
    const { granted, canAsk } = await stepPermission()
    return granted || (canAsk && (await askStepPermission()))
  } catch {
    return false
  }
}

export type LiveWalk = ReturnType<typeof makeWalk>

let current: { uid: string; walk: LiveWalk } | undefined

/** The same walk for every screen that shows it. */
export function walkOf(uid: string): LiveWalk {
  if (current?.uid !== uid) current = { uid, walk: makeWalk(uid) }
  return current.walk
}

/** A walk whose save was cut short with the app is sent by itself, also while nobody looks for it. */
export async function sendCutWalk(uid: string): Promise<void> {
  const kept = await readDraft<KeptWalk>(draftKey(uid))
  if (kept?.saving) walkOf(uid).read()
}
