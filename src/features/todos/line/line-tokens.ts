import { plainDigits } from '@/core/numbers'

/** What a word was read as; it is then no part of the title. "x" are words such as "remind me". */
type Mark = 'x' | 'date' | 'time' | 'part'

export type LineToken = {
  /** As typed. */
  raw: string
  /** As it is compared. */
  n: string
  mark?: Mark
}

const EDGE_MARKS = /^[-,;:!?()"'“”‘’«»،۔.]+|[-,;:!?()"'“”‘’«»،۔.]+$/g

const normal = (raw: string) =>
  plainDigits(raw)
    .toLowerCase()
    .replace(EDGE_MARKS, '')
    .replace(/([ap])\.m$/, '$1m')

/** Of a line without needless spaces. */
export const tokensOf = (line: string): LineToken[] =>
  line === '' ? [] : line.split(' ').map((raw) => ({ raw, n: normal(raw) }))

/** The word at a place, or an empty text where there is none or where it has been read already. */
export function freeWord(tokens: readonly LineToken[], at: number): string {
  const token = tokens[at]
  return token && !token.mark ? token.n : ''
}

export function markRun(tokens: readonly LineToken[], from: number, length: number, mark: Mark) {
  for (const token of tokens.slice(from, from + length)) token.mark = mark
}

/** Leaves out "remind me to", "yaad dilana" and their like, and answers whether "remind me" was among them. */
export function markLeadIns(tokens: readonly LineToken[]): boolean {
  const says = (from: number, ...words: string[]) =>
    from >= 0 && words.every((word, place) => word.split(' ').includes(tokens[from + place]?.n ?? ''))
  const end = tokens.length

  const reminds = says(0, 'remind', 'me')
  if (reminds) markRun(tokens, 0, says(2, 'to') ? 3 : 2, 'x')

  if (says(0, 'yaad', 'dilana dilaana')) markRun(tokens, 0, 2, 'x')
  else if (says(end - 3, 'yaad', 'dila', 'dena')) markRun(tokens, end - 3, 3, 'x')
  else if (says(end - 2, 'yaad', 'dilana dilaana karwana karana')) markRun(tokens, end - 2, 2, 'x')

  if (tokens[end - 1]?.mark && freeWord(tokens, 0) === 'mujhe') markRun(tokens, 0, 1, 'x')
  return reminds
}
