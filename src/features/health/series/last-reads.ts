/** The last good answer of each read, for as long as the app runs. */
const known = new Map<string, unknown>()

export type Part<T> = {
  /** Null when it was never read. */
  value: T | null
  ok: boolean
}

/** An answer that failed keeps what was there before, so that a lost connection empties no page. */
export function orLast<T>(name: string, answer: Part<T>): Part<T> {
  if (answer.ok) known.set(name, answer.value)
  return answer.ok ? answer : { value: (known.get(name) as T | undefined) ?? null, ok: false }
}

/** Nothing read is a load that failed: the page stays as it is, and says since when. */
export function needOne(...parts: Part<unknown>[]) {
  if (parts.every(({ ok }) => !ok)) throw new Error('None of the health numbers could be read')
}
