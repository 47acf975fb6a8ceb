import type { VisionCategory } from './categories'
import type { TeamTask } from './task-rules'

export type TeamRole = 'owner' | 'co_lead' | 'member'

export const ROLE_LABEL: Record<TeamRole, string> = { owner: 'Owner', co_lead: 'Co-lead', member: 'Member' }
/** What a role means, where somebody chooses who looks after a goal. */
export const ROLE_LINE: Record<TeamRole, string> = {
  owner: 'Looks after this team goal',
  co_lead: 'Helps run it',
  member: 'Part of it',
}

export const asRole = (value: unknown): TeamRole => (value === 'owner' || value === 'co_lead' ? value : 'member')

export type TeamMember = {
  id: string
  name: string
  username: string
  avatar: string | null
  /** The drawn mark that stands for them without a photo. */
  mark: string | null
  role: TeamRole
  joinedAt: string
}

export type TeamVision = {
  id: string
  title: string
  description: string
  category: VisionCategory
  targetDate: string | null
  /** Null: it runs. Also set when it was let go. */
  completedAt: string | null
  isPublic: boolean
  why: string | null
  letGoAt: string | null
  letGoNote: string | null
  /** The weekly question's day, Sunday 0. */
  askWeekday: number | null
  lookingForMembers: boolean
}

/** Everything that a goal's page begins with. */
export type Team = {
  vision: TeamVision
  /** The owner first, then who has been there longest. Empty for visitors. */
  members: TeamMember[]
  /** Null: a visitor. */
  myRole: TeamRole | null
  /** An open goal that runs takes in whoever wasn't taken out of it. */
  mayJoin: boolean
  tasks: TeamTask[]
}

type Named = { display_name: string; username: string; avatar_url?: string | null; avatar_mark?: string | null } | null
export type MemberRow = { user_id: string; role: string; joined_at: string; users: Named }

export const nameFrom = (person: Named, otherwise = 'A member'): string =>
  person?.display_name || person?.username || otherwise

export const toMembers = (rows: readonly MemberRow[]): TeamMember[] =>
  rows
    .map(({ user_id: id, role, joined_at: joinedAt, users }) => ({
      id,
      joinedAt,
      role: asRole(role),
      name: nameFrom(users),
      username: users?.username ?? '',
      avatar: users?.avatar_url ?? null,
      mark: users?.avatar_mark ?? null,
    }))
    .sort((a, b) => Number(b.role === 'owner') - Number(a.role === 'owner') || (a.joinedAt < b.joinedAt ? -1 : 1))

export const isLeading = (role: TeamRole | null): boolean => role === 'owner' || role === 'co_lead'

/** Whether somebody with a role may change another's role or take them out. Nobody may with themselves or the owner. */
export const canManage = (mine: TeamRole | null, member: { id: string; role: TeamRole }, uid: string): boolean =>
  member.id !== uid &&
  ((mine === 'owner' && member.role !== 'owner') || (mine === 'co_lead' && member.role === 'member'))

/** "other person in it" or "3 others in it", after "the". */
export const othersIn = (count: number): string => (count === 1 ? 'other person in it' : `${count} others in it`)
