import { excerpt, within } from '@/core/cut-text'
import type { DayItem } from '@/core/day/day-lines'
import type { DaySource } from '@/core/day/day-source'
import { dayWindow } from '@/core/days'

type Titled = { title: string } | null
type Rows = {
  team_check_ins?: {
    id: string
    vision_id: string | null
    content: string
    created_at: string
    team_visions: Titled
  }[]
  team_members?: {
    vision_id: string
    joined_at: string
    team_visions: { title: string; created_at: string | null } | null
  }[]
  team_visions?: {
    id: string
    title: string
    completed_at: string
    let_go_at: string | null
    let_go_note: string | null
  }[]
  team_tasks?: {
    id: string
    title: string
    completed_at: string
    parent_task_id: string | null
    team_visions: Titled
  }[]
  team_tasks_kept?: { task_id: string; title: string; vision_title: string | null; completed_at: string }[]
  team_task_comments?: {
    id: string
    task_id: string | null
    task_title?: string | null
    content: string
    created_at: string
    team_tasks: Titled
  }[]
  vision_revisits?: {
    id: string
    vision_id: string | null
    answer: string
    note: string | null
    updated_at: string
    team_visions: Titled
  }[]
}

/** The words of a month's answer, as they are said of it later. */
const SAID: Record<string, string> = { still_true: 'still true', changed: 'changed', resting: 'resting' }
export const answerSaid = (answer: string): string => (Object.hasOwn(SAID, answer) && SAID[answer]) || 'revisited'

/** A goal's maker joins it with its first moment. */
const MAKERS_MS = 60_000

const during = (column: string) => (day: string) => {
  const { from, to } = dayWindow(day)
  return [
    [column, 'gte', from],
    [column, 'lt', to],
  ] as [string, string, string][]
}

const line = (id: string, at: string | null, emoji: string, text: string, href: string | null): DayItem => ({
  id,
  kind: 'plan',
  at,
  emoji,
  text,
  href,
})
/** What is no finished task. */
const told = (...of: Parameters<typeof line>) => ({ ...line(...of), uncounted: true as const })
const goalPath = (id: string | null, goal: unknown) => (id && goal ? `/team/${id}` : null)

/** What somebody did for their team goals on a day. */
export default {
  key: 'teams',
  kind: 'plan',
  page: '/team/x',
  rows: {
    team_check_ins: {
      columns: 'id, vision_id, content, created_at, team_visions(title)',
      where: during('created_at'),
      order: 'created_at',
    },
    team_members: {
      columns: 'vision_id, joined_at, team_visions(title, created_at)',
      where: during('joined_at'),
      order: 'joined_at',
    },
    team_visions: {
      columns: 'id, title, completed_at, let_go_at, let_go_note',
      where: during('completed_at'),
      order: 'completed_at',
      owner: 'owner_id',
    },
    team_tasks: {
      columns: 'id, title, completed_at, parent_task_id, team_visions(title)',
      where: during('completed_at'),
      order: 'completed_at',
      owner: 'completed_by_user_id',
    },
    team_tasks_kept: {
      columns: 'task_id, title, vision_title, completed_at',
      where: during('completed_at'),
      order: 'completed_at',
    },
    team_task_comments: {
      columns: [
        'id, task_id, task_title, content, created_at, team_tasks(title)',
        'id, task_id, content, created_at, team_tasks(title)',
      ],
      where: during('created_at'),
      order: 'created_at',
    },
    vision_revisits: {
      columns: 'id, vision_id, answer, note, updated_at, team_visions(title)',
      where: (day) => [['local_date', 'eq', day]],
      order: 'updated_at',
    },
  },
  lines: ({
    team_check_ins = [],
    team_members = [],
    team_visions = [],
    team_tasks = [],
    team_tasks_kept = [],
    team_task_comments = [],
    vision_revisits = [],
  }: Rows): DayItem[] => [
    ...team_check_ins.map(({ id, vision_id, content, created_at, team_visions: goal }) => ({
      ...told(
        `vision_note:${id}`,
        created_at,
        '📝',
        `Wrote this week's note for ${goal?.title ?? 'a team goal'}`,
        // Whoever has left the goal finds there what they wrote in it.
        vision_id && !goal ? '/teams' : goalPath(vision_id, goal),
      ),
      detail: excerpt(content),
    })),
    ...team_members
      .filter(
        ({ joined_at, team_visions: goal }) =>
          !goal?.created_at || Date.parse(joined_at) - Date.parse(goal.created_at) >= MAKERS_MS,
      )
      .map(({ vision_id: id, joined_at, team_visions: goal }) =>
        told(`vision_joined:${id}`, joined_at, '🤝', `Joined ${goal?.title ?? 'a team goal'}`, goalPath(id, goal)),
      ),
    ...team_visions.map(({ id, title, completed_at, let_go_at, let_go_note }) =>
      let_go_at
        ? {
            ...told(`vision_let_go:${id}`, let_go_at, '🍂', `Let go of ${title}`, `/team/${id}`),
            detail: let_go_note?.trim() || null,
          }
        : told(`vision_done:${id}`, completed_at, '🏔️', `${within(title)} is complete`, `/team/${id}`),
    ),
    ...team_tasks.map(({ id, title, completed_at, parent_task_id, team_visions: goal }) => ({
      ...line(
        `vision_task_done:${id}`,
        completed_at,
        '✅',
        `Finished ${title}`,
        // A subtask has no page of its own.
        `/team/task/${parent_task_id ?? id}`,
      ),
      detail: goal?.title,
    })),
    // Of goals that the person has left, and of tasks that others have deleted.
    ...team_tasks_kept
      // Finished once more on the same day, after they had come back.
      .filter(({ task_id }) => !team_tasks.some(({ id }) => id === task_id))
      .map(({ task_id, title, vision_title, completed_at }) => ({
        ...line(`vision_task_done:${task_id}`, completed_at, '✅', `Finished ${title}`, null),
        detail: vision_title,
      })),
    ...team_task_comments.map(({ id, task_id, task_title, content, created_at, team_tasks: task }) => ({
      ...told(
        `vision_comment:${id}`,
        created_at,
        '💬',
        `Commented on ${task?.title ?? task_title ?? 'a task'}`,
        task_id && `/team/task/${task_id}`,
      ),
      detail: excerpt(content),
    })),
    ...vision_revisits.map(({ id, vision_id, answer, note, updated_at, team_visions: goal }) => ({
      ...told(
        `vision_revisit:${vision_id ?? id}`,
        updated_at,
        '🧭',
        `Revisited ${goal?.title ?? 'a team goal'}: ${answerSaid(answer)}`,
        goalPath(vision_id, goal),
      ),
      detail: excerpt(note),
    })),
  ],
} satisfies DaySource
