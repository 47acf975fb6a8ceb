/** The text's first characters as text fields count them, without half an emoji at the end. */
export const cutText = (text: string, length: number): string => text.slice(0, length).replace(/[\uD800-\uDBFF]$/, '')

/** The same as the database counts them: an emoji is one. */
export const cutSigns = (text: string, length: number): string => [...text].slice(0, length).join('')

/** What may be left empty, as it is stored: null without words. Undefined isn't spoken of, and stays so. */
export const wordsOrNull = <T extends string | null | undefined>(text: T, length: number) =>
  (text === undefined ? undefined : cutText((text ?? '').trim(), length).trim() || null) as
    | string
    | null
    | Extract<T, undefined>

/** On one line, without room at its ends. */
export const oneLine = (text: string): string => text.replace(/\s+/g, ' ').trim()

/** What somebody typed, with others to follow: "Spam" and "Spam." both give "Spam." */
export const asSentence = (text: string): string => text.trim().replace(/(?<![.!?…۔؟])$/, '.')

/** Somebody's name or title within a sentence of ours: one in Urdu or Arabic would turn the whole sentence round. */
export const within = (words: string): string => (/[\u0590-\u08ff]/.test(words) ? `\u200e\u2068${words}\u2069` : words)

/**
 * The same for each part of a line such as "Morning · 3 exercises · 49 min". `Text` does it with all that it draws. What has
 * several lines is somebody's own, and stays as it is.
 */
export function partsWithin(line: string): string {
  const parts = line.split(' · ')
  return parts.length > 1 && /[a-z\d]/i.test(line) && !line.includes('\n') ? parts.map(within).join(' · ') : line
}

/**
 * The same for a finished sentence of ours, wherever their words stand in it: what the server wrote, an error, a toast. A name
 * with Latin letters among others keeps its order by `within()` alone. No text that is all theirs may come here.
 */
export const withinOurs = (sentence: string): string =>
  /[a-z]/i.test(sentence) && !sentence.includes('\u2068')
    ? sentence.replace(/[\u0590-\u08ff](?:[^a-z]*[\u0590-\u08ff])?/gi, within)
    : sentence

/** For a screen reader, where many things have the same button: "Delete this thought: Tea at four". */
export const naming = (button: string, words: string): string => [button, excerpt(words, 40)].filter(Boolean).join(': ')

/** A note as one of a day's lines shows it; null without words. */
export function excerpt(text: string | null | undefined, length = 120): string | null {
  const line = oneLine(text ?? '')
  return (line.length > length ? `${cutText(line, length - 1).trimEnd()}…` : line) || null
}
