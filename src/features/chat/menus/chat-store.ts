import { type Answer, ask, failed } from '@/core/data/answer'
import { backend } from '@/core/data/backend'
import { changed } from '@/core/data/changed'
import { surely } from '@/core/data/last-press'
import { deleteOne, updateOne } from '@/core/data/writes'
import { removeMember } from '@/features/circles/members/members-store'
import type { Saved } from '@/features/circles/saved'
import { closeThread } from '../thread/thread-store'

// What somebody does with a chat as a whole. The other one of two notices none of it.

/** A name that one has given it on another phone since stays, unless one has `seen` it. */
export async function renameTalk(
  uid: string,
  id: string,
  title: string,
  seen: readonly string[],
): Promise<Answer<unknown>> {
  const name = { _conversation: id, _title: title, _seen: [...seen] }
  const named = await surely(`chat name ${id}`, () => ask(backend.rpc('name_conversation', name)))
  // An older server doesn't compare them.
  if (named.state === 'missing')
    return updateOne('conversation_members', { conversation_id: id, user_id: uid }, { title })
  if (named.state === 'ready') changed('conversation_members')
  return named.state === 'ready' && !named.value ? failed('newer') : named
}

/** It goes from the person's list, with all that was said, and comes back once the other one writes again. */
export async function deleteTalk(uid: string, id: string): Promise<Answer<unknown>> {
  const deleted = await deleteOne('conversation_members', { conversation_id: id, user_id: uid })
  if (deleted.state === 'ready') await closeThread({ uid, kind: 'dm', id })
  return deleted
}

export async function leaveCircle(uid: string, id: string): Promise<Saved> {
  const left = await removeMember(id, uid, 'Could not leave the circle. Check your connection and try again.')
  if (left.ok) await closeThread({ uid, kind: 'circle', id })
  return left
}
