/** Words that were typed for a list, at commas or one to a line: in small letters, from 2 to 60 signs, each once. */
export const typedWords = (text: string): string[] => [
  ...new Set(
    text
      .split(/[,\n]/)
      .map((word) => word.trim().replace(/\s+/g, ' ').toLowerCase())
      .filter((word) => word.length >= 2 && word.length <= 60),
  ),
]
