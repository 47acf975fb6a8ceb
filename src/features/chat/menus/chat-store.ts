import type { Answer } from '@/core/data/answer'
import { deleteOne, updateOne } from '@/core/data/writes'
import { closeThread } from '../thread/thread-store'

// What somebody does with a chat of two as a whole. The other one notices none of it.

export const renameTalk = (uid: string, id: string, title: string): Promise<Answer<unknown>> =>
  updateOne('conversation_members', { conversation_id: id, user_id: uid }, { title })

/** It goes from the person's list, with all that was said, and comes back once the other one writes again. */
export async function deleteTalk(uid: string, id: string): Promise<Answer<unknown>> {
  const deleted = await deleteOne('conversation_members', { conversation_id: id, user_id: uid })
  if (deleted.state === 'ready') await closeThread({ uid, kind: 'dm', id })
  return deleted
}
