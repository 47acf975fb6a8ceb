/**
 * What a line is saved as that began as `over`: where another phone has written one since, both stay. Null is no line.
 */
export const bothLines = (mine: string | null, theirs: string | null, over: string | null): string | null =>
  theirs && theirs !== over && !mine?.includes(theirs) ? [theirs, mine].filter(Boolean).join('\n') : mine
