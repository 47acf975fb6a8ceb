import { tap } from '@/ui/haptics'
import type { ChatMessage, ThreadKey } from '../thread/chat-message'
import { react } from '../thread/message-actions'
import { wasDone } from '../told'

/** Adds one's reaction or takes it back. Answers whether it was added. */
export async function reactTo(thread: ThreadKey, { id, reactions }: ChatMessage, emoji: string): Promise<boolean> {
  tap()
  const isThere = reactions.some((one) => one.userId === thread.uid && one.emoji === emoji)
  const done = wasDone(await react(thread, id, emoji), "That didn't save. Try again.")
  return done && !isThere
}
