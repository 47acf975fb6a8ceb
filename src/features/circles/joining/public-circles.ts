import { cutText } from '@/core/cut-text'
import { type Answer, ask } from '@/core/data/answer'
import { backend } from '@/core/data/backend'
import { changed } from '@/core/data/changed'
import { surely } from '@/core/data/last-press'
import { asCircleKind, type CircleKind } from '../circle-kinds'
import { type Saved, saved } from '../saved'

export type PublicCircle = {
  id: string
  name: string
  kind: CircleKind
  purpose: string | null
  size: 'close' | 'group'
  hasRoom: boolean
  /** The person is in it already. */
  joined: boolean
}

export const QUERY_MAX = 60

export async function findPublicCircles(query: string, limit = 20): Promise<Answer<PublicCircle[]>> {
  const args = { _query: cutText(query.trim(), QUERY_MAX), _limit: limit }
  const found = await ask(backend.rpc('public_circles', args))
  if (found.state !== 'ready') return found
  const value = found.value.map(
    ({ id, name, kind, purpose, size_mode, has_room, joined }): PublicCircle => ({
      id,
      name,
      kind: asCircleKind(kind),
      purpose: purpose?.trim() || null,
      size: size_mode === 'group' ? 'group' : 'close',
      hasRoom: has_room,
      joined,
    }),
  )
  return { state: 'ready', value }
}

const NOT_JOINED = "Couldn't join. Check your connection and try again."
const REFUSALS: Record<string, string> = {
  full: 'That circle is full.',
  unavailable: "That circle isn't open to join.",
  restricted: "Your account is paused, so you can't join new circles for now.",
}

/** Done once the person is seen among the members. */
export async function joinPublicCircle(circleId: string, uid: string): Promise<Saved> {
  const answer = await surely('join circle', () => ask(backend.rpc('join_public_circle', { _circle: circleId })))
  // Also when no answer came: they may be in it all the same.
  changed('circles', 'circle_members')
  if (answer.state !== 'ready') return saved(answer, NOT_JOINED)
  if (answer.value !== 'joined' && answer.value !== 'already') {
    return { ok: false, message: REFUSALS[answer.value] ?? NOT_JOINED }
  }
  const row = backend.from('circle_members').select('circle_id').match({ circle_id: circleId, user_id: uid })
  const read = await ask(row.maybeSingle())
  if (read.state !== 'ready') {
    return { ok: false, message: "Couldn't check that you joined. Pull down to refresh your circles." }
  }
  return read.value ? { ok: true } : { ok: false, message: NOT_JOINED }
}
