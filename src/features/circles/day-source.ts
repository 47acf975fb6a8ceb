import type { DayItem } from '@/core/day/day-lines'
import type { DaySource } from '@/core/day/day-source'
import { LEFT_CIRCLES, type LeftCircles, leftCircle } from './left-circles'

type Circle = { id: string; name: string } | null
type Rows = {
  circle_left?: LeftCircles
  circle_checkins?: {
    goal_id: string
    created_at: string
    circle_goals: { title: string; circle_id: string | null; circle_name?: string | null; circles: Circle } | null
  }[]
  circle_habit_checkins?: {
    habit_id: string
    created_at: string
    circle_habits: { name: string; circle_id: string; circles: Circle } | null
  }[]
  circle_prompt_answers?: { circle_id: string; created_at: string; circles: Circle }[]
}

/** A line that leads to its circle. Whoever has left it keeps the line, with the name of that time. */
const line = (
  id: string,
  emoji: string,
  at: string,
  text: string,
  circle: Circle | undefined,
  name: string | undefined,
): DayItem => ({
  id,
  kind: 'circle',
  emoji,
  at,
  text: `${text} ${circle?.name ?? name ?? 'a circle'}`,
  href: circle ? `/circle/${circle.id}` : null,
})

const day = (column: string) => (date: string) => [[column, 'eq', date]] as [string, string, string][]

/** What somebody did with their circles on a day. */
export default {
  key: 'circles',
  kind: 'circle',
  page: '/circle/x',
  rows: {
    circle_left: LEFT_CIRCLES,
    circle_checkins: {
      columns: [
        'goal_id, created_at, circle_goals(title, circle_id, circle_name, circles(id, name))',
        'goal_id, created_at, circle_goals(title, circle_id, circles(id, name))',
      ],
      where: day('date'),
      order: 'created_at',
    },
    circle_habit_checkins: {
      columns: 'habit_id, created_at, circle_habits(name, circle_id, circles(id, name))',
      where: day('local_date'),
      order: 'created_at',
    },
    circle_prompt_answers: {
      columns: 'circle_id, created_at, circles(id, name)',
      where: day('date'),
      order: 'created_at',
    },
  },
  lines: ({ circle_left = [], circle_checkins = [], circle_habit_checkins = [], circle_prompt_answers = [] }: Rows) => {
    const left = (id: string | null | undefined) => leftCircle(circle_left, id)
    return [
      ...circle_checkins.map(({ goal_id, created_at, circle_goals: goal }) => ({
        ...line(
          `circle_checkin:${goal_id}`,
          '🤝',
          created_at,
          'Checked in with',
          goal?.circles,
          // One that was taken away since.
          goal?.circle_name ?? left(goal?.circle_id),
        ),
        detail: goal?.title,
      })),
      ...circle_habit_checkins.map(({ habit_id, created_at, circle_habits: habit }) =>
        line(
          `circle_habit:${habit_id}`,
          '🤝',
          created_at,
          `Kept ${habit?.name ?? 'the habit'} with`,
          habit?.circles,
          left(habit?.circle_id),
        ),
      ),
      ...circle_prompt_answers.map(({ circle_id, created_at, circles }) =>
        line(`circle_answer:${circle_id}`, '💬', created_at, "Answered today's question in", circles, left(circle_id)),
      ),
    ]
  },
} satisfies DaySource
