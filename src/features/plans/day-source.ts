import { excerpt } from '@/core/cut-text'
import type { DayItem } from '@/core/day/day-lines'
import type { DaySource } from '@/core/day/day-source'
import { createdDay, daysBetween, dayWindow } from '@/core/days'
import { parseRests } from '@/features/plan-rows/rests-rules'
import { feelOf } from './feels'

type Titled = { title: string } | null
type Membership = {
  role: string | null
  joined_at: string
  plans: {
    id: string
    title: string
    start_date: string
    duration_days: number
    completed_at: string | null
    owner_id: string
    rests?: unknown
    outcome?: string | null
  } | null
}
type Rows = {
  plan_tasks?: { id: string; plan_id: string; task_text: string; completed_at: string | null; plans: Titled }[]
  plan_checkins?: {
    id: string
    plan_id: string
    feel: number
    note: string | null
    created_at: string
    plans: Titled
  }[]
  plan_members?: Membership[]
  program_letter_opens?: { plan_id: string; week: number; opened_at: string; plans: Titled }[]
}

const OUTCOMES: Record<string, string> = {
  worked: 'It worked',
  partial: 'Partly worked',
  flopped: "It didn't work, and that is data",
  abandoned: 'Set down',
}

const during = (column: string) => (day: string) => {
  const { from, to } = dayWindow(day)
  return [
    [column, 'gte', from],
    [column, 'lt', to],
  ] as [string, string, string][]
}

/** Without a plan's id it leads nowhere: the person has left that plan. */
const line = (id: string, planId: string | null, at: string | null, emoji: string, text: string): DayItem => ({
  id,
  kind: 'plan',
  at,
  emoji,
  text,
  href: planId && `/plan/${planId}`,
})
const days = (n: number) => (n === 1 ? '1 day' : `${n} days`)

/** What a plan tells of a day by its own dates: its first day, a rest, somebody joining and its end. None is a task. */
function momentsOf({ role, joined_at, plans: plan }: Membership, day: string, userId: string): DayItem[] {
  if (!plan) return []
  const { id, title } = plan
  const isOwner = plan.owner_id === userId
  const rests = parseRests(plan.rests).filter(({ from, by }) => from === day && (by ? by === userId : isOwner))
  const moments = rests.map(({ from, to }) => ({
    ...line(`plan_rest:${id}:${from}`, id, null, '🌙', `Let ${title} rest`),
    detail: `${days(daysBetween(from, to) + 1)}, the plan waits`,
    uncounted: true as const,
  }))
  if (isOwner && plan.start_date === day) {
    const ahead = { detail: `${days(plan.duration_days)} ahead`, uncounted: true as const }
    moments.push({ ...line(`plan_start:${id}`, id, null, '🌱', `Day 1 of ${title}`), ...ahead })
  }
  const told: DayItem[] = moments
  if (role !== 'owner' && createdDay(joined_at) === day) {
    told.push({ ...line(`plan_join:${id}`, id, joined_at, '🤝', `Joined ${title}`), uncounted: true })
  }
  if (isOwner && plan.completed_at && createdDay(plan.completed_at) === day) {
    const detail = OUTCOMES[plan.outcome ?? ''] ?? null
    told.push({ ...line(`plan_done:${id}`, id, plan.completed_at, '🏁', `Finished ${title}`), detail, uncounted: true })
  }
  return told
}

const PLAN = 'id, title, start_date, duration_days, completed_at, owner_id'

/** What somebody did for their plans on a day. */
export default {
  key: 'plans',
  kind: 'plan',
  page: '/plan/x',
  rows: {
    plan_tasks: {
      columns: 'id, plan_id, task_text, completed_at, plans(title)',
      where: during('completed_at'),
      order: 'completed_at',
    },
    plan_checkins: {
      columns: 'id, plan_id, feel, note, created_at, plans(title)',
      where: (day) => [['local_date', 'eq', day]],
      order: 'created_at',
    },
    plan_members: {
      columns: [`role, joined_at, plans(${PLAN}, rests, outcome)`, `role, joined_at, plans(${PLAN})`],
      order: 'joined_at',
    },
    program_letter_opens: {
      columns: 'plan_id, week, opened_at, plans(title)',
      where: during('opened_at'),
      order: 'opened_at',
    },
  },
  lines: (
    { plan_tasks = [], plan_checkins = [], plan_members = [], program_letter_opens = [] }: Rows,
    day: string,
    userId: string,
  ) => [
    ...plan_tasks.map(({ id, plan_id, task_text, completed_at, plans }) => ({
      ...line(`plan:${id}`, plans && plan_id, completed_at, '✅', `Done: ${task_text}`),
      detail: plans?.title,
    })),
    ...plan_checkins.map(({ id, plan_id, feel, note, created_at, plans }) => {
      const { label, emoji } = feelOf(feel)
      const text = `Checked in on ${plans?.title ?? 'a plan'}: ${label.toLowerCase()}`
      const checkin = line(`plan_checkin:${id}`, plans && plan_id, created_at, emoji, text)
      return { ...checkin, detail: excerpt(note), uncounted: true as const }
    }),
    ...plan_members.flatMap((membership) => momentsOf(membership, day, userId)),
    ...program_letter_opens.map(({ plan_id, week, opened_at, plans }) => ({
      ...line(`program_letter:${plan_id}:${week}`, plans && plan_id, opened_at, '✉️', `Opened the week ${week} letter`),
      detail: plans?.title,
      uncounted: true as const,
    })),
  ],
} satisfies DaySource
