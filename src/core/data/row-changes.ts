import type { Answer } from './answer'
import { openDraft } from './form-draft'
import { CLASH, merged } from './merged'
import { isSame } from './same'

/**
 * What one field says here, and what it said where it is stored: when it was changed, and in each write since that got
 * no answer.
 */
type Change = { now: unknown; knows: unknown[] }
type Changes<T> = { [Field in keyof T]?: Change }

type Found<T> = {
  /** The stored row with what was changed here. */
  value: T
  /** What was changed here, and nothing else: this is what a save sends. */
  changes: Partial<T>
  /** Fields that were changed here and, since then, elsewhere too: what they say there. */
  elsewhere: Partial<T>
}

const fieldsOf = <T extends object>(changes: Changes<T>) =>
  (Object.entries(changes) as [keyof T, Change | undefined][]).filter((entry): entry is [keyof T, Change] =>
    Array.isArray(entry[1]?.knows),
  )

/** Texts are stored without the spaces around them. */
const isAlike = (one: unknown, other: unknown) =>
  isSame(typeof one === 'string' ? one.trim() : one, typeof other === 'string' ? other.trim() : other)

const isKnown = ({ knows }: Change, stored: unknown) => knows.some((known) => isAlike(known, stored))
const alsoKnows = (knows: unknown[], stored: unknown) =>
  isKnown({ now: null, knows }, stored) ? knows : [...knows, stored]

/** All that the person knows to have stood there: the row as they began with it, and each try since. */
function versionsOf<T extends object>(row: T, changes: Changes<T>): Partial<T>[] {
  const tries = fieldsOf(changes).flatMap(([field, { knows }]) => knows.map((known) => ({ field, known })))
  const first = Object.fromEntries(fieldsOf(changes).map(([field, { knows }]) => [field, knows[0]]))
  return [{ ...row, ...first }, ...tries.map(({ field, known }) => ({ [field]: known }) as Partial<T>)]
}

/** Whoever goes back to the first words after a write without an answer has to send them: it may have arrived. */
const isSettled = ({ now, knows }: Change, stored: unknown) =>
  isSame(now, stored) && (knows.length === 1 || !isSame(now, knows[0]))

/** The row as it is stored by now. One that was loaded before the last save doesn't know of it yet. */
function upToDate<T extends object>(row: T, saved: Changes<T>): T {
  const later = fieldsOf(saved).filter(([field, change]) => isKnown(change, row[field]))
  return later.length > 0 ? { ...row, ...Object.fromEntries(later.map(([field, { now }]) => [field, now])) } : row
}

export function changesOver<T extends object>(row: T, made: Changes<T>, saved: Changes<T>): Found<T> {
  const stored = upToDate(row, saved)
  const open = fieldsOf(made).filter(([field, change]) => !isSettled(change, stored[field]))
  const changes = Object.fromEntries(open.map(([field, { now }]) => [field, now])) as Partial<T>
  const newer = open.filter(([field, change]) => !isKnown(change, row[field]) && !isAlike(change.now, row[field]))
  const both = newer.map(([field, { now, knows }]) => ({ field, value: merged(now, knows, row[field]) }))
  const joined = Object.fromEntries(
    both.filter(({ value }) => value !== CLASH).map(({ field, value }) => [field, value]),
  )
  const apart = both.filter(({ value }) => value === CLASH)
  const elsewhere = Object.fromEntries(apart.map(({ field }) => [field, row[field]])) as Partial<T>
  return { value: { ...stored, ...changes, ...joined }, changes, elsewhere }
}

