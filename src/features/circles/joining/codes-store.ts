import { type Answer, ask } from '@/core/data/answer'
import { backend } from '@/core/data/backend'
import { changed } from '@/core/data/changed'
import { surely } from '@/core/data/last-press'
import { saved } from '../saved'

export type Joined = { ok: true; id: string } | { ok: false; message: string }

/** What is said where no circle opens to the code, and where no answer came. */
type Words = { wrong: string; offline: string }

export const TYPED: Words = {
  wrong: "That code didn't work. Check it and try again.",
  offline: 'Could not join right now. Check your connection and try again.',
}
export const FROM_LINK: Words = {
  wrong: "That link didn't work. The circle may have a new code, so ask for a new link.",
  offline: "You're offline. Join once you're connected again.",
}

/** Joins a circle, and gives its id also when the person is in it already. */
export async function joinByCode(code: string, words: Words): Promise<Joined> {
  const answer = await surely('join circle', () => ask(backend.rpc('join_circle', { code: code.trim().toUpperCase() })))
  // Also when no answer came: they may be in it all the same.
  changed('circles', 'circle_members')
  if (answer.state === 'ready') {
    return answer.value ? { ok: true, id: answer.value } : { ok: false, message: words.wrong }
  }
  const isOffline = answer.state === 'failed' && answer.why === 'offline'
  const outcome = saved(answer, isOffline ? words.offline : TYPED.offline, {
    'too many attempts': 'Too many tries for now. Wait a little and try again.',
    full: 'That circle is full.',
  })
  return outcome as Joined
}

export type NewCode = { ok: true; code: string } | { ok: false; message: string }

/** Makes a new code. The old one stops working. */
export async function rotateCode(circleId: string): Promise<NewCode> {
  // Without an answer another one is made: nobody has seen the first.
  const answer = await surely(`circle code ${circleId}`, () =>
    ask(backend.rpc('rotate_circle_code', { _circle: circleId })),
  )
  if (answer.state === 'missing') return { ok: false, message: "A new code isn't available yet." }
  // Also when the answer got lost: the circle may have its new code all the same.
  changed('circles')
  if (answer.state === 'ready' && answer.value) return { ok: true, code: answer.value }
  const failed = "Couldn't make a new code. Try again."
  const outcome = saved(answer, failed, {
    'only the circle owner': 'Only the owner or an admin can change the code.',
  })
  return { ok: false, message: outcome.ok ? failed : outcome.message }
}

export type RemovedPerson = { userId: string; name: string; removedAt: string }

/** Whom the circle's owner removed. It fails for members who may not read it. */
export async function loadRemoved(circleId: string): Promise<Answer<RemovedPerson[]>> {
  const answer = await ask(backend.rpc('circle_removed', { _circle: circleId }))
  if (answer.state !== 'ready') return answer
  const value = answer.value.map(({ user_id, display_name, username, removed_at }) => ({
    userId: user_id,
    name: display_name || username || 'Someone',
    removedAt: removed_at,
  }))
  return { state: 'ready', value }
}

/** Lets the code work again for somebody who was removed. It doesn't add them. */
export const letBackIn = async (circleId: string, userId: string): Promise<boolean> =>
  (
    await surely(`circle ban ${circleId} ${userId}`, () =>
      ask(backend.rpc('circle_unban', { _circle: circleId, _user: userId })),
    )
  ).state === 'ready'
