import { store } from '@/platform/store'
import { oneAtATime } from './one-at-a-time'
import { setAside } from './set-aside'

/**
 * What somebody typed into a form and hasn't saved. One step after another, so that a late write never brings back a
 * draft that was cleared.
 */
const inTurn = oneAtATime()

/** Keys whose text nobody could read: it is set aside before its place is written over or cleared. */
const unread = new Set<string>()

async function makeRoom(key: string) {
  if (!unread.has(key)) return
  const old = await store.get(key)
  if (old !== null) await setAside(key, old)
  unread.delete(key)
}

export function readDraft<T = unknown>(key: string): Promise<T | null> {
  return inTurn(async () => {
    try {
      const text = await store.get(key)
      return text === null ? null : (JSON.parse(text) as T)
    } catch {
      unread.add(key)
      return null
    }
  })
}

/** True once the draft is safe on the phone. */
export function writeDraft(key: string, value: unknown): Promise<boolean> {
  const text = JSON.stringify(value)
  return inTurn(async () => {
    try {
      await makeRoom(key)
      await store.set(key, text)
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
        const text = await store.get(key)
        if (text === null || !isDone(JSON.parse(text))) return
      }
      await makeRoom(key)
      await store.remove(key)
    } catch {}
  })
}

/** The keys of the routine, skincare and money forms. */
export const draftKey = {
  runNote: (uid: string, runKey: string) => `wendlow:routine:note:${uid}:${runKey}`,
  editor: (uid: string, id?: string | null) => `wendlow:routine:edit:${uid}:${id ?? 'new'}`,
  skinNote: (uid: string, day: string) => `wendlow:skin:checkin:${uid}:${day}`,
  product: (uid: string, id?: string | null) => `wendlow:skin:product:${uid}:${id ?? 'new'}`,
  avoid: (uid: string) => `wendlow:skin:avoid:${uid}`,
  moneyAdd: (uid: string) => `wendlow:money:add:${uid}`,
  moneyEntry: (uid: string, id: string) => `wendlow:money:entry:${uid}:${id}`,
}
