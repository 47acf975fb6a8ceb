import type { DayItem } from '@/core/day/day-lines'
import type { DaySource } from '@/core/day/day-source'

type Circle = { id: string; name: string } | null
type Rows = {
  circle_checkins?: { goal_id: string; created_at: string; circle_goals: { title: string; circles: Circle } | null }[]
  circle_habit_checkins?: {
    habit_id: string
    created_at: string
    circle_habits: { name: string; circles: Circle } | null
  }[]
  circle_prompt_answers?: { circle_id: string; created_at: string; circles: Circle }[]
}

/** A line that leads to its circle. Whoever has left it keeps the line, without the name. */
const line = (id: string, emoji: string, at: string, circle: Circle | undefined, text: string): DayItem => ({
  id,
  kind: 'circle',
  emoji,
  at,
  text: `${text} ${circle?.name ?? 'a circle'}`,
  href: circle ? `/circle/${circle.id}` : null,
})

const day = (column: string) => (date: string) => [[column, 'eq', date]] as [string, string, string][]

/** What somebody did with their circles on a day. */
export default {
  key: 'circles',
  kind: 'circle',
  page: '/circle/x',
  rows: {
    circle_checkins: {
      columns: 'goal_id, created_at, circle_goals(title, circles(id, name))',
      where: day('date'),
      order: 'created_at',
    },
    circle_habit_checkins: {
      columns: 'habit_id, created_at, circle_habits(name, circles(id, name))',
      where: day('local_date'),
      order: 'created_at',
    },
    circle_prompt_answers: {
      columns: 'circle_id, created_at, circles(id, name)',
      where: day('date'),
      order: 'created_at',
    },
  },
  lines: ({ circle_checkins = [], circle_habit_checkins = [], circle_prompt_answers = [] }: Rows) => [
    ...circle_checkins.map(({ goal_id, created_at, circle_goals: goal }) => ({
      ...line(`circle_checkin:${goal_id}`, '🤝', created_at, goal?.circles, 'Checked in with'),
      detail: goal?.title,
    })),
    ...circle_habit_checkins.map(({ habit_id, created_at, circle_habits: habit }) =>
      line(`circle_habit:${habit_id}`, '🤝', created_at, habit?.circles, `Kept ${habit?.name ?? 'the habit'} with`),
    ),
    ...circle_prompt_answers.map(({ circle_id, created_at, circles }) =>
      line(`circle_answer:${circle_id}`, '💬', created_at, circles, "Answered today's question in"),
    ),
  ],
} satisfies DaySource
