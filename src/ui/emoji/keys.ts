/** An emoji's code points in lower-case hexadecimal, joined by "_": the name of its pictures and of the app's stickers. */
export type EmojiKey = string

export const emojiKey = (emoji: string): EmojiKey =>
  [...emoji].map((character) => character.codePointAt(0)?.toString(16)).join('_')

/** The emoji of a key, or an empty text where the key can't be read. */
export function notoEmoji(code: string): string {
  const parts = code.split('_')
  if (!parts.every((part) => /^[0-9a-f]+$/i.test(part))) return ''
  const points = parts.map((part) => Number.parseInt(part, 16))
  return points.some((point) => point > 0x10ffff) ? '' : String.fromCodePoint(...points)
}
