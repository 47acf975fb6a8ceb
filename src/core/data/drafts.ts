import { store } from '@/platform/store'
import { inTime } from './in-time'
import { oneAtATime } from './one-at-a-time'
import { isSetAside, setAside } from './set-aside'

/**
 * What somebody typed into a form and hasn't saved. One step after another, so that a late write never brings back a
 * draft that was cleared.
 */
const inTurn = oneAtATime()

/** By this word in their keys, and the person's id, signing out finds drafts. A form's own key needn't hold it. */
const WORD = 'draft'
const placeOf = (key: string) => (key.includes(WORD) ? key : `${WORD}:${key}`)

/** Where drafts lay before each had the word. */
const OLD_PLACES = /^wendlow:routine:(note|edit):/

/** Tells the phone's keys that hold what a person typed and hasn't saved. */
export const isDraftOf = (uid: string) => (key: string) =>
  key.includes(uid) && (key.includes(WORD) || OLD_PLACES.test(key))

/** What a person has begun and not saved, for the copy of their data: each form's words, by its key without their id. */
export async function draftsOf(uid: string): Promise<{ form: string; words: unknown }[]> {
  const keys = (await store.keys()).filter((key) => uid !== '' && isDraftOf(uid)(key) && !isSetAside(key))
  return Promise.all(
    keys.sort().map(async (key) => {
      const text = (await store.get(key)) ?? ''
      const form = key.replaceAll(uid, '').replace(/:{2,}/g, ':').replace(/:$/, '')
      try {
        return { form, words: JSON.parse(text) }
      } catch {
        return { form, words: text }
      }
    }),
  )
}

async function textOf(key: string): Promise<string | null> {
  const text = await store.get(placeOf(key))
  return text === null && OLD_PLACES.test(key) ? store.get(key) : text
}

const remove = (key: string) => store.remove(placeOf(key), ...(OLD_PLACES.test(key) ? [key] : []))

/** Keys whose text nobody could read: it is set aside before its place is written over or cleared. */
const unread = new Set<string>()

async function makeRoom(key: string) {
  if (!unread.has(key)) return
  const old = await textOf(key)
  if (old !== null) await setAside(placeOf(key), old)
  unread.delete(key)
}

export function readDraft<T = unknown>(key: string): Promise<T | null> {
  return inTurn(async () => {
    try {
      const text = await textOf(key)
      return text === null ? null : (JSON.parse(text) as T)
    } catch {
      unread.add(key)
      return null
    }
  })
}

/** True once the draft is safe on the phone. With `isOver`, it goes only over one that it knows, null being none. */
export function writeDraft<T>(key: string, value: T, isOver?: (draft: T | null) => boolean): Promise<boolean> {
  const text = JSON.stringify(value)
  return inTurn(async () => {
    try {
      if (isOver && !unread.has(key) && !isOver(JSON.parse((await textOf(key)) ?? 'null'))) return true
      await makeRoom(key)
      await store.set(placeOf(key), text)
      return true
    } catch {
      return false
    }
  })
}

/** With `isDone`, only a draft that it knows: newer words may have come meanwhile. */
export function clearDraft<T>(key: string, isDone?: (draft: T) => boolean): Promise<void> {
  return inTurn(async () => {
    try {
      if (isDone) {
        const text = await textOf(key)
        if (text === null || !isDone(JSON.parse(text))) return
      }
      await makeRoom(key)
      await remove(key)
    } catch {}
  })
}

/**
 * Once the phone keeps what is being stored, such as the id under which words are about to go out: if the app ended before,
 * a new start would send them under another. A phone that can't store still sends.
 */
export async function draftsKept(): Promise<void> {
  const kept = inTurn(async () => {})
  await inTime(kept, { ms: 1000 }).catch(() => {})
}

/** For words that must be gone: nothing of them is set aside, and the answer tells whether the phone has removed them. */
export function dropDraft(key: string): Promise<boolean> {
  return inTurn(async () => {
    try {
      await remove(key)
      unread.delete(key)
      return true
    } catch {
      return false
    }
  })
}
