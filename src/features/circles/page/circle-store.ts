import { backend } from '@/core/data/backend'
import { isMissing } from '@/core/data/missing'
import { withMarks } from '@/core/data/people'
import { isoDay, shiftDay } from '@/core/days'
import { isId } from '@/core/ids'
import { asCircleKind, type CircleKind } from '../circle-kinds'
import { type CircleSize, CLOSE_MAX, GROUP_MAX } from '../circle-size'
import { asHabitSource, type HabitSource } from '../habit-rules'
import {
  asRole,
  type CircleMember,
  type CircleRole,
  heirOf,
  type MemberRow,
  memberColumns,
  membersOf,
} from '../members/members-store'
import type { Tick } from '../run-rules'

/** Somebody is away from a circle from one day through another, or until they are back. */
export type AwaySpan = { userId: string; from: string; until: string | null; note: string | null }

export type CircleHabit = { id: string; name: string; detail: string | null; source: HabitSource | null }

/** A circle as its members see it. */
export type Circle = {
  id: string
  name: string
  joinCode: string
  kind: CircleKind
  /** Undefined where the server knows only private circles. */
  visibility?: 'private' | 'public'
  /** Undefined where the server knows no sizes. */
  size?: CircleSize
  /** Also those who can't be named. */
  memberCount: number
  members: CircleMember[]
  myRole: CircleRole
  /** Who would take over, for its owner. */
  heir: string | null
  /** From when on one sees what the others say. Undefined: all of it. */
  since?: string
  habit: CircleHabit | null
  /** Who ticked the habit on the latest days: enough to tell who did it today, also right after midnight. */
  ticks: Tick[]
  /** Who is away now or later, or was until yesterday. */
  away: AwaySpan[]
  /** Until when its chat is muted for oneself. */
  mutedUntil: string | null
  /** Whether its members may read the pages that one keeps private. */
  readsDiary: boolean
}

type Row = {
  id: string
  name: string
  join_code: string
  kind?: string
  visibility?: string
  size_mode?: string
  max_members?: number | null
  circle_members: (MemberRow & {
    user_id: string
    joined_at?: string
    history_from?: string | null
    circle_away?: { from_date: string; until_date: string | null; note: string | null }[]
    // Only one's own can be read.
    circle_mutes?: { muted_until: string | null } | null
    circle_diary_shares?: object | null
  })[]
  circle_habits?: {
    id: string
    name: string
    detail: string | null
    source: string | null
    circle_habit_checkins: { user_id: string; local_date: string }[]
  }[]
}

/** Null for a circle that one isn't in. Throws when it can't be read. */
export async function loadCircle(uid: string, circleId: string): Promise<Circle | null> {
  if (!isId(circleId)) return null
  let { data, error } = await withMarks((mark) => wholeCircle(circleId, mark))
  if (isMissing(error)) ({ data, error } = await withMarks((mark) => plainCircle(circleId, mark)))
  if (error) throw new Error(error.message ?? 'The circle was not read')
  return data && circleOf(data, uid)
}

/** All that the page shows first, in one request. */
function wholeCircle(circleId: string, mark: string) {
  const since = shiftDay(isoDay(new Date()), -1)
  return backend
    .from('circles')
    .select(
      `id, name, join_code, kind, visibility, size_mode, max_members,
      circle_members(user_id, joined_at, history_from, ${memberColumns(mark)}, circle_away(from_date, until_date, note),
      circle_mutes(muted_until), circle_diary_shares(circle_id)),
      circle_habits(id, name, detail, source, circle_habit_checkins(user_id, local_date))`,
    )
    .eq('id', circleId)
    .or(`until_date.is.null,until_date.gte.${since}`, { referencedTable: 'circle_members.circle_away' })
    .is('circle_habits.archived_at', null)
    .gte('circle_habits.circle_habit_checkins.local_date', since)
    .maybeSingle()
}

/** What also the oldest servers know of a circle. */
const plainCircle = (circleId: string, mark: string) =>
  backend
    .from('circles')
    .select(`id, name, join_code, circle_members(user_id, ${memberColumns(mark)})`)
    .eq('id', circleId)
    .maybeSingle()

function circleOf(row: Row, uid: string): Circle {
  const { size_mode: mode, max_members: cap, visibility, circle_members: rows, circle_habits: [habit] = [] } = row
  const me = rows.find(({ user_id }) => user_id === uid)
  return {
    id: row.id,
    name: row.name,
    joinCode: row.join_code,
    kind: asCircleKind(row.kind),
    visibility: visibility === undefined ? undefined : visibility === 'public' ? 'public' : 'private',
    size:
      mode === 'close' || mode === 'group'
        ? { mode, cap: cap ?? (mode === 'group' ? GROUP_MAX : CLOSE_MAX) }
        : undefined,
    memberCount: rows.length,
    members: membersOf(rows),
    myRole: asRole(me?.role),
    heir: me?.role === 'owner' ? heirOf(rows) : null,
    since: me?.history_from ?? undefined,
    habit: habit ? { id: habit.id, name: habit.name, detail: habit.detail, source: asHabitSource(habit.source) } : null,
    ticks: (habit?.circle_habit_checkins ?? []).map(({ user_id, local_date }) => ({
      userId: user_id,
      date: local_date,
    })),
    away: rows.flatMap(({ user_id, circle_away: spans = [] }) =>
      spans.map((span) => ({ userId: user_id, from: span.from_date, until: span.until_date, note: span.note })),
    ),
    mutedUntil: me?.circle_mutes?.muted_until ?? null,
    readsDiary: !!me?.circle_diary_shares,
  }
}
