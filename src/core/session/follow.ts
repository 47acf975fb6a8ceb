import { isInFront, onAppState } from '@/platform/app-state'
import { whenAtRest } from '../data/at-rest'
import { onChanged, tellNow } from '../data/changed'
import { allJoins, type Joins, joined } from '../joins'
import { doorCleared } from './door'

type Follow = NonNullable<Joins['session']>

let signedIn: string | null = null
let isOwed = false
const followers = new Map<Follow, { before: string | null; running: boolean; again: boolean }>()

/** Who is here, before any feature is told: what they write until then is followed, too. Somebody may only come to tick a habit. */
export function noteSession(userId: string): void {
  signedIn = userId
}

/** Tells every feature who is signed in, an empty id for nobody. Calls that come while one still works end in one more. */
export function tellSession(userId: string): void {
  signedIn = userId
  isOwed = false
  written.clear()
  for (const follow of joined('session')) void tell(follow)
}

/** The same after something that decides what a session owes, such as quiet mode. */
export function tellSessionAgain(): void {
  if (signedIn !== null) tellSession(signedIn)
}

/** For what couldn't be done without a connection: everybody is told again once that is back. */
export const tellOnceBack = () => {
  isOwed = true
}

export function tellOwed(): void {
  if (isOwed) tellSessionAgain()
}

const written = new Set<string>()
let callOff = () => {}

const following = (tables: Set<string>) =>
  allJoins().flatMap(({ session, sessionFollows = [] }) =>
    session && sessionFollows.some((table) => tables.has(table)) ? [session] : [],
  )

/**
 * For what the phone lets the app write while it is closed: its followers are called at once, as the phone may stop the app
 * again right after. An open app calls them by itself.
 */
export async function tellWritten(userId: string, ...tables: string[]): Promise<void> {
  if (signedIn !== null) return
  await Promise.all(following(new Set(tables)).map((follow) => follow(userId, userId).catch(() => {})))
}

/**
 * Whoever follows a table that was written hears of it once the screen has what it needs. A phone that is put away stops the
 * app's clocks, and no such moment comes: the reminder of what was just unticked is laid at once.
 */
onChanged((tables) => {
  if (signedIn === null) return
  for (const table of tables) written.add(table)
  callOff()
  if (isInFront()) callOff = whenAtRest(tellFollowing)
  else tellFollowing()
})
onAppState((state) => {
  if (state === 'active') return
  tellNow()
  tellFollowing()
})

function tellFollowing() {
  callOff()
  const follows = following(written)
  written.clear()
  for (const follow of follows) void tell(follow)
}

async function tell(follow: Follow): Promise<void> {
  const state = followers.get(follow) ?? { before: null, running: false, again: false }
  followers.set(follow, state)
  state.again = true
  if (state.running) return
  state.running = true
  while (state.again) {
    state.again = false
    await doorCleared()
    const { before } = state
    state.before = signedIn
    try {
      await follow(signedIn ?? '', before)
    } catch {
      // The next call comes when the app is next in front.
    }
  }
  state.running = false
}
