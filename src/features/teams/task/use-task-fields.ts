import { useState } from 'react'
import { type Answer, mapAnswer } from '@/core/data/answer'
import { makeLastPress } from '@/core/data/last-press'
import { success, warn } from '@/ui/haptics'
import { outcomeOf } from '../refusal'
import type { TaskPriority, TaskStatus, TeamTask } from '../task-rules'
import { setTaskStatus, updateTask } from '../task-store'
import { NOT_SAVED, type Shown } from './use-task-page'

type Change = Partial<Pick<TeamTask, 'status' | 'completedAt' | 'completedBy' | 'priority' | 'dueDate'>>
type Field = 'status' | 'priority' | 'due'

/** A task's status, priority and day. Each press shows at once, the last one on a field counts, and what failed goes back. */
export function useTaskFields({ uid, page: { task }, changeTask }: Shown, onMoved: (status: TaskStatus) => void) {
  const [press] = useState(() => makeLastPress<Change>())
  const [busy, setBusy] = useState<Partial<Record<Field, boolean>>>({})
  const [error, setError] = useState<string | null>(null)

  /** Answers what is stored in the end; null where that isn't the last press, or another one's answer will tell. */
  const write = async (field: Field, before: Change, next: Change, send: (to: Change) => Promise<Answer<Change>>) => {
    setError(null)
    setBusy((now) => ({ ...now, [field]: true }))
    changeTask(() => next)
    let kept = before
    let problem: string | null = null
    const stored = await press(field, before, next, async (to) => {
      const saved = await send(to)
      const outcome = outcomeOf(saved, NOT_SAVED)
      problem = outcome === true ? null : outcome
      if (saved.state === 'ready') kept = saved.value
      return saved.state === 'ready'
    })
    if (stored === undefined) return null
    setBusy((now) => ({ ...now, [field]: false }))
    changeTask(() => kept)
    setError(problem)
    if (problem === null) success()
    else warn()
    return problem === null ? kept : null
  }
  const update = async (patch: Change) => mapAnswer(await updateTask(task.id, patch), () => patch)

  return {
    busy,
    error,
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
