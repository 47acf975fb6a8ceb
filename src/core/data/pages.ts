import { onChanged, type TableName, tellNow, writesSoFar } from './changed'
import { isCutOff } from './patient-fetch'

/** What loads for one place on a screen. */
type Place = {
  visit: () => Promise<void>
  /** What it has read just before, while it was covered, stands. */
  comeBack: () => Promise<void>
  hear: (tables: ReadonlySet<TableName>) => Promise<void>
  /** Until it shows all that was stored. */
  catchUp: () => Promise<void>
  lacks: (table: TableName) => boolean
}
/** The router's page on which it stands. */
export type Page = { getState: () => { type: string; routes: readonly { key?: string }[]; index: number } | undefined }

const inView = new Set<Place>()

/** What was left for another page. That of one page was left together, in one turn. */
const covered = new Map<Place, { turn: number; isBelow: () => boolean }>()
let turns = 0
let isLeaving = false
function turn(): number {
  if (!isLeaving) {
    turns += 1
    isLeaving = true
    setTimeout(() => {
      isLeaving = false
    })
  }
  return turns
}

/** Of a page that was left: whether another one lies over it, and it isn't merely another tab. */
function isUnder({ getState }: Page, route: string): boolean {
  const open = getState()
  return open?.type !== 'tab' || open.routes[open.index]?.key === route
}

/** The page to which "Back" leads. */
function below(): Place[] {
  const all = [...covered].filter(([, { isBelow }]) => isBelow())
  const last = Math.max(...all.map(([, left]) => left.turn))
  return all.flatMap(([place, left]) => (left.turn === last ? [place] : []))
}

/** What stands on a page that a press is about to leave: it stays as it is, also where it shows what is deleted by now. */
const leaving = new Set<ReadonlySet<Place>>()
const follows = (place: Place) => ![...leaving].some((page) => page.has(place))

/** Until what it gives is called. */
function holdPage(): () => void {
  const page = new Set(inView)
  leaving.add(page)
  return () => {
    leaving.delete(page)
    for (const place of page) if (inView.has(place) && follows(place)) void place.catchUp()
  }
}

/** What is in view follows what is stored, and so does the page below, before anybody goes back there. */
onChanged((tables) =>
  // First all others hear it: some keep what loads ask them for.
  queueMicrotask(() => {
    for (const place of [...[...inView].filter(follows), ...below()]) void place.hear(tables)
  }),
)

/** From when a place comes into view until it leaves it, or its page, which has the route of this key. */
export function show(place: Place, page: Page, route: string): (isGone: boolean) => void {
  inView.add(place)
  void (covered.delete(place) ? place.comeBack() : place.visit())
  return (isGone) => {
    inView.delete(place)
    if (!isGone) covered.set(place, { turn: turn(), isBelow: () => isUnder(page, route) })
  }
}
export const forget = (place: Place) => void covered.delete(place)

/**
 * Loads all that is on the screen anew, as when the app comes back into view: cards load their own data, and one pull or "Try
 * again" is for all of them.
 */
export const loadAllInView = () => Promise.all([...inView].map((place) => place.visit()))

/** A page's own way to load again, and with it all else on the screen. */
export const withAllInView = (load: () => unknown) => () => Promise.all([load(), loadAllInView()])

/** On a slow line nobody is kept for longer. */
const LONGEST_MS = 4000
/** By then the page has gone, unless somebody had left it before. */
const GONE_MS = 500

const caughtUp = (places: Iterable<Place>): Promise<unknown> =>
  Promise.race([
    Promise.all([...places].map((place) => place.catchUp())),
    new Promise((done) => setTimeout(done, LONGEST_MS)),
  ])

/** Whether something in view follows this table and doesn't show all that was written there: it came late, or couldn't be read. */
export const isBehind = (table: TableName): boolean => [...inView].some((place) => place.lacks(table))

/** What a press does in the end: it closes its sheet over the page in view, or leaves for the one below. */
type End = 'close' | 'leave'

/** How many writes were waited for already: a form waits before its words go, and its press after that. */
let waitedFor = -1

/** Until the page that is seen next shows what was stored. */
export async function nextIsRead(end: End): Promise<void> {
  const writes = writesSoFar()
  if (isCutOff() || waitedFor === writes) return
  const letGo = end === 'leave' ? holdPage() : null
  tellNow()
  await caughtUp(letGo ? below() : inView)
  waitedFor = writes
  if (letGo) setTimeout(letGo, GONE_MS)
}

/** Around the write of a press that leaves its page: that may hear of its own end before the answer comes. */
export async function beforeLeaving<T>(write: () => T): Promise<Awaited<T>> {
  const letGo = holdPage()
  try {
    return await write()
  } finally {
    // By then the press waits for the next page, or has failed.
    setTimeout(letGo)
  }
}

let ending: End | null = null

/** A form that is saved by such a press keeps its words on the screen until then. */
export function endingWith<T>(end: End | null, press: () => T): T {
  ending = end
  try {
    return press()
  } finally {
    ending = null
  }
}

/** Around what writes a form's words, when the press that saves them has just come. */
export function keptUntilRead<W extends unknown[], A>(write: (...words: W) => Promise<A>): (...words: W) => Promise<A> {
  const end = ending
  if (!end) return write
  return async (...words) => {
    const before = writesSoFar()
    const answer = await write(...words)
    if (writesSoFar() !== before) await nextIsRead(end)
    return answer
  }
}
