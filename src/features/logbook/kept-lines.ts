import { oneLine } from '@/core/cut-text'
import { oneAtATime } from '@/core/data/one-at-a-time'
import { store } from '@/platform/store'
import type { CategoryCorrections } from './read-clause'
import { isKnownWord } from './word-tables'

// What the phone keeps of typed lines: the last ones, and the categories that a person has given to words of their own.

export const LOG_STARTERS = ['gym 45 minutes', 'spent 500 on lunch', 'feeling ok']
const RECENT_MAX = 6

const recentKey = (uid: string) => `wendlow:bot:recent:${uid}`
const correctionsKey = (uid: string) => `wendlow:bot:corrections:${uid}`
const inTurn = oneAtATime()

async function read(key: string): Promise<unknown> {
  try {
    return JSON.parse((await store.get(key)) ?? 'null')
  } catch {
    return null
  }
}

export async function loadRecentLines(uid: string): Promise<string[]> {
  const kept = await read(recentKey(uid))
  return Array.isArray(kept) ? kept.filter((line) => typeof line === 'string').slice(0, RECENT_MAX) : []
}

/** Puts a line before the others, and answers all of them. */
export const rememberLine = (uid: string, line: string): Promise<string[]> =>
  inTurn(async () => {
    const kept = await loadRecentLines(uid)
    // On one line it still tells of the same things.
    const clean = oneLine(line.trim().replace(/\s*\n\s*/g, '; '))
    if (clean.length < 2 || clean.length > 80 || clean.startsWith('/')) return kept
    const lines = [clean, ...kept.filter((other) => other.toLowerCase() !== clean.toLowerCase())].slice(0, RECENT_MAX)
    return store.set(recentKey(uid), JSON.stringify(lines)).then(
      () => lines,
      () => kept,
    )
  })

export async function loadCorrections(uid: string): Promise<CategoryCorrections> {
  const kept = await read(correctionsKey(uid))
  if (typeof kept !== 'object' || kept === null || Array.isArray(kept)) return []
  return Object.entries(kept).filter((pair): pair is [string, string] => typeof pair[1] === 'string')
}

/** A word that is known already keeps its place. */
export const withCorrection = (known: CategoryCorrections, word: string, category: string): CategoryCorrections =>
  known.some(([one]) => one === word)
    ? known.map((pair) => (pair[0] === word ? [word, category] : pair))
    : [...known, [word, category]]

export const rememberCorrection = (uid: string, word: string, category: string): Promise<void> =>
  inTurn(async () => {
    const clean = word.trim().toLowerCase()
    if (clean.length < 2 || clean.length > 30) return
    const known = withCorrection(await loadCorrections(uid), clean, category)
    await store.set(correctionsKey(uid), JSON.stringify(Object.fromEntries(known))).catch(() => {})
  })

const SMALL_WORDS =
  'spent,spend,paid,pay,bought,buy,on,for,the,a,an,at,rs,pkr,usd,today,yesterday,and,my,some,of,to'.split(',')

/**
 * The word of a line that a chosen category is about: the one that told it, or else the last word of the person's own. What
 * means something else to the reader is never learned: every price in "rupay" would become a gift.
 */
export function correctionWord(text: string, categoryWord: string | null): string | null {
  if (categoryWord) return categoryWord
  const words = text.toLowerCase().match(/[a-z]{2,}/g) ?? []
  return words.filter((word) => !SMALL_WORDS.includes(word) && !isKnownWord(word)).at(-1) ?? null
}
