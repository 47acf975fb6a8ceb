import leven from 'leven'
import { plainLetters } from '@/core/find-words'

// How well typed words fit a title. Case, accents, signs, doubled letters, small slips, the order of words and a word like
// "anime" or "season 2" at the end don't matter much. Scores go from 0 to 1, for the same text.

/** What texts are compared by: letters and digits of any script, without accents and signs. */
export const normalizeForMatch = (text: string): string =>
  plainLetters(text)
    .replace(/[^\p{L}\p{M}\p{N}\s]/gu, ' ')
    .replace(/\s+/g, ' ')
    .trim()

/** "naruuuto" becomes "naruto". */
export const collapseRepeats = (text: string): string => text.replace(/(.)\1+/gsu, '$1')

const NOISE_WORDS = /\s+(?:anime|manga|movie|film|series|show|tv|novel|book|album|podcast|audiobook|season\s+\d+)$/

/** Takes two words off the end that only say what kind of thing it is. */
export const stripNoise = (text: string): string => text.replace(NOISE_WORDS, '').replace(NOISE_WORDS, '').trim()

/** Letters to add, drop or change until both are the same; above the cap, one more than the cap. */
export const editDistance = (a: string, b: string, cap = 32): number => leven(a, b, { maxDistance: cap + 1 })

/** A text with what comparing needs of it, so that one that is searched at every letter is taken apart once. */
export type Prepared = { text: string; words: string[]; collapsed: string }

export function prepare(text: string): Prepared {
  const plain = normalizeForMatch(text)
  return { text: plain, words: plain.split(' '), collapsed: collapseRepeats(plain) }
}

/** The likeness of two normalised texts, or 0 where it isn't above `above`: most pairs are told apart after few letters. */
function likeness(a: string, b: string, above = 0): number {
  if (a === b) return 1
  const longer = Math.max(a.length, b.length)
  const tooMany = Math.ceil((1 - above) * longer)
  if (a === '' || b === '' || tooMany <= 0) return 0
  const distance = leven(a, b, { maxDistance: tooMany })
  return distance >= tooMany ? 0 : 1 - distance / longer
}

export const similarity = (a: string, b: string): number => likeness(normalizeForMatch(a), normalizeForMatch(b))

const PREFIX = 0.97
const REPEATS = 0.96
const WORD_PREFIX = 0.95
const CONTAINED = 0.94
const WORDS = 0.93

/** The score where it is above `above`, else `above` itself. */
export function scoreAbove(above: number, query: Prepared, text: Prepared): number {
  const [q, t] = [query.text, text.text]
  if (q === '' || t === '') return above
  if (q === t) return 1
  let score = above
  if (t.startsWith(q)) score = Math.max(score, PREFIX)
  else if (t.includes(q)) score = Math.max(score, CONTAINED)
  if (query.collapsed === text.collapsed) score = Math.max(score, REPEATS)
  score = Math.max(score, likeness(q, t, score))
  if (t.length > q.length && score < PREFIX) {
    score = Math.max(score, PREFIX * likeness(q, t.slice(0, q.length).trimEnd(), score / PREFIX))
  }
  return Math.max(score, WORDS * wordsScore(query.words, text.words, score / WORDS))
}

/** The mean of what each word of the query finds at best, or 0 as soon as it can't come above `above`. */
function wordsScore(query: string[], text: string[], above: number): number {
  let spare = query.length * (1 - above)
  let sum = 0
  for (const word of query) {
    const least = Math.max(0, 1 - spare)
    if (least >= 1) return 0
    const best = text.reduce((found, other) => Math.max(found, wordScore(word, other, found)), least)
    if (best <= least && least > 0) return 0
    spare -= 1 - best
    sum += best
  }
  return sum / query.length
}

function wordScore(word: string, other: string, above: number): number {
  if (word === other) return 1
  return other.startsWith(word) ? WORD_PREFIX : likeness(word, other, above)
}

export const matchScore = (query: string, text: string): number => scoreAbove(0, prepare(query), prepare(text))

export const bestMatchScore = (query: string, texts: readonly (string | null | undefined)[]): number =>
  bestOf(prepare(query), texts)

function bestOf(query: Prepared, texts: readonly (string | null | undefined)[]): number {
  let best = 0
  for (const text of texts) {
    if (text) best = scoreAbove(best, query, prepare(text))
    if (best === 1) break
  }
  return best
}

/** The forms in which a catalogue is asked, three at most: first as it was typed. */
export function queryVariants(query: string): string[] {
  const typed = query.trim()
  if (typed === '') return []
  const plain = normalizeForMatch(typed)
  const others = [collapseRepeats(plain), stripNoise(plain), plain.replace(/(.)\1{2,}/gsu, '$1$1')]
  const variants = new Map([[plain, typed]])
  for (const other of others.map((text) => text.trim())) {
    if (other !== '' && !variants.has(other)) variants.set(other, other)
  }
  return [...variants.values()].slice(0, 3)
}

/** The items that fit, best first; all of them, as they came, for a query without letters. */
export function rankByMatch<Item>(
  query: string,
  items: Item[],
  textsOf: (item: Item) => string | readonly (string | null | undefined)[],
  floor = 0.34,
): Item[] {
  const asked = prepare(query)
  if (asked.text === '') return items
  return items
    .map((item) => ({ item, score: bestOf(asked, [textsOf(item)].flat()) }))
    .filter(({ score }) => score >= floor)
    .sort((a, b) => b.score - a.score)
    .map(({ item }) => item)
}
