import { joinedList } from '@/core/joined-list'

/** Says which circles may read somebody's private pages. */
export function readersSentence(names: string[]): string {
  if (names.length === 0) {
    return "No circle can read your private pages. To share with one, turn it on on that circle's page."
  }
  const readers = names.length > 3 ? [...names.slice(0, 2), `${names.length - 2} more circles`] : names
  return `${joinedList(readers)} can read your private pages. Change it on each circle's page.`
}
