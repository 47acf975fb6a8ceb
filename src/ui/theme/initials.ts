/** The first letters of a name's first two words. */
export function initials(name: string): string {
  const words = name.trim().split(/\s+/).slice(0, 2)
  return words.map(([first = '']) => first.toUpperCase()).join('') || '?'
}
