/*
 * Turns the letters that others sent to this user, and that arrive within the given days, into
 * entries for Today. Letters and blocks are asked for together, then the blocked senders are taken
 * out.
 */
import { ask } from '@/core/data/answer'
import { backend } from '@/core/data/backend'
import { createdDay, dayWindow } from '@/core/days'
import type { Echo } from '@/core/joins'
import { firstName, type GotLetter } from './day-line-rules'

/**
 * Counts for all the days together, not for each one.
 */
const MOST = 40

/** Letters that came on these days, for Today. Nobody is reminded of whom they have blocked. */
export async function arrivalsOf(uid: string, days: string[]): Promise<Echo[]> {
  // Each day is a window with its start included and its end left out, so a letter at the border
  // belongs to one day. The windows are joined by commas into one "or" filter.
  const windows = days.map(dayWindow).map(({ from, to }) => `and(deliver_at.gte.${from},deliver_at.lt.${to})`)
  const came = ask(
    backend
      .from('received_letters')
      .select('id, sender_id, sent_at, deliver_at, opened_at, sender:users!sender_id(display_name, username)')
      .eq('recipient_id', uid)
      .neq('sender_id', uid)
      .or(windows.join())
      .limit(MOST)
      .overrideTypes<GotLetter[], { merge: false }>(),
  )
  const [answer, blocks] = await Promise.all([
    came,
    ask(backend.from('blocks').select('blocked_id').eq('blocker_id', uid)),
  ])
  if (answer.state === 'missing') return []
  // Without the list of blocks no letter is shown at all, since one from a blocked sender could be
  // among them.
  if (answer.state === 'failed' || blocks.state !== 'ready') throw new Error('The letters were not read')
  const blocked = new Set(blocks.value.map(({ blocked_id }) => blocked_id))
  const letters = answer.value.filter(({ sender_id }) => !blocked.has(sender_id))
  return letters.map(({ id, deliver_at, opened_at, sender }) => ({
    kind: 'letter',
    id,
    date: createdDay(deliver_at),
    emoji: '💌',
    text: `A letter from ${firstName(sender)} arrived`,
    href: opened_at ? '/letters?tab=read' : '/letters?tab=inbox',
  }))
}
