import { excerpt, within } from '@/core/cut-text'
import type { DayItem } from '@/core/day/day-lines'
import type { DaySource } from '@/core/day/day-source'
import { LEFT_CIRCLES, type LeftCircles, leftCircle } from '@/features/circles/left-circles'
import { type ChallengeKind, formatAmount, mineWords, unitWord } from './challenge-rules'

type Told = { title: string; kind: string; unit: string | null }
type InCircle = { circle_id: string | null; circles: { name: string } | null }
type Rows = {
  circle_left?: LeftCircles
  challenge_logs?: {
    challenge_id: string
    amount: number | string
    note: string | null
    created_at: string
    updated_at: string | null
    challenges: (Told & InCircle) | null
  }[]
  challenge_members?: {
    challenge_id: string
    challenges: (Told & InCircle & { archived_at: string | null; challenge_logs: { amount: number | string }[] }) | null
  }[]
}

const kindOf = (challenge: Told | null): ChallengeKind => (challenge?.kind === 'amount' ? 'amount' : 'days')
/** Whoever has left its circle reads what they logged, and no longer how it goes on. */
const linkTo = (id: string, { circle_id, circles }: InCircle) =>
  circle_id && !circles ? null : { pathname: '/challenge/[id]', params: { id } }

const SIGNS: Record<string, string> = { km: '👟', miles: '👟', minutes: '⏱️', pages: '📖' }
function signOf(challenge: Told | null): string {
  const unit = (challenge?.unit ?? '').trim().toLowerCase()
  return kindOf(challenge) === 'days' ? '✅' : (Object.hasOwn(SIGNS, unit) && SIGNS[unit]) || '🏁'
}

/** What somebody logged in their challenges, and the challenges that ended. */
export default {
  key: 'challenges',
  kind: 'plan',
  optional: true,
  page: '/challenge/x',
  rows: {
    challenge_logs: {
      columns:
        'challenge_id, amount, note, created_at, updated_at, challenges(title, kind, unit, circle_id, circles(name))',
      where: (day) => [['local_date', 'eq', day]],
      order: 'created_at',
    },
    challenge_members: {
      columns:
        'challenge_id, challenges!inner(title, kind, unit, circle_id, archived_at, circles(name), challenge_logs(amount))',
      where: (day) => [['challenges.ends_on', 'eq', day]],
      order: 'created_at',
    },
    circle_left: LEFT_CIRCLES,
  },
  lines: ({ circle_left = [], challenge_logs = [], challenge_members = [] }: Rows): DayItem[] => [
    ...challenge_logs.map(({ challenge_id: id, challenges: challenge, ...log }): DayItem => {
      const kind = kindOf(challenge)
      const amount = Number(log.amount) || 0
      const circle = challenge?.circles?.name ?? leftCircle(circle_left, challenge?.circle_id)
      const done =
        kind === 'days'
          ? 'Showed up'
          : `Logged ${formatAmount(amount)} ${unitWord(kind, challenge?.unit ?? null, amount)}`
      return {
        id: `challenge_log:${id}`,
        kind: 'plan',
        at: log.updated_at ?? log.created_at,
        emoji: signOf(challenge),
        text: `${done} · ${challenge?.title ?? 'a challenge'}${circle ? ` with ${circle}` : ''}`,
        detail: excerpt(log.note),
        href: challenge && linkTo(id, challenge),
        uncounted: true,
      }
    }),
    ...challenge_members.flatMap(({ challenge_id: id, challenges: challenge }): DayItem[] => {
      if (!challenge) return []
      const { challenge_logs: logs, title, unit } = challenge
      // Put away as it was begun, for one in other words: that one tells of its end.
      if (challenge.archived_at && logs.length === 0) return []
      const sum = logs.reduce((all, { amount }) => all + (Number(amount) || 0), 0)
      const mine = logs.length > 0 ? ` ${mineWords({ kind: kindOf(challenge), unit }, sum, logs.length)}` : ''
      return [
        {
          id: `challenge_end:${id}`,
          kind: 'plan',
          at: null,
          emoji: '🏁',
          text: `${within(title)} ended.${mine}`,
          href: linkTo(id, challenge),
          uncounted: true,
        },
      ]
    }),
  ],
} satisfies DaySource
