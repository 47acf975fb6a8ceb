import { plainLetters } from '@/core/find-words'
import type { ChatMessage } from '../thread/chat-message'

/** The messages that hold these words, oldest first. Of nothing but spaces there are none. */
export function matchesOf(messages: readonly ChatMessage[], text: string): string[] {
  const words = plainLetters(text).trim()
  if (!words) return []
  return messages.flatMap(({ id, content }) => (plainLetters(content).includes(words) ? id : []))
}

/** The match that is lit, if any is, and how many there are up to the place where one is. */
export type Place = { current: string | null; at: number }

/** Where one is after that message was chosen: at the first match before any was, and between two where it is none any more. */
export function placeOf(
  messages: readonly ChatMessage[],
  matches: readonly string[],
  chosen: ChatMessage | null,
): Place {
  const current = chosen ? (matches.find((id) => id === chosen.id) ?? null) : (matches[0] ?? null)
  if (current || !chosen) return { current, at: current ? matches.indexOf(current) + 1 : 0 }
  const before = new Set(messages.flatMap(({ id, createdAt }) => (createdAt < chosen.createdAt ? id : [])))
  return { current, at: matches.filter((id) => before.has(id)).length }
}

/** The match before or after a place, and from either end on to the other. */
export function besides(matches: readonly string[], { current, at }: Place, step: 1 | -1): string | null {
  const next = step === 1 ? at : at - (current ? 2 : 1)
  return matches[(next + matches.length) % matches.length] ?? null
}
