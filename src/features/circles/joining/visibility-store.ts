import { type Answer, ask } from '@/core/data/answer'
import { backend } from '@/core/data/backend'
import { changed } from '@/core/data/changed'
import { surely } from '@/core/data/last-press'
import { saved } from '../saved'

/** A private circle is joined with its code or an invitation; a public one is found and joined by anybody. */
export type CircleVisibility = 'private' | 'public'

export const VISIBILITY_TITLES: Record<CircleVisibility, string> = { private: 'Private', public: 'Public' }
export const VISIBILITY_LINES: Record<CircleVisibility, string> = {
  private: 'With your code or invite.',
  public: 'Anyone can find it and join.',
}

export const GO_PUBLIC_CONFIRM = {
  title: 'Make this circle public?',
  body: "Anyone can find and join this circle. People who join from now on see messages from when they join. Other members' private diary sharing with this circle turns off; they can turn it back on. Plans that they offered here are no longer offered.",
  yes: 'Make it public',
}

export const SUPPORT_STAYS_PRIVATE = 'Support circles stay private, so the people in them can speak freely.'
export const HISTORY_FROM_LINE = 'You see messages from when you joined.'

const NOT_SAVED = "That didn't save. Check your connection and try again."
const REFUSALS = {
  'visibility:not_owner': "Only the circle's owner can change who can join.",
  'visibility:restricted': "Your account is paused, so this circle can't be made public for now.",
  'visibility:support': SUPPORT_STAYS_PRIVATE,
}

/** What the server's refusal of a new kind means. */
export const KIND_REFUSALS = {
  'kind:public_support': "A public circle can't be a support circle. Make it private first.",
}

export async function loadCircleVisibility(circleId: string): Promise<Answer<CircleVisibility>> {
  const row = backend.from('circles').select('visibility').eq('id', circleId)
  const found = await ask(row.single())
  if (found.state !== 'ready') return found
  return { state: 'ready', value: found.value.visibility === 'public' ? 'public' : 'private' }
}

/** `actual` is what the server holds afterwards, null where that can't be told. */
export type SavedVisibility =
  { ok: true; visibility: CircleVisibility } | { ok: false; message: string; actual: CircleVisibility | null }

export async function saveCircleVisibility(circleId: string, visibility: CircleVisibility): Promise<SavedVisibility> {
  const args = { _circle: circleId, _visibility: visibility }
  const answer = await surely(`circle visibility ${circleId}`, () => ask(backend.rpc('set_circle_visibility', args)))
  const read = await loadCircleVisibility(circleId)
  const actual = read.state === 'ready' ? read.value : null
  const isLost = answer.state === 'failed' && answer.why === 'offline'
  if (actual === visibility && (answer.state === 'ready' || isLost)) {
    changed('circles', 'circle_diary_shares')
    return { ok: true, visibility }
  }
  const outcome = saved(answer, NOT_SAVED, REFUSALS)
  return { ok: false, message: outcome.ok ? NOT_SAVED : outcome.message, actual }
}

/** From when on a member sees the circle's chat; null for all of it, and where it can't be told. */
export async function loadHistoryFrom(circleId: string, uid: string): Promise<string | null> {
  const row = backend.from('circle_members').select('history_from').match({ circle_id: circleId, user_id: uid })
  const found = await ask(row.maybeSingle())
  return (found.state === 'ready' && found.value?.history_from) || null
}
