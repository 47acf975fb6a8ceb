import { type Answer, ask, failed } from '@/core/data/answer'
import { backend } from '@/core/data/backend'
import { changed } from '@/core/data/changed'
import { surely } from '@/core/data/last-press'
import { noteMissing } from '@/core/data/missing'
import { inTurnOf } from '@/core/data/one-at-a-time'
import { type Person, withMarks } from '@/core/data/people'
import { callOver } from '@/core/data/write-over'
import { deleteOne } from '@/core/data/writes'
import { noticing, type Saved, saved } from '../saved'

const ROLES = ['owner', 'admin', 'member'] as const
export type CircleRole = (typeof ROLES)[number]

export const asRole = (value: unknown): CircleRole => ROLES.find((role) => role === value) ?? 'member'

/** Whether a role manages the circle's chat: pins, polls, bills, posts of the host. */
export const canModerate = (role: CircleRole): boolean => role !== 'member'

export type CircleMember = {
  id: string
  displayName: string
  /** Without "@"; empty where there is none. */
  username: string
  avatarUrl?: string
  avatarMark?: string
  role: CircleRole
}

/** Owner, admins, members, each by name. */
export const sortMembers = (members: readonly CircleMember[]): CircleMember[] =>
  [...members].sort(
    (a, b) =>
      ROLES.indexOf(a.role) - ROLES.indexOf(b.role) ||
      a.displayName.localeCompare(b.displayName) ||
      a.id.localeCompare(b.id),
  )

/** Who takes a circle over from its owner: whoever has been there longest, an admin before others. */
export const heirOf = (rows: readonly (MemberRow & { user_id: string; joined_at?: string })[]): string | null => {
  const order = ({ role, joined_at = '', user_id }: (typeof rows)[number]) =>
    `${role === 'admin' ? 0 : 1} ${joined_at} ${user_id}`
  const [next] = rows.filter(({ role }) => role !== 'owner').sort((a, b) => (order(a) < order(b) ? -1 : 1))
  return membersOf(next ? [next] : [])[0]?.displayName ?? null
}

/** What a query of `circle_members` asks for to have them named by `membersOf`. */
export const memberColumns = (mark: string) => `role, users(id, display_name, username, avatar_url${mark})`

export type MemberRow = { role: string; users: Person | null }

export function membersOf(rows: readonly MemberRow[]): CircleMember[] {
  return sortMembers(
    rows.flatMap(({ role, users: person }) => {
      if (!person) return []
      const { id, username, display_name, avatar_url, avatar_mark } = person
      return {
        id,
        displayName: display_name || username || 'Someone',
        username: username ?? '',
        avatarUrl: avatar_url ?? undefined,
        avatarMark: avatar_mark ?? undefined,
        role: asRole(role),
      }
    }),
  )
}

/** Null when they can't be read. A circle that one isn't in has none. */
export async function loadCircleMembers(circleId: string): Promise<CircleMember[] | null> {
  const { data, error } = await withMarks((mark) =>
    backend.from('circle_members').select(memberColumns(mark)).eq('circle_id', circleId),
  )
  return error ? null : membersOf(data)
}

export async function setMemberRole(circleId: string, userId: string, role: 'admin' | 'member'): Promise<Saved> {
  const args = { _circle: circleId, _user: userId, _role: role }
  const answer = await surely(`circle role ${circleId} ${userId}`, () =>
    ask(backend.rpc('set_circle_member_role', args)),
  )
  changed('circle_members')
  if (answer.state === 'missing') {
    noteMissing('circle admins')
    return { ok: false, message: 'Admins are not available yet. Try again later.' }
  }
  return saved(answer, 'Could not change their role. Try again.', {
    'only the circle owner': 'Only the circle owner can change roles.',
  })
}

/** Takes somebody out of a circle: its owner anybody, and each member themselves. What they shared with it ends with that. */
export async function removeMember(circleId: string, userId: string, otherwise: string): Promise<Saved> {
  // A join whose answer got lost goes once more, and would bring back whoever has left meanwhile.
  const remove = () => deleteOne('circle_members', { circle_id: circleId, user_id: userId })
  return saved(await inTurnOf('join circle', remove), otherwise)
}

export type CircleName = { name: string }

const NAME_LENGTH = 'circle:name'

export const RENAME_WORDS = {
  [NAME_LENGTH]: 'Give the circle a name of up to 60 characters.',
  'only the circle owner': 'Only the circle owner or an admin can rename it.',
  otherwise: 'Could not rename the circle. Try again.',
}

/** A name that somebody else has given it since stays, unless the person has `seen` it. */
export async function renameCircle(
  circleId: string,
  { name }: CircleName,
  seen: readonly Partial<CircleName>[],
): Promise<Answer<unknown>> {
  const wanted = name.trim()
  if (wanted.length < 1 || wanted.length > 60) return failed('refused', NAME_LENGTH)
  const known = seen.map((one) => ({ name: one.name?.trim() }))
  const rename = () => ask(backend.rpc('rename_circle', { _circle: circleId, _name: wanted }))
  const write = () => callOver('circles', circleId, { name: wanted }, known, rename)
  return noticing(await surely(`circle name ${circleId}`, write))
}
