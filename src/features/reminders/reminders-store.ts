import { type Answer, ask, mapAnswer } from '@/core/data/answer'
import { backend } from '@/core/data/backend'
import { changed, UNSEEN } from '@/core/data/changed'
import type { OwnWords } from '@/core/data/failure-words'
import { surely } from '@/core/data/last-press'
import { callOnce, lookFor } from '@/core/data/unanswered'
import { TIME_REFUSALS } from './time-rules'

export type ScheduledKind = 'remind_me' | 'remind_circle' | 'message'

/** What waits for its time, or couldn't be sent then. */
export type ScheduledItem = {
  id: string
  kind: ScheduledKind
  circleId: string | null
  channelId: string | null
  body: string
  /** An instant. */
  fireAt: string
  status: 'pending' | 'refused'
}

export type NewItem = {
  /** Kept until this was answered: an answer that got lost and a second press make one item. */
  id: string
  kind: ScheduledKind
  circleId: string | null
  channelId: string | null
  body: string
  at: Date
}

export const NOT_SET: OwnWords = {
  ...TIME_REFUSALS,
  'schedule:limit_me': 'You have 10 reminders waiting. Cancel one to add another.',
  'schedule:limit_person_circle': 'You have 5 waiting in this circle. Cancel one to add another.',
  'schedule:limit_circle': 'This circle has 20 waiting. Try again after some have gone out.',
  'schedule:not_member': "You're no longer in this circle.",
  'schedule:host_off': "Circle reminders aren't on yet.",
  missing: "Reminders aren't available yet.",
  otherwise: "Couldn't set that. Check your connection and try again.",
}

const GONE_OUT = 'schedule:gone_out'

/** Answers whether it waits now. It doesn't where an earlier press had set it, whose answer was lost, and it went out. */
export async function scheduleItem({ id, kind, body, at, ...chat }: NewItem): Promise<Answer<boolean>> {
  // What reminds oneself stands in no circle, wherever it was set.
  const { circleId, channelId } = kind === 'remind_me' ? { circleId: null, channelId: null } : chat
  const item = { _kind: kind, _circle: circleId, _channel: channelId, _body: body.trim(), _fire_at: at.toISOString() }
  const words = { kind, circleId, channelId, body: item._body }
  // Whoever takes it for not set says it by hand, and a circle reads it again when its time comes.
  const answer = await callOnce('scheduled_items', id, words, (_id) =>
    surely(`scheduled ${_id}`, () => ask(backend.rpc('schedule_item', { ...item, _id }))),
  )
  if (answer.state === 'failed' && answer.message.includes(GONE_OUT)) return { state: 'ready', value: false }
  if (answer.state === 'ready') changed('scheduled_items')
  return mapAnswer(answer, () => true)
}

/** What a person has waiting for themselves, and in this circle. */
export async function loadScheduled(uid: string, circleId: string | null): Promise<Answer<ScheduledItem[]>> {
  const rows = backend
    .from('scheduled_items')
    .select('id, kind, circle_id, channel_id, body, fire_at, status')
    .eq('user_id', uid)
    .in('status', ['pending', 'refused'])
  const here = circleId ? rows.or(`kind.eq.remind_me,circle_id.eq.${circleId}`) : rows.eq('kind', 'remind_me')
  // The latest ones: what couldn't be sent stays for a month, and would hide what still waits.
  // Of one minute by their words: one that is cancelled and taken back stands where it stood.
  const latest = here.order('fire_at', { ascending: false }).order('body', { ascending: false }).order('id').limit(50)
  return mapAnswer(await ask(latest), (items) =>
    items.reverse().map(({ circle_id, channel_id, fire_at, kind, status, ...item }) => ({
      ...item,
      kind: kind as ScheduledKind,
      status: status as ScheduledItem['status'],
      circleId: circle_id,
      channelId: channel_id,
      fireAt: fire_at,
    })),
  )
}

/**
 * Of what a phone is to remind. The server may have written its notice already: that is there a moment before, and a phone's
 * clock may be behind.
 */
export const loadAhead = (uid: string, now: Date) =>
  ask(
    backend
      .from('scheduled_items')
      .select('id, body, fire_at')
      .match({ user_id: uid, kind: 'remind_me' })
      .in('status', ['pending', 'sent'])
      .gt('fire_at', now.toISOString())
      .order('fire_at')
      .limit(50)
      .setHeader(UNSEEN, '1'),
  )

/** Until when an item waits: null where it doesn't any more, undefined where that can't be told. */
export async function waitsUntil(id: string): Promise<Date | null | undefined> {
  const found = await lookFor('scheduled_items', 'status, fire_at', 'id', id)
  if (found.state !== 'ready') return undefined
  return found.value?.status === 'pending' ? new Date(`${found.value.fire_at}`) : null
}

/** What was cancelled already stays so; what has gone out is refused. */
export async function cancelScheduled(id: string): Promise<Answer<unknown>> {
  const answer = await surely(`scheduled ${id}`, () => ask(backend.rpc('cancel_scheduled', { _id: id })))
  // Also after a failure: it may have gone out meanwhile.
  if (answer.state === 'ready' || (answer.state === 'failed' && answer.message.includes(GONE_OUT)))
    changed('scheduled_items')
  return answer
}
