import type { BotCategory } from './categories'

/** A bot of the person's own, with its place in the directory. */
export type Bot = {
  id: string
  username: string
  name: string
  description: string | null
  /** How its token begins: the rest is known to nobody but its maker. */
  tokenPrefix: string
  webhookUrl: string | null
  webhookPausedAt: string | null
  status: 'active' | 'paused' | 'revoked' | 'stopped'
  stoppedReason: string | null
  requestedAt: string | null
  category: BotCategory | null
  listedAt: string | null
  /** Why it wasn't listed. */
  note: string | null
}

/** A bot that anybody finds in the directory. */
export type DirectoryBot = {
  username: string
  name: string
  description: string | null
  ownerName: string
  category: BotCategory | null
}
