import { activeMention, matchMembers } from '../../circles/chat/mentions'
import type { CircleMember } from '../../circles/members/members-store'

/** A length in minutes and seconds: "0:07". */
export const clock = (seconds: number): string =>
  `${Math.floor(seconds / 60)}:${String(Math.floor(seconds) % 60).padStart(2, '0')}`

export const MAX_WORDS = 10_000

/** 25 MB. */
export const MAX_FILE_BYTES = 26_214_400

/** Who may be meant by the name that is being typed, and where it begins. */
export function mentionsFor(members: readonly CircleMember[], text: string, caret: number, uid: string) {
  const mention = activeMention(text, caret)
  return { start: mention?.start, found: mention ? matchMembers(members, mention.query, uid, 5) : [] }
}
