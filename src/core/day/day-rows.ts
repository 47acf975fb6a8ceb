import type { Failure } from '../data/missing'
import { isMissing } from '../data/missing-day'

type Answer = { data: unknown; error: Failure }

/**
 * Rows for a source of the day, by the first of these column lists (newest first) that the server knows. Where it has no
 * such table yet there are none; any other failure is thrown.
 */
export async function rowsOfDay<Row>(ask: (columns: string) => PromiseLike<Answer>, ...columns: string[]) {
  for (const list of columns) {
    const { data, error } = await ask(list)
    if (!error) return data as Row[]
    if (!isMissing(error)) throw new Error(error.message ?? 'No answer')
  }
  return []
}
