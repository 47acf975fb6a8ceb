import { type Answer, mapAnswer } from '@/core/data/answer'
import { useAction } from '@/ui/screen-kit'
import { outcomeOf } from '../refusal'
import type { TaskPriority, TaskStatus, TeamTask } from '../task-rules'
import { setTaskStatus, updateTask } from '../task-store'
import { NOT_SAVED, type Shown } from './use-task-page'

type Change = Partial<Pick<TeamTask, 'status' | 'completedAt' | 'completedBy' | 'priority' | 'dueDate'>>

/** A task's status, priority and day. Each change shows at once, and goes back when it couldn't be saved. */
export function useTaskFields({ uid, page: { task }, changeTask }: Shown, onMoved: (status: TaskStatus) => void) {
  // Each by itself: a press on one field isn't lost while another is being written.
  const actions = { status: useAction(), priority: useAction(), due: useAction() }
  const all = Object.values(actions)

  const write = (key: keyof typeof actions, next: Change, before: Change, send: () => Promise<Answer<Change>>) => {
    for (const action of all) action.say(null)
    return actions[key].run(key, async () => {
      changeTask(() => next)
      const saved = await send()
      changeTask(() => (saved.state === 'ready' ? saved.value : before))
      return outcomeOf(saved, NOT_SAVED)
    })
  }
  const update = (patch: { priority: TaskPriority } | { dueDate: string | null }) => async () => {
    const saved = await updateTask(task.id, patch)
    return mapAnswer(saved, () => patch)
  }

  return {
    busy: all.find(({ busy }) => busy)?.busy ?? null,
    error: all.find(({ error }) => error)?.error ?? null,
    changeStatus: async (status: TaskStatus) => {
      const { status: old, completedAt, completedBy } = task
      if (status === old) return
      const isDone = status === 'done'
      const next = { status, completedAt: isDone ? new Date().toISOString() : null, completedBy: isDone ? uid : null }
      const before = { status: old, completedAt, completedBy }
      if (await write('status', next, before, () => setTaskStatus(task.id, status))) onMoved(status)
    },
    changePriority: async (priority: TaskPriority) => {
      if (priority === task.priority) return
      await write('priority', { priority }, { priority: task.priority }, update({ priority }))
    },
    /** Answers whether another day was saved. */
    changeDue: async (dueDate: string | null) =>
      dueDate !== task.dueDate && write('due', { dueDate }, { dueDate: task.dueDate }, update({ dueDate })),
  }
}

export type TaskFieldWrites = ReturnType<typeof useTaskFields>
