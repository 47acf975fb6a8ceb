/** Whether a note has these lines already, one after another. */
export const holdsLine = (note: string, lines: string): boolean => `\n${note}\n`.includes(`\n${lines}\n`)

/**
 * What a line is saved as that began as `over`: where another phone has written one since, both stay, each once. Null is
 * no line.
 */
export function bothLines(mine: string | null, theirs: string | null, over: string | null): string | null {
  if (!theirs || theirs === over || mine?.includes(theirs)) return mine
  return mine && !holdsLine(theirs, mine) ? `${theirs}\n${mine}` : theirs
}
