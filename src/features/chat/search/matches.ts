import type { ChatMessage } from '../thread/chat-message'

/** The messages that hold these words, oldest first. Of nothing but spaces there are none. */
export function matchesOf(messages: readonly ChatMessage[], text: string): string[] {
  const words = text.trim().toLowerCase()
  if (!words) return []
  return messages.flatMap(({ id, content }) => (content.toLowerCase().includes(words) ? id : []))
}

/** The match before or after one, and from either end on to the other. */
export function besides(matches: readonly string[], current: string | null, step: 1 | -1): string | null {
  const at = Math.max(0, matches.indexOf(current ?? ''))
  return matches[(at + step + matches.length) % matches.length] ?? null
}
