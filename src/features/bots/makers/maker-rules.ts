import { BOT_CATEGORIES, type BotCategory, categoryLabel } from './categories'
import type { Bot, DirectoryBot } from './maker-records'

export const MOST_BOTS = 5

/** What stands on a bot's card. A problem is written in the colour of danger. */
export type Line = { text: string; isProblem: boolean }

export function statusLine({ status, stoppedReason }: Bot): Line {
  if (status === 'active') return { text: 'Working', isProblem: false }
  if (status === 'paused') return { text: 'Paused', isProblem: true }
  if (status === 'revoked') return { text: 'Token revoked: make a new one to use it again', isProblem: true }
  return { text: stoppedReason ? `Stopped by Wendlow: ${stoppedReason}` : 'Stopped by Wendlow', isProblem: true }
}

export function webhookLine({ webhookUrl, webhookPausedAt }: Bot): Line {
  if (webhookPausedAt) {
    const text = 'Its webhook failed 5 times and is paused. Set it again with setWebhook to resume.'
    return { text, isProblem: true }
  }
  const text = webhookUrl ? `Webhook: ${webhookUrl}` : 'No webhook: your code asks with getUpdates.'
  return { text, isProblem: false }
}

/** Whether a token is the one that its bot has now. */
export const opensWith = (
  { id, status, tokenPrefix }: Bot,
  { botId, token }: { botId: string; token: string },
): boolean => id === botId && status !== 'revoked' && token.startsWith(tokenPrefix)

export type Listing = 'listed' | 'waiting' | 'refused' | 'none'

export function listingOf({ listedAt, requestedAt, note }: Bot): Listing {
  if (listedAt) return 'listed'
  if (requestedAt) return 'waiting'
  return note ? 'refused' : 'none'
}

export function listingLine(bot: Bot): Line {
  const category = categoryLabel(bot.category)
  switch (listingOf(bot)) {
    case 'listed': {
      const rests = bot.status === 'active' ? '' : " It shows there only while it's working."
      return { text: `Listed in Find a bot under ${category}.${rests}`, isProblem: false }
    }
    case 'waiting':
      return { text: `Waiting for Wendlow to look at it, under ${category}.`, isProblem: false }
    case 'refused':
      return { text: `Not listed: ${bot.note}`, isProblem: true }
    default:
      return { text: 'Not in Find a bot. People can still open it by its name.', isProblem: false }
  }
}

/**
 * The directory as it is looked at: which categories can be chosen, which one is, and its bots. A chosen category whose last
 * bot has gone no longer holds.
 */
export function filtered(bots: DirectoryBot[], chosen: BotCategory | null) {
  const categories = BOT_CATEGORIES.filter((category) => bots.some((bot) => bot.category === category))
  const category = categories.find((one) => one === chosen) ?? null
  return { categories, category, bots: category ? bots.filter((bot) => bot.category === category) : bots }
}
