import { createdDay, shortDay, WEEKDAYS } from '@/core/days'
import { joinedList } from '@/core/joined-list'

export const LET_GO_MAX = 500
/** The hour of the weekly question. */
export const ASK_HOUR = 17
/** The day that most teams pick, Friday. */
export const DEFAULT_ASK_WEEKDAY = 5
export const WEEKDAY_NAMES = WEEKDAYS

/** Under the field for why a goal matters. */
export const whoReads = (isPublic = false): string =>
  isPublic ? 'Anyone who can see this team goal can read it.' : 'Everyone in this team goal can read it.'

/** "Let go on 3 Mar". */
export function letGoLine(at: string): string {
  const day = createdDay(at)
  return Number.isNaN(Date.parse(at)) ? 'Let go' : `Let go on ${shortDay(day).replace(/^\w+ /, '')}`
}

/** The weekly question, for one goal or for all that ask on the same day. */
export function askText(titles: readonly string[]): { title: string; body: string } {
  const [only = ''] = titles
  return {
    title: titles.length === 1 ? only : 'Your team goals',
    body: `${joinedList(titles)}: what moved for you this week?`,
  }
}
