import { backend } from '@/core/data/backend'
import { copiesOf } from '@/core/data/copies'
import { isDraftOf } from '@/core/data/drafts'
import { hasNoWords, keepTakenBack } from '@/core/data/outbox'
import { keysOfAccount } from '@/core/data/phone-keys'
import { isSetAside } from '@/core/data/set-aside'
import { forgetKeptPhotosOf } from '@/core/files/kept-photos'
import { doorCleared, forgetForGood } from '@/core/session/door'
import { withoutRenewal } from '@/core/session/kept-session'
import { store } from '@/platform/store'

// What this phone forgets of a person who signs out or deletes the account, beyond what the door clears by itself.

const EMPTY = ['', '[]', '{}', 'null']

/**
 * How many pieces of writing on this phone aren't saved yet, those that wait for a connection among them. What nobody can
 * read any more can't be saved either: asking about it would never end.
 */
export async function countDraftsOf(uid: string): Promise<number> {
  if (!uid) return 0
  try {
    const keys = (await store.keys()).filter((key) => isDraftOf(uid)(key) && !isSetAside(key))
    const texts = await Promise.all(keys.map((key) => store.get(key)))
    return texts.filter((text) => text !== null && !EMPTY.includes(text) && !hasNoWords(text)).length
  } catch {
    return 0
  }
}

/** Forgets the unsaved writing, with its photos, and the offline copies. What was deleted and waits for a connection still goes. */
export async function forgetDraftsOf(uid: string): Promise<void> {
  if (!uid) return
  const stays = await keepTakenBack(uid)
  await forgetForGood(uid, (key) => (isDraftOf(uid)(key) && key !== stays) || key.startsWith(copiesOf(uid)))
  await forgetKeptPhotosOf(uid)
}

/** Forgets everything of a person whose account is gone. */
export async function forgetAccountOnPhone(uid: string): Promise<void> {
  if (!uid) return
  await forgetForGood(uid, await keysOfAccount(uid))
  await forgetKeptPhotosOf(uid)
}

/** Signs out here, whatever the connection, and leaves nothing that would speak to the next person. False: still here. */
export async function endSession(scope: 'global' | 'local' = 'global'): Promise<boolean> {
  await withoutRenewal(() => backend.auth.signOut({ scope })).catch(() => {})
  await doorCleared()
  return (await backend.auth.getSession()).data.session === null
}
