import type { Person } from '../../backend/testing.ts'

const ROWS_AT_ONCE = 500

/** The sample person's team goal and its first task, under ids that a path can name: /team/…, /team/task/… */
export const SWIM_GOAL = '00000000-0000-4000-8000-000000000350'
export const SWIM_TASK = '00000000-0000-4000-8000-000000000351'

/** The book that the sample person is reading: /library/… */
export const OPEN_BOOK = '00000000-0000-4000-8000-000000390001'

/** The answer's data. A sample that is only half there would mislead, so a refusal ends it. */
export function must<T>({ data, error }: { data: T; error: { message: string } | null }): T {
  if (error) throw new Error(`The sample person was refused: ${error.message}`)
  return data
}

export async function insertAll({ client }: Person, table: string, rows: object[]): Promise<void> {
  for (let at = 0; at < rows.length; at += ROWS_AT_ONCE) {
    must(await client.from(table).insert(rows.slice(at, at + ROWS_AT_ONCE)))
  }
}

/** A number from 0 up to 1 that is always the same for the same words, so that every sample tells the same life. */
export function chance(...words: (string | number)[]): number {
  let hash = 2166136261
  for (const sign of words.join(' ')) hash = Math.imul(hash ^ sign.charCodeAt(0), 16777619)
  hash = Math.imul(hash ^ (hash >>> 15), 2246822507)
  return ((hash ^ (hash >>> 13)) >>> 0) / 2 ** 32
}

/** One of the choices, by the same rule. */
export const pick = <T>(choices: readonly T[], ...words: (string | number)[]): T =>
  choices[Math.floor(chance(...words) * choices.length)] as T
