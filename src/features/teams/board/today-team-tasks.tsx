import type { TodayFacts } from '@/core/places'
import { TodayCard } from '@/ui/notebook-kit'
import { opening } from '@/ui/screen/open-path'
import { MyTaskRow } from './my-task-row'
import { useMyTasks } from './use-my-tasks'

/** The person's team tasks that are due today or were before, in all their goals. */
export function TodayTeamTasks({ uid, date: today }: TodayFacts) {
  const { tasks, isDone, tick, errorOf } = useMyTasks(uid)
  const due = tasks.filter(({ dueDate }) => dueDate !== null && dueDate <= today)
  if (due.length === 0) return null
  const overdue = due.filter(({ id, dueDate }) => !isDone(id) && dueDate !== null && dueDate < today).length
  const goals = new Set(due.map(({ visionId }) => visionId))
  const [only] = goals
  return (
    <TodayCard
      ruled
      title="Team goal tasks today"
      right={overdue > 0 ? `${overdue} overdue` : String(due.length)}
      onPress={opening(goals.size === 1 ? `/team/${only}` : '/teams')}
      rows={due.map((task) => ({
        key: task.id,
        done: isDone(task.id),
        row: (
          <MyTaskRow
            first
            task={task}
            today={today}
            done={isDone(task.id)}
            onTick={() => void tick(task)}
            error={errorOf(task.id)}
          />
        ),
      }))}
    />
  )
}
