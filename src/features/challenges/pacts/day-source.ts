import { dateWords } from '@/core/date-words'
import type { DayItem } from '@/core/day/day-lines'
import type { DaySource } from '@/core/day/day-source'
import { dayWindow } from '@/core/days'
import { untilWords } from './pact-rules'
import { nameOf } from './pact-words'

type Person = { display_name: string | null; username: string | null } | null
type Titled = { title: string } | null
type Rows = {
  mutual_streak_logs?: {
    streak_id: string
    status: string
    reason: string | null
    created_at: string
    updated_at: string | null
    mutual_streaks: {
      title: string
      mutual_streak_members: { user_id: string; users: Person }[]
      mutual_streak_logs: { user_id: string; status: string }[]
    } | null
  }[]
  mutual_streak_away?: { streak_id: string; until_date: string; created_at: string; mutual_streaks: Titled }[]
  mutual_streak_freezes?: { streak_id: string; date: string; created_at: string; mutual_streaks: Titled }[]
  mutual_streak_invites?: { streak_id: string; responded_at: string; mutual_streaks: Titled; users: Person }[]
}

const titleOf = (pact: Titled) => pact?.title ?? 'a pact'

const within = (column: string) => (day: string) => {
  const { from, to } = dayWindow(day)
  return [
    [column, 'gte', from],
    [column, 'lt', to],
  ] as [string, string, string][]
}

const line = (id: string, emoji: string, at: string | null, text: string, detail: string | null): DayItem => ({
  id,
  kind: 'habit',
  emoji,
  at,
  text,
  detail,
  href: '/streaks',
  uncounted: true,
})

/** What somebody did for their pacts on a day. */
export default {
  key: 'pacts',
  kind: 'habit',
  optional: true,
  page: '/streaks',
  rows: {
    mutual_streak_logs: {
      columns:
        'streak_id, status, reason, created_at, updated_at, mutual_streaks(title, mutual_streak_members(user_id, users(display_name, username)), mutual_streak_logs(user_id, status))',
      where: (day) => [
        ['date', 'eq', day],
        ['mutual_streaks.mutual_streak_logs.date', 'eq', day],
      ],
      order: 'created_at',
    },
    mutual_streak_away: {
      columns: 'streak_id, until_date, created_at, mutual_streaks(title)',
      where: (day) => [['from_date', 'eq', day]],
      order: 'created_at',
    },
    mutual_streak_freezes: {
      columns: 'streak_id, date, created_at, mutual_streaks(title)',
      owner: 'used_by',
      where: within('created_at'),
      order: 'created_at',
    },
    mutual_streak_invites: {
      columns: 'streak_id, responded_at, mutual_streaks(title), users!from_user_id(display_name, username)',
      owner: 'to_user_id',
      where: (day) => [['status', 'eq', 'accepted'], ...within('responded_at')(day)],
      order: 'responded_at',
    },
  },
  lines: (rows: Rows, day: string, userId: string): DayItem[] => [
    ...(rows.mutual_streak_logs ?? []).map(({ streak_id, status, reason, mutual_streaks: pact, ...log }) => {
      const partner = pact?.mutual_streak_members.find(({ user_id }) => user_id !== userId)
      const name = partner && nameOf(partner.users)
      const both = pact?.mutual_streak_logs.some((other) => other.user_id !== userId && other.status === 'done')
      const [id, at] = [`pact:${streak_id}:${day}`, log.updated_at ?? log.created_at]
      const about = name ? `A pact with ${name}` : null
      if (status === 'skipped') return line(id, '💤', at, `Set aside ${titleOf(pact)}`, reason || about)
      if (both && name) return line(id, '🤝', at, `Kept ${titleOf(pact)} with ${name}`, null)
      return line(id, '🤝', at, `Did your part of ${titleOf(pact)}`, both ? null : about)
    }),
    ...(rows.mutual_streak_away ?? []).map(({ streak_id, until_date: until, created_at, mutual_streaks: pact }) => {
      const detail = until === day ? 'For today' : `Until ${untilWords(until, day)}`
      return line(`pact-away:${streak_id}:${day}`, '🌙', created_at, `Away from ${titleOf(pact)}`, detail)
    }),
    ...(rows.mutual_streak_freezes ?? []).map(({ streak_id, date, created_at, mutual_streaks: pact }) => {
      const text = `Used a freeze to keep ${titleOf(pact)} going`
      return line(
        `pact-freeze:${streak_id}:${date}`,
        '🧊',
        created_at,
        text,
        `It covered ${dateWords(date, 'weekday')}`,
      )
    }),
    ...(rows.mutual_streak_invites ?? []).map(({ streak_id, responded_at, mutual_streaks: pact, users: from }) => {
      const text = `Joined a pact with ${nameOf(from)}`
      return line(`pact-joined:${streak_id}`, '🤝', responded_at, text, pact?.title ?? null)
    }),
  ],
} satisfies DaySource
