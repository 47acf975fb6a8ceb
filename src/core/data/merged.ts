import { isSame } from './same'

/** Both sides say something else: only a person can tell which holds. */
export const CLASH = Symbol('clash')

const isPlain = (value: unknown) => value === null || typeof value !== 'object'
const isWords = (value: unknown): value is unknown[] => Array.isArray(value) && value.every(isPlain)
const isFields = (value: unknown): value is Record<string, unknown> =>
  typeof value === 'object' && value !== null && !Array.isArray(value)

/**
 * What comes of a value that was changed here to `now`, where `stored` stands by now. It is no clash if that was `seen` here.
 * Lists of words change by the entry, and objects by the field, so that what another phone has added stays.
 */
export function merged(now: unknown, seen: readonly unknown[], stored: unknown): unknown {
  if (seen.length > 0 && seen.every((one) => isSame(one, now))) return stored
  if (isSame(now, stored) || seen.some((one) => isSame(one, stored))) return now

  if (isWords(now) && isWords(stored ?? [])) {
    const before = seen.map((one) => (isWords(one) ? one : []))
    const added = now.filter((entry) => !before.every((one) => one.includes(entry)))
    const stays = ((stored ?? []) as unknown[]).filter(
      (entry) => now.includes(entry) || !before.some((one) => one.includes(entry)),
    )
    return [...stays, ...added.filter((entry) => !stays.includes(entry))]
  }
  if (isFields(now) && isFields(stored)) {
    const before = seen.map((one) => (isFields(one) ? one : {}))
    const whole: Record<string, unknown> = {}
    for (const field of new Set([now, stored, ...before].flatMap(Object.keys))) {
      const value = merged(
        now[field],
        before.map((one) => one[field]),
        stored[field],
      )
      if (value === CLASH) return CLASH
      if (value !== undefined) whole[field] = value
    }
    return whole
  }
  return CLASH
}
