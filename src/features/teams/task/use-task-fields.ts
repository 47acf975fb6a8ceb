import { type Answer, mapAnswer } from '@/core/data/answer'
import { success } from '@/ui/haptics'
import { useLastPress } from '@/ui/screen-kit'
import { outcomeOf } from '../refusal'
import type { TaskPriority, TaskStatus, TeamTask } from '../task-rules'
import { setTaskStatus, updateTask } from '../task-store'
import { NOT_SAVED, type Shown } from './use-task-page'

type Change = Partial<Pick<TeamTask, 'status' | 'completedAt' | 'completedBy' | 'priority' | 'dueDate'>>

const FIELDS = ['status', 'priority', 'due'] as const
type Field = (typeof FIELDS)[number]

const AS_STORED: Change = {}

/** A task's status, priority and day. Each press shows at once, the last one on a field counts, and what failed goes back. */
export function useTaskFields({ uid, page, changeTask }: Shown, onMoved: (status: TaskStatus) => void) {
  const presses = useLastPress<Change>(`team task ${page.task.id}`, {
    stored: (_field, change) => changeTask(() => change),
  })
  const ahead = (field: Field) => presses.shown(field, AS_STORED)
  const task: TeamTask = { ...page.task, ...ahead('status'), ...ahead('priority'), ...ahead('due') }

  /** Answers what was saved; null where that isn't the last press, or another one's answer will tell. */
  const write = async (field: Field, before: Change, next: Change, send: (to: Change) => Promise<Answer<Change>>) => {
    for (const one of FIELDS) presses.say(one, null)
    let saved = null as Change | null
    const stored = await presses.press(field, before, next, async (to) => {
      const answer = await send(to)
      saved = answer.state === 'ready' ? answer.value : null
      return outcomeOf(answer, NOT_SAVED)
    })
    if (stored === undefined) return null
    changeTask(() => saved ?? stored)
    if (saved) success()
    return saved
  }
  const update = async (patch: Change) => mapAnswer(await updateTask(task.id, patch), () => patch)

  return {
    /** As it was last pressed. */
    task,
    isBusy: (field: Field) => ahead(field) !== AS_STORED,
    error: presses.errorOf('status') ?? presses.errorOf('priority') ?? presses.errorOf('due'),
    changeStatus: async (status: TaskStatus) => {
      const { status: old, completedAt, completedBy } = task
      if (status === old) return
      const isDone = status === 'done'
      const next = { status, completedAt: isDone ? new Date().toISOString() : null, completedBy: isDone ? uid : null }
      const before = { status: old, completedAt, completedBy }
      const kept = await write('status', before, next, (to) => setTaskStatus(task.id, to.status ?? status))
      if (kept?.status) onMoved(kept.status)
    },
    changePriority: async (priority: TaskPriority) => {
      if (priority !== task.priority) await write('priority', { priority: task.priority }, { priority }, update)
    },
    /** Answers whether another day was saved. */
    changeDue: async (dueDate: string | null) =>
      dueDate !== task.dueDate && (await write('due', { dueDate: task.dueDate }, { dueDate }, update)) !== null,
  }
}

export type TaskFieldWrites = ReturnType<typeof useTaskFields>
