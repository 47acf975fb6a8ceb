import type { Mood } from '@/features/moods/mood-rules'
import { wordAt } from './whole-words'
import { FILLER_WORDS, MOOD_WORDS, URDU_MOOD_WORDS, WEAK_MOOD_WORDS } from './word-tables'

type MoodWord = [word: string, mood: Mood]

const longestFirst = (rows: typeof MOOD_WORDS): MoodWord[] =>
  rows.flatMap(([mood, words]) => words.map((word): MoodWord => [word, mood])).sort(([a], [b]) => b.length - a.length)

const ALL = longestFirst([...MOOD_WORDS, ...URDU_MOOD_WORDS])
const URDU = longestFirst(URDU_MOOD_WORDS)

/** Also "I'm feeling", whose "I'm" says nothing by itself. */
const FEELING =
  /(?<![a-z'])((?:(?:i(?:'?m| am| was|(?:'ve| have) been)? )?(?:feeling|feel|felt)|i'm|im|i am|mood:|mood)\s+(?:(?:very|so|a bit|a little|really|quite|pretty|kind of|kinda) )?)([a-z][a-z -]*)/

/** "feeling a bit tired", with the words that say so. */
export function moodIn(text: string): { mood: Mood; phrase: string; at: number } | null {
  const found = FEELING.exec(text)
  if (!found) return null
  const [, lead = '', tail = ''] = found
  for (const [mood, words] of MOOD_WORDS) {
    const word = words.find((one) => tail === one || tail.startsWith(`${one} `))
    if (word) return { mood, phrase: lead + word, at: found.index }
  }
  return null
}

/** The mood of a clause that says nothing else. `many`: it names several. */
export function bareMood(text: string, allowWeak = false): { mood: Mood; many: boolean } | null {
  let left = ` ${text
    .toLowerCase()
    .replace(/[^a-z\d' \-\u0600-\u06FF]+/g, ' ')
    .replace(/ +/g, ' ')
    .trim()} `
  const found: { mood: Mood; at: number; word: string }[] = []
  // Each stretch counts once: "thaka hua" is taken before "thaka" could be.
  for (const [word, mood] of ALL) {
    for (let place = wordAt(left, word); place; place = wordAt(left, word)) {
      found.push({ mood, at: place.at, word })
      left = left.slice(0, place.at) + ' '.repeat(place.len) + left.slice(place.at + place.len)
    }
  }
  const others = left.split(' ').filter((token) => token !== '')
  const [only] = found
  if (!only || others.some((token) => !FILLER_WORDS.includes(token))) return null
  if (!allowWeak && found.length === 1 && others.length === 0 && WEAK_MOOD_WORDS.includes(only.word)) return null
  const first = found.reduce((a, b) => (b.at < a.at ? b : a))
  return { mood: first.mood, many: new Set(found.map(({ mood }) => mood)).size > 1 }
}

export function urduMoodIn(text: string): { mood: Mood; at: number } | null {
  let first: { mood: Mood; at: number } | null = null
  for (const [word, mood] of URDU) {
    const at = wordAt(text, word)?.at
    if (at !== undefined && (!first || at < first.at)) first = { mood, at }
  }
  return first
}
