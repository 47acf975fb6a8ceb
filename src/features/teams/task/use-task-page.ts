import type { Answer } from '@/core/data/answer'
import { useLoad } from '@/core/data/use-load'
import { useToday } from '@/core/day/use-today'
import { useUserId } from '@/core/session/session'
import { outcomeOf } from '../refusal'
import type { TeamTask } from '../task-rules'
import { loadTask, type TaskPage } from '../task-store'
import { useLateAnswer } from '../use-team'

/** A task with all that its page shows. What the page writes it shows by itself, without loading again. */
export function useTaskPage(taskId: string) {
  const uid = useUserId()
  const today = useToday()
  const tellLate = useLateAnswer()
  const load = useLoad(uid && `team-task:${uid}:${taskId}`, () => loadTask(taskId, uid), ['team_members'], {
    name: `team-task:${taskId}`,
    keeps: (answer) => answer.state === 'ready' && !!answer.value?.myRole,
    of: (answer) => (answer.state === 'ready' && answer.value ? `team:${answer.value.task.visionId}` : null),
  })
  const change = (update: (page: TaskPage) => Partial<TaskPage>) => {
    load.change((now) =>
      now.state === 'ready' && now.value ? { ...now, value: { ...now.value, ...update(now.value) } } : now,
    )
    tellLate()
  }
  return {
    uid,
    today,
    load,
    /** Null: it isn't here, or not for this person. Undefined: not known yet. */
    page: load.data ? (load.data.state === 'ready' ? load.data.value : null) : undefined,
    change,
    /** What to say of a write that failed. Of others' words, which it met, the page doesn't hear by itself. */
    outcomeOf: (answer: Answer<unknown>) => {
      if (answer.state === 'failed' && answer.why === 'newer') void load.reload()
      return outcomeOf(answer, NOT_SAVED)
    },
    changeTask: (update: (task: TeamTask) => Partial<TeamTask>) =>
      change(({ task }) => ({ task: { ...task, ...update(task) } })),
  }
}

/** What the page hands to its cards. */
export type Shown = Omit<ReturnType<typeof useTaskPage>, 'page'> & { page: TaskPage; isMember: boolean }

export const NOT_SAVED = "Couldn't save that. Check your connection and try again."
