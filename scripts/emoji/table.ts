/**
 * Writes the table of emoji from Unicode's published data: `node scripts/emoji/table.ts`. Two files come of it: the
 * emoji alone, which every chat needs to know an emoji from a word, and their names and search words, which only the
 * panel needs.
 */
import { writeFileSync } from 'node:fs'
import { createRequire } from 'node:module'
import { join } from 'node:path'

type Published = {
  emoji: string
  label: string
  tags?: string[]
  group?: number
  order?: number
  version: number
  skins?: { emoji: string; version: number }[]
}

const GROUPS = [0, 1, 3, 4, 5, 6, 7, 8, 9]
/** The newest version that any phone of today draws: tones that came later would show as a loose patch of colour. */
const NEWEST_DRAWN = 16
const TONES = ['1f3fb', '1f3fc', '1f3fd', '1f3fe', '1f3ff'].map((code) =>
  String.fromCodePoint(Number.parseInt(code, 16)),
)

/** The panel puts a tone after the first person only, so the emoji must exist that way. */
function takesTone({ emoji, skins = [] }: Published): boolean {
  const [first, ...rest] = [...emoji]
  if (rest[0] === '\uFE0F') rest.shift()
  const toned = TONES.map((tone) => [first, tone, ...rest].join(''))
  return toned.every((text) => skins.some((skin) => skin.emoji === text && skin.version <= NEWEST_DRAWN))
}

/** Search finds any part of a word, so a word that the name holds already adds nothing. */
function searchWords({ label, tags = [] }: Published): string {
  const name = label.toLowerCase()
  const words = new Set(tags.flatMap((tag) => tag.toLowerCase().split(/[\s|]+/)))
  return [...words].filter((word) => word && !name.includes(word)).join(' ')
}

/** The published data asks for the coloured form even of what has no other. */
const plain = (emoji: string) => (/^\p{Emoji_Presentation}\uFE0F$/u.test(emoji) ? emoji.slice(0, -1) : emoji)

const published = createRequire(import.meta.url)('emojibase-data/en/data.json') as Published[]
const rows = published
  .map((row) => ({ ...row, emoji: plain(row.emoji) }))
  .filter(({ group }) => group !== undefined && GROUPS.includes(group))
  .sort((a, b) => (a.order ?? 0) - (b.order ?? 0))
const groups = GROUPS.map((group) => rows.filter((row) => row.group === group))

const folder = join(import.meta.dirname, '../../src/ui/emoji/data')
const note = '// Written by scripts/emoji/table.ts from Unicode’s published data.\n'
const lines = (text: string[]) => `\`\n${text.join('\n')}\n\``

writeFileSync(
  join(folder, 'known.ts'),
  `${note}\n/** Every emoji, one group a line. */\nexport const KNOWN = ${lines(groups.map((group) => group.map(({ emoji }) => emoji).join(' ')))}\n`,
)
writeFileSync(
  join(folder, 'names.ts'),
  `${note}\n/** For each of the known emoji, in their order: name|version, "*" where it takes a skin tone|search words. */\nexport const NAMES = ${lines(
    groups
      .flat()
      .map((row) => `${row.label.toLowerCase()}|${row.version}${takesTone(row) ? '*' : ''}|${searchWords(row)}`),
  )}\n`,
)
console.log(groups.map((group) => group.length).join(' + '), 'emoji')
