import { ask } from '@/core/data/answer'
import { backend } from '@/core/data/backend'
import { isMissing } from '@/core/data/missing-day'
import { createdDay, dayWindow } from '@/core/days'
import type { Echo } from '@/core/joins'
import { firstName, type GotLetter } from './day-line-rules'

const MOST = 40

type Own = { received_letters: GotLetter[]; blocks: { blocked_id: string }[] }

/** Letters that came on these days, for Today. Nobody is reminded of whom they have blocked. */
export async function arrivalsOf(uid: string, days: string[]): Promise<Echo[]> {
  const windows = days.map(dayWindow).map(({ from, to }) => `and(deliver_at.gte.${from},deliver_at.lt.${to})`)
  const answer = await ask(
    backend
      .from('users')
      .select(
        `id, blocks!blocker_id(blocked_id), received_letters!recipient_id(
          id, sender_id, sent_at, deliver_at, opened_at, sender:users!sender_id(display_name, username)
        )`,
      )
      .eq('id', uid)
      .neq('received_letters.sender_id', uid)
      .or(windows.join(), { referencedTable: 'received_letters' })
      .limit(MOST, { referencedTable: 'received_letters' })
      .maybeSingle()
      .overrideTypes<Own, { merge: false }>(),
    isMissing,
  )
  if (answer.state === 'failed') throw new Error(answer.message)
  const { received_letters: letters = [], blocks = [] } = (answer.state === 'ready' && answer.value) || {}
  const blocked = new Set(blocks.map(({ blocked_id }) => blocked_id))
  return letters
    .filter(({ sender_id }) => !blocked.has(sender_id))
    .map(({ id, deliver_at, opened_at, sender }) => ({
      kind: 'letter',
      id,
      date: createdDay(deliver_at),
      emoji: '💌',
      text: `A letter from ${firstName(sender)} arrived`,
      href: opened_at ? '/letters?tab=read' : '/letters?tab=inbox',
    }))
}
