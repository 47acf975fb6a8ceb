// Words found in a lower-case text, as the reader of typed lines needs them.

const patterns = new Map<string, RegExp>()

export const escaped = (text: string): string => text.replace(/[$()*+.?[\\\]^{|}]/g, '\\$&')

/** Alternatives of a pattern, the longest first: "hours" before "h". */
export const oneOf = (list: readonly string[]): string => [...list].sort((a, b) => b.length - a.length).join('|')

/** The first place where a phrase stands with no letter beside it. A blank in it is any room. */
export function wordAt(text: string, phrase: string): { at: number; len: number } | null {
  let pattern = patterns.get(phrase)
  if (!pattern) {
    pattern = new RegExp(`(?<![a-z])${escaped(phrase).replaceAll(' ', '\\s+')}(?![a-z])`)
    patterns.set(phrase, pattern)
  }
  const found = pattern.exec(text)
  return found && { at: found.index, len: found[0].length }
}

/** The first place of any of these phrases, or -1. */
export function firstAt(text: string, phrases: readonly string[]): number {
  const places = phrases.flatMap((phrase) => wordAt(text, phrase)?.at ?? [])
  return places.length === 0 ? -1 : Math.min(...places)
}
