import type { ChatFacts, TakenLine } from '@/core/chat-places'
import { NOT_SET } from './reminders-store'
import { setItem } from './set-item'
import { parseRemind } from './time-rules'

/** Takes "/remind me 10m stretch" from a chat. It never goes there as a message, whatever becomes of it. */
export function takeRemindLine(line: string, { uid, chat, channelId }: ChatFacts): string | TakenLine {
  const now = new Date()
  const wish = parseRemind(line, now)
  if (wish === null || typeof wish === 'string') return wish ?? 'Not saved. Try again.'
  const circleId = chat.kind === 'circle' ? chat.id : null
  if (wish.kind === 'remind_circle' && !circleId) return 'Circle reminders work inside a circle. Try /remind me.'
  return { write: (id) => setItem(uid, { ...wish, id, circleId, channelId }), failed: NOT_SET }
}
