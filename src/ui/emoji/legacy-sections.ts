/*
 * Turns a query, a category and two records of picks into the labelled sections that a picker
 * draws. A query goes before the category, and the records count only for "recent".
 */
import { EMOJI_CATEGORIES, EMOJI_ENTRIES, type EmojiEntry, findEmojiEntry } from './catalogue'

/** An entry from the record of picks shows as it was picked, whatever the tone in use. */
export type ShownEntry = EmojiEntry & { displayEmoji?: string }
export type Section = { id: string; label: string; entries: ShownEntry[] }

/**
 * An emoji that the catalogue doesn't know still gets an entry, named after the section, such as
 * "Recent emoji". An empty record gives no section, so no heading stands over nothing.
 */
function picked(id: string, label: string, emoji: string[]): Section[] {
  const entry = (displayEmoji: string): ShownEntry => ({
    ...(findEmojiEntry(displayEmoji) ?? {
      emoji: displayEmoji,
      name: `${label} emoji`,
      keywords: [],
      category: 'symbols',
    }),
    displayEmoji,
  })
  return emoji.length > 0 ? [{ id, label, entries: emoji.map(entry) }] : []
}

export function pickerSections(query: string, category: string, recent: string[], frequent: string[]): Section[] {
  const q = query.trim().toLowerCase()
  if (q) {
    // An emoji must equal the query whole, while words may match in part and across the space
    // between name and keywords.
    const matches = ({ emoji, name, keywords }: EmojiEntry) =>
      emoji === q || `${name} ${keywords.join(' ')}`.toLowerCase().includes(q)
    return [{ id: 'search', label: 'Search results', entries: EMOJI_ENTRIES.filter(matches) }]
  }
  if (category !== 'recent') {
    const label = EMOJI_CATEGORIES.find(({ id }) => id === category)?.label ?? 'Emoji'
    return [{ id: category, label, entries: EMOJI_ENTRIES.filter((entry) => entry.category === category) }]
  }
  return [...picked('frequent', 'Frequently used', frequent), ...picked('recent', 'Recent', recent)]
}
