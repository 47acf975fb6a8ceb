import { type CircleRole, canModerate } from '@/features/circles/members/members-store'
import { type ChatKind, type ChatMessage, isSent } from '../thread/chat-message'

/** How long after it was sent a circle's message can be changed. The server refuses it after that. */
const EDIT_WINDOW_MS = 86_400_000

export const canStillEdit = (createdAt: string, now: number): boolean => now - Date.parse(createdAt) <= EDIT_WINDOW_MS

export type MessageChoice =
  | 'react'
  | 'reply'
  | 'forward'
  | 'pin'
  | 'hide'
  | 'report'
  | 'save'
  | 'history'
  | 'edit'
  | 'unsend'
  | 'again'
  | 'discard'

type Reader = {
  uid: string
  kind: ChatKind
  role: CircleRole
  /** They have blocked the other one of two: nothing new goes there. */
  isBlocked?: boolean
}

/** What the menu of a message offers somebody. */
export function choicesFor(
  message: ChatMessage,
  { uid, kind, role, isBlocked = false }: Reader,
  now: number,
): MessageChoice[] {
  if (message.sending === 'failed') return ['again', 'discard']
  if (!isSent(message)) return []
  const isOwn = message.userId === uid
  const inCircle = kind === 'circle'
  const offered: [MessageChoice, boolean][] = [
    ['react', !isBlocked],
    ['reply', !isBlocked],
    ['forward', !message.viewOnce],
    ['pin', inCircle && canModerate(role)],
    ['hide', true],
    ['report', !isOwn],
    ['save', inCircle],
    // An edit shows before it is stored, and with it the words before.
    ['history', inCircle && isOwn && !!message.row.edited_at],
    // What stands on a card, such as a poll, isn't changed with its words.
    [
      'edit',
      isOwn &&
        !isBlocked &&
        !message.mediaUrl &&
        !message.row.bot_payload &&
        (!inCircle || canStillEdit(message.createdAt, now)),
    ],
    ['unsend', isOwn],
  ]
  return offered.filter(([, isOffered]) => isOffered).map(([choice]) => choice)
}
