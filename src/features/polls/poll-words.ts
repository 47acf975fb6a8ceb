import { dateWords } from '@/core/date-words'
import { createdDay } from '@/core/days'
import type { Poll } from './poll-rules'

/** How a poll stands: "closes Tue, 3 Mar". */
export function statusOf({ closesAt }: Poll, open: boolean): string {
  if (!open) return 'closed'
  return closesAt ? `closes ${dateWords(createdDay(closesAt), 'shortDay')}` : 'open'
}

export const TAKE_BACK = 'Tap your choice again to take your vote back.'