/** Changes of a stored row that aren't saved yet; `useChanges` gives them to a screen. */
export function openChanges<T extends object>(key: string, row: T) {
  const draft = openDraft<Changes<T>>(key, {})
  let stored = row
  /** How often another row was seen since. */
  let news = 0
  let saved: Changes<T> = {}
  let state = { ...draft.state(), saved, stored, news }
  const tell = (part: Changes<T>) => draft.change(part as Partial<Changes<T>>)

  return {
    key,
    subscribe: draft.subscribe,
    open: draft.open,
    keep: draft.keep,
    state() {
      const now = draft.state()
      if (
        state.value !== now.value ||
        state.ready !== now.ready ||
        state.unkept !== now.unkept ||
        state.saved !== saved ||
        state.news !== news
      )
        state = { ...now, saved, stored, news }
      return state
    },

    /** The row as it was loaded last. Changes that it holds are done, however they came there. */
    see(loaded: T) {
      if (!isSame(stored, loaded)) news += 1
      stored = loaded
      const stale = fieldsOf(saved).filter(
        ([field, change]) => isSame(change.now, loaded[field]) || !isKnown(change, loaded[field]),
      )
      if (stale.length > 0) saved = { ...saved, ...Object.fromEntries(stale.map(([field]) => [field, undefined])) }
      const done = fieldsOf(draft.state().value).filter(([field, change]) =>
        isSettled(change, upToDate(loaded, saved)[field]),
      )
      if (done.length > 0) tell(Object.fromEntries(done.map(([field]) => [field, undefined])) as Changes<T>)
    },

    change(part: Partial<T>) {
      const before = upToDate(stored, saved)
      const made = draft.state().value
      const next: Changes<T> = {}
      for (const field of Object.keys(part) as (keyof T)[]) {
        const knows = made[field]?.knows ?? alsoKnows([stored[field]], before[field])
        const change = { now: part[field], knows }
        next[field] = isSettled(change, before[field]) ? undefined : change
      }
      tell(next)
    },

    /** The person has seen what these fields say elsewhere, and wants this. */
    settle(part: Partial<T>) {
      const next: Changes<T> = {}
      for (const field of Object.keys(part) as (keyof T)[]) {
        const isStored = isSame(part[field], stored[field])
        next[field] = isStored ? undefined : { now: part[field], knows: [stored[field]] }
      }
      tell(next)
    },

    /**
     * Sends what was changed, with all that the person knows to have stood there before: `writeOver` writes over nothing
     * else. What is typed meanwhile stays, as a change of its own. Where nothing was changed, nothing is sent, unless the
     * row isn't there yet (`isNew`).
     */
    async save<A>(
      write: (changes: Partial<T>, seen: Partial<T>[]) => Promise<Answer<A>>,
      isNew = false,
    ): Promise<Answer<A | null>> {
      const { changes } = changesOver(stored, draft.state().value, saved)
      const sent: Changes<T> = {}
      for (const field of Object.keys(changes) as (keyof T)[]) {
        const { knows } = draft.state().value[field] as Change
        sent[field] = { now: changes[field], knows }
      }
      const fields = fieldsOf(sent)
      if (fields.length === 0 && !isNew) return { state: 'ready', value: null }
      const seen = versionsOf(upToDate(stored, saved), sent)

      // Noted first: without an answer nobody would know these words again when they come back from the server.
      tell(
        Object.fromEntries(
          fields.map(([field, { now, knows }]) => [field, { now, knows: alsoKnows(knows, now) }]),
        ) as Changes<T>,
      )
      await draft.keep()
      const answer = await write(changes, seen)
      if (answer.state !== 'ready') return answer

      saved = { ...saved, ...sent }
      const made = draft.state().value
      const done = fields.filter(([field, { now }]) => made[field] && isSame(made[field].now, now))
      // Dropped meanwhile, it leaves what the phone keeps to a form that was opened since.
      if (done.length === 0) await draft.keep()
      else if (done.length === fieldsOf(made).length) await draft.drop()
      else {
        tell(Object.fromEntries(done.map(([field]) => [field, undefined])) as Changes<T>)
        await draft.keep()
      }
      return answer
    },

    /** Takes back everything that was changed and isn't saved. */
    drop: () => draft.drop(),
  }
}
