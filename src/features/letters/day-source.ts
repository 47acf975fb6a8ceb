import { onChanged } from '@/core/data/changed'
import type { DaySource } from '@/core/day/day-source'
import { dayWindow } from '@/core/days'
import { type GotLetter, letterLines, type SentLetter } from './day-line-rules'
import { loadLettersToSelf } from './future/future-store'

type Rows = { letters?: SentLetter[]; received_letters?: GotLetter[] }

const within = (day: string, column: string) => {
  const { from, to } = dayWindow(day)
  return `and(${column}.gte.${from},${column}.lt.${to})`
}

/** Sealed letters can't be read with the day's other rows. They are few, and asked for once. */
let sealed: { of: string; letters: ReturnType<typeof askSealed> } | null = null
onChanged((tables) => {
  if (tables.has('letters')) sealed = null
})

async function askSealed(uid: string): Promise<SentLetter[]> {
  const answer = await loadLettersToSelf()
  if (answer.state === 'failed') throw new Error(answer.message || 'The sealed letters were not read')
  const letters = answer.state === 'ready' ? answer.value : []
  return letters.map(({ id, sentAt, deliverAt }) => ({
    id,
    sent_at: sentAt,
    deliver_at: deliverAt,
    recipient_id: uid,
  }))
}

function sealedOf(uid: string) {
  if (sealed?.of === uid) return sealed.letters
  const asked = { of: uid, letters: askSealed(uid) }
  sealed = asked
  asked.letters.catch(() => {
    if (sealed === asked) sealed = null
  })
  return asked.letters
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
    received_letters: {
      owner: 'recipient_id',
      columns: 'id, sender_id, sent_at, deliver_at, opened_at, sender:users!sender_id(display_name, username)',
      where: (day) => [['', 'or', `${within(day, 'opened_at')},${within(day, 'deliver_at')}`]],
      order: 'deliver_at',
    },
  },
  lines: async ({ letters = [], received_letters = [] }: Rows, day, uid) =>
    letterLines(uid, day, [...letters, ...(await sealedOf(uid))], received_letters),
} satisfies DaySource
