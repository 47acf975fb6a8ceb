import type { Answer } from '@/core/data/answer'
import type { LocalFile, ThreadKey } from './chat-message'

/** What the composer hands over. Its id stays when the same is sent once more, so that a lost answer makes no second message. */
export type Outgoing = {
  id: string
  content: string
  replyToId: string | null
  /** A sticker or a GIF, as `encodeRich()` writes it. */
  mediaUrl?: string
  /** Lies in the person's folder, and is uploaded first. */
  file?: LocalFile
  viewOnce?: boolean
}

/**
 * Shows it in the thread at once, and sends it. Words that didn't go out leave the thread again, since their composer takes
 * them back. Everything else stays there as "failed", until it is sent once more or thrown away.
 */
export type Send = (thread: ThreadKey, message: Outgoing) => Promise<Answer<unknown>>
