import type { DaySource } from '@/core/day/day-source'
import { dayWindow } from '@/core/days'
import { type GotLetter, letterLines, type SentLetter } from './day-line-rules'

type Rows = { letters?: SentLetter[]; sealed_letters?: SentLetter[]; received_letters?: GotLetter[] }

const within = (day: string, column: string) => {
  const { from, to } = dayWindow(day)
  return `and(${column}.gte.${from},${column}.lt.${to})`
}

/** A day's post, both ways. */
export default {
  key: 'letters',
  kind: 'letter',
  page: '/letters',
  rows: {
    letters: {
      owner: 'sender_id',
      columns:
        'id, recipient_id, share_token, in_reply_to, sent_at, deliver_at, recipient:users!recipient_id(display_name, username)',
      where: (day) => [['', 'or', within(day, 'sent_at')]],
      order: 'sent_at',
    },
    // To oneself, and unread until their day.
    sealed_letters: {
      owner: 'sender_id',
      columns: 'id, recipient_id, sent_at, deliver_at',
      where: (day) => [['', 'or', within(day, 'sent_at')]],
    },
    received_letters: {
      owner: 'recipient_id',
      columns: 'id, sender_id, sent_at, deliver_at, opened_at, sender:users!sender_id(display_name, username)',
      where: (day) => [['', 'or', `${within(day, 'opened_at')},${within(day, 'deliver_at')}`]],
      order: 'deliver_at',
    },
  },
  lines: ({ letters = [], sealed_letters = [], received_letters = [] }: Rows, day, uid) =>
    letterLines(uid, day, [...letters, ...sealed_letters], received_letters),
} satisfies DaySource
