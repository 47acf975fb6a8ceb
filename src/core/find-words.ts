const PLAIN: Record<string, string> = { ß: 'ss', æ: 'ae', œ: 'oe', ø: 'o', ł: 'l', đ: 'd', ı: 'i' }

/** A text as searches compare it: "jose" is in "José". The server's `private.plain_letters` does the same. */
export function plainLetters(text: string): string {
  const small = text.toLowerCase()
  // Most texts have nothing to take away, and a list is compared at every letter typed.
  if (!/[\u0080-\uffff]/.test(small)) return small
  return small
    .normalize('NFD')
    .replace(/[\u0300-\u036f]/g, '')
    .normalize('NFC')
    .replace(/[ßæœøłđı]/g, (letter) => PLAIN[letter] ?? letter)
    .replace(/[‘’ʼ]/g, "'")
    .replace(/[“”„]/g, '"')
}

/** Tells whether texts, such as somebody's names, hold every typed word. */
export function finder(typed: string): (...texts: (string | null | undefined)[]) => boolean {
  const words = plainLetters(typed).trim().replace(/^@/, '').split(/\s+/)
  return (...texts) => {
    const text = plainLetters(texts.join('\n'))
    return words.every((word) => text.includes(word))
  }
}
