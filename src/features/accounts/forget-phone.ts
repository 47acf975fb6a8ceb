import { backend } from '@/core/data/backend'
import { forgetCopiesOf } from '@/core/data/copies'
import { restOutbox } from '@/core/data/outbox'
import { isOfAccount, isOfSession } from '@/core/data/phone-keys'
import { isSetAside } from '@/core/data/set-aside'
import { forgetKeptPhotosOf } from '@/core/files/kept-photos'
import { forgetNudgesOnThisPhone } from '@/features/notifications/nudges'
import { store } from '@/platform/store'

// What this phone forgets of a person who signs out or deletes the account. No failure of the store keeps anybody here.

const EMPTY = ['', '[]', '{}', 'null']

const isDraftOf = (uid: string) => (key: string) => key.includes(uid) && key.includes('draft')

/**
 * How many pieces of writing on this phone aren't saved yet, those that wait for a connection among them. What nobody can
 * read any more can't be saved either: asking about it would never end.
 */
export async function countDraftsOf(uid: string): Promise<number> {
  if (!uid) return 0
  try {
    const keys = (await store.keys()).filter((key) => isDraftOf(uid)(key) && !isSetAside(key))
    const texts = await Promise.all(keys.map((key) => store.get(key)))
    return texts.filter((text) => text !== null && !EMPTY.includes(text)).length
  } catch {
    return 0
  }
}

/** Forgets the unsaved writing, with its photos, and the offline copies. */
export async function forgetDraftsOf(uid: string): Promise<void> {
  if (!uid) return
  await forgetKeys(isDraftOf(uid))
  await forgetCopiesOf(uid)
  await forgetKeptPhotosOf(uid)
}

/** Forgets everything of a person whose account is gone. */
export async function forgetAccountOnPhone(uid: string): Promise<void> {
  if (uid) {
    await restOutbox(uid)
    await forgetKeys((key) => key.includes(uid) || isOfAccount(key))
    await forgetKeptPhotosOf(uid)
  }
  await forgetReminders()
}

/** Signs out, and leaves nothing behind that would speak to the next person on this phone. False: they are still here. */
export async function endSession(uid: string): Promise<boolean> {
  await forgetReminders()
  const { error } = await backend.auth.signOut()
  // Without a connection the server can't be told, but this phone still lets go.
  if (error) await backend.auth.signOut({ scope: 'local' })
  // What was loading meanwhile has kept its copies.
  await forgetCopiesOf(uid)
  return (await backend.auth.getSession()).data.session === null
}

async function forgetReminders(): Promise<void> {
  await forgetKeys(isOfSession)
  await forgetNudgesOnThisPhone().catch(() => {})
}

async function forgetKeys(gone: (key: string) => boolean): Promise<void> {
  try {
    await store.remove(...(await store.keys()).filter(gone))
  } catch {}
}
