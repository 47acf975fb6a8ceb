import { grouped } from '@/core/numbers'

/**
 * What it means that a circle may read what somebody keeps private: to how many others, and how many pages. Null where that isn't
 * known.
 */
export function sharingMeans(others: number | null, pages: number | null): string {
  if (others === null || pages === null)
    return 'Everyone in this circle can then read all entries you keep private, however old, and those still to come. So can anyone who joins later.'
  const who = others === 0 ? 'Whoever joins this circle' : others === 1 ? '1 other person' : `${others} other people`
  const all = pages === 1 ? 'the entry you keep private' : `all ${grouped(pages)} entries you keep private, however old`
  const what = pages === 0 ? 'every entry you keep private from now on' : `${all}, and those still to come`
  return `${who} can then read ${what}.${others === 0 ? '' : ' So can anyone who joins later.'}`
}
