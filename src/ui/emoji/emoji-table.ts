import { Platform } from 'react-native'
import { KNOWN } from './data/known'
import { NAMES } from './data/names'
import { normalForm } from './emoji-text'

// The names are much longer than everything else that knows emoji. Only the panel imports this file, and is itself
// loaded when somebody opens it.

export type EmojiRow = [emoji: string, name: string, group: number, version: number, takesTone: boolean, words: string]

const ROWS = readTable()
const byForm = new Map(ROWS.map((row) => [normalForm(row[0]), row]))

function readTable(): EmojiRow[] {
  const names = NAMES.trim().split('\n')
  const groups = KNOWN.trim().split('\n')
  let place = 0
  return groups.flatMap((group, index) =>
    group.split(' ').map((emoji): EmojiRow => {
      const [name = '', version = '', words = ''] = names[place++]?.split('|') ?? []
      return [emoji, name, index, Number.parseFloat(version), version.endsWith('*'), words]
    }),
  )
}

/** The newest emoji that the system font of an Android version can draw. */
export function newestEmoji(apiLevel: unknown): number {
  const level = Number.parseInt(String(apiLevel), 10)
  if (level >= 36) return 16
  if (level === 35) return 15.1
  if (level === 34) return 15
  if (level === 33) return 14
  if (level >= 31) return 13.1
  if (level === 30) return 13
  return level === 29 ? 12 : 11
}

// A browser draws with the newest font there is.
export const MAX_EMOJI_VERSION = newestEmoji(Platform.OS === 'web' ? 36 : Platform.Version)

export const DRAWABLE_ROWS = ROWS.filter(([, , , version]) => version <= MAX_EMOJI_VERSION)

/** An emoji's row, whatever its skin tone. */
export const rowFor = (emoji: string): EmojiRow | undefined => byForm.get(normalForm(emoji))
