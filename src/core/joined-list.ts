import { within } from './cut-text'

/** "Tea, milk and bread". */
export function joinedList(parts: readonly string[]): string {
  const words = parts.map(within)
  return words.length < 2 ? words.join('') : `${words.slice(0, -1).join(', ')} and ${words.at(-1)}`
}
