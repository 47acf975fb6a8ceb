import { type Answer, ask, mapAnswer } from '@/core/data/answer'
import { backend } from '@/core/data/backend'
import { changed } from '@/core/data/changed'
import { surely } from '@/core/data/last-press'
import { isId } from '@/core/ids'

export type MemberProfile = {
  profile: {
    id: string
    display_name: string | null
    username: string
    bio: string | null
    avatar_url: string | null
    avatar_mark: string | null
    created_at: string
    streak_days: number
    longest_streak: number
    is_private: boolean
  }
  circles: { circle_id: string; name: string | null; joined_at: string }[]
  habits: { id: string; name: string; frequency: string; archived_at: string | null }[]
  thoughts: { id: string; content: string; is_public?: boolean; removed?: boolean; created_at: string }[]
  thought_count: number
}

/** A member as staff see them; null for nobody. The look is written into the log. */
export const loadMember = async (id: string): Promise<Answer<MemberProfile | null>> =>
  isId(id)
    ? mapAnswer(
        await ask(backend.rpc('admin_user_profile', { _user: id })),
        (told) => told as never as MemberProfile | null,
      )
    : { state: 'ready', value: null }

export type Entry = { id: string; date: string; opening: string; is_published: boolean }

/** How their latest pages begin, private ones too. Each look is written into the log. Null: they aren't for this person. */
export async function loadEntries(id: string): Promise<Answer<Entry[] | null>> {
  const answer = await ask(backend.rpc('admin_user_entries', { _user: id }))
  const isRefused = answer.state === 'failed' && answer.message.includes('staff:not_allowed')
  return isRefused ? { state: 'ready', value: null } : answer
}

export type Restriction = {
  id: string
  kind: 'warn' | 'timeout' | 'suspend' | 'ban'
  reason: string | null
  starts_at: string
  ends_at: string | null
  created_at: string
  lifted_at: string | null
}
type Report = { id: string; target_type: string; reason: string; status: string; created_at: string }
export type Safety = {
  restrictions: Restriction[]
  filed: Report[]
  against: Report[]
  /** Whose turn it is, where this person may not decide. */
  left_to?: string | null
  /** A case for a child's sake is open, which is decided elsewhere. */
  child_case?: boolean
}

export const loadSafety = async (id: string): Promise<Answer<Safety>> =>
  mapAnswer(await ask(backend.rpc('admin_user_safety', { _user: id })), (told) => told as never as Safety)

/** The pause that lasts longest among those in force. */
export function inForce(restrictions: readonly Restriction[], now: number): Restriction | null {
  const running = restrictions.filter(
    ({ kind, lifted_at, starts_at, created_at, ends_at }) =>
      kind !== 'warn' &&
      !lifted_at &&
      // One of just now began after the minute in which the screen was drawn.
      Date.parse(starts_at) <= Math.max(now, Date.parse(created_at)) &&
      (!ends_at || Date.parse(ends_at) > now),
  )
  const end = ({ ends_at }: Restriction) => (ends_at ? Date.parse(ends_at) : Number.POSITIVE_INFINITY)
  return running.reduce<Restriction | null>(
    (longest, one) => (longest && end(longest) >= end(one) ? longest : one),
    null,
  )
}

/** Ends a pause early, and answers which one still stands. */
export async function lift(id: string): Promise<Answer<string | null>> {
  const answer = await surely(`pause ${id}`, () => ask(backend.rpc('admin_lift', { _restriction_id: id })))
  // Without an answer it may be lifted all the same.
  changed('moderation_actions')
  return mapAnswer(answer, (told) => (told as { left?: string | null } | null)?.left ?? null)
}
