import { within } from '@/core/cut-text'
import { lastSeen } from '../thread/room'

type Two = { isTyping: boolean; isHere: boolean; leftAt: number | null; username: string | null | undefined }

/** What stands below the name in a chat of two, first that applies. */
export function peerStatus({ isTyping, isHere, leftAt, username }: Two, now: number): string {
  if (isTyping) return 'typing…'
  if (isHere) return 'online'
  if (leftAt !== null) return `last seen ${lastSeen(leftAt, now)}`
  return username ? `@${username}` : ''
}

/** The same for a circle: `done` is how many did its habit today, null where that isn't known. */
export function circleStatus(typist: string | null, members: number, done: number | null): string {
  if (typist !== null) return `${within(typist)} is typing…`
  if (members === 0) return ''
  const count = `${members} ${members === 1 ? 'member' : 'members'}`
  return done === null ? count : `${count} · ${done} checked in today`
}
