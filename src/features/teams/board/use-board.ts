import { useRef, useState } from 'react'
import { useDraft } from '@/core/data/use-draft'
import { useToday } from '@/core/day/use-today'
import { useUserId } from '@/core/session/session'
import { hasMouse } from '@/platform/pointer'
import { success } from '@/ui/haptics'
import { useAction, useLastPress } from '@/ui/screen-kit'
import { outcomeOf } from '../refusal'
import { nextOrder, sortTasks, type TaskStatus, type TeamTask, topLevel } from '../task-rules'
import { assignTask, createTask, setTaskStatus } from '../task-store'
import { useTaskWeek } from '../use-task-week'
import type { ChangeTasks } from '../use-team'

/** Where a board opens: at what is still to do, if there is any. */
const FIRST: TaskStatus[] = ['not_started', 'in_progress', 'blocked', 'done']

const NONE: ReadonlySet<string> = new Set()

/** Its column is the one in which it was entered; null: that of the one before. */
const NEW_TASK = { title: '', status: null as TaskStatus | null }

type Asked = {
  visionId: string
  /** The goal's, subtasks included. */
  tasks: TeamTask[]
  changeTasks: ChangeTasks
  isMember: boolean
  /** The goal is: nothing is added any more. */
  completed: boolean
  /** A task was just moved to done here. */
  onCompleted?: () => void
}

/**
 * The board of a team goal: one column at a time. Its page draws `BoardAbove`, a `BoardTask` for each of `column`, in a list
 * that recycles them, and `BoardBelow`.
 */
export function useBoard({ visionId, tasks, changeTasks, isMember, completed, onCompleted }: Asked) {
  const uid = useUserId()
  const today = useToday()
  const all = sortTasks(topLevel(tasks))
  const [chosen, setChosen] = useState<TaskStatus | null>(null)
  const [onlyMine, setOnlyMine] = useState(false)
  /** The column in which the line for a new task is open. */
  const [adding, setAdding] = useState<TaskStatus | null>(null)
  const [moved, setMoved] = useState<TeamTask | null>(null)
  const [movingIds, setMovingIds] = useState(NONE)
  const running = useRef(new Set<string>())
  const rows = useLastPress('team board')
  const key = `wendlow:team-board:draft:${uid}:${visionId}`
  const add = useAction({ form: key })
  const draft = useDraft(key, NEW_TASK, 'team_tasks', () => {
    add.say(null)
    // It may be given to nobody yet, and is to be seen.
    setOnlyMine(false)
  })
  const week = useTaskWeek(isMember && !completed ? visionId : null)

  // The first column is picked once, when there is something to show.
  const first = FIRST.find((status) => all.some((task) => task.status === status))
  if (!chosen && first) setChosen(first)
  const status = chosen ?? 'not_started'

  const put = (id: string, change: (task: TeamTask) => Partial<TeamTask>) =>
    changeTasks((now) => now.map((task) => (task.id === id ? { ...task, ...change(task) } : task)))

  const addTask = () => {
    const { title } = draft.value
    if (title.trim().length < 2) return
    // With its title: the column alone would be for those before it, too, that couldn't be saved.
    draft.change({ title, status })
    if (draft.press()) return
    let sortOrder = nextOrder(all)
    let column = status
    const create = async (words: typeof draft.value, id: string) => {
      column = words.status ?? column
      const made = await createTask({ id, visionId, title: words.title, status: column, sortOrder })
      if (made.state !== 'ready') return made
      sortOrder += 1
      // Among one's own tasks a new one is one's own.
      const isMine = onlyMine && (await assignTask(made.value.id, uid)).state === 'ready'
      if (onlyMine && !isMine) setOnlyMine(false)
      const task = { ...made.value, assignees: isMine ? [uid] : [] }
      changeTasks((now) => [...now.filter(({ id }) => id !== task.id), task])
      return made
    }
    const write = async () =>
      outcomeOf(await draft.save(create), "Couldn't add that task. Check your connection and try again.")
    // Who types on is writing the next one, and with a keyboard of one's own that comes at once.
    const isMore = () => hasMouse || draft.change({}).title !== ''
    return add.run('add', write, { after: () => setAdding((now) => (now === status && !isMore() ? null : now)) })
  }

  const move = async (task: TeamTask, to: TaskStatus) => {
    setMoved(null)
    if (task.status === to || running.current.has(task.id)) return
    running.current.add(task.id)
    setMovingIds(new Set(running.current))
    rows.say(task.id, null)
    const { status: before, completedAt, completedBy } = task
    const isDone = to === 'done'
    put(task.id, () => ({
      status: to,
      completedAt: isDone ? new Date().toISOString() : null,
      completedBy: isDone ? uid : null,
    }))
    const saved = await setTaskStatus(task.id, to)
    const outcome = outcomeOf(saved, "Couldn't move that task. Check your connection and try again.")
    running.current.delete(task.id)
    setMovingIds(new Set(running.current))
    if (saved.state !== 'ready') {
      put(task.id, () => ({ status: before, completedAt, completedBy }))
      return rows.say(task.id, outcome === true ? null : outcome)
    }
    put(task.id, () => saved.value)
    success()
    if (isDone) onCompleted?.()
    week.moved(task, to)
  }

  const takeTask = async (task: TeamTask) => {
    // Shown as taken at once: a second press finds it so.
    if (task.assignees.includes(uid)) return
    rows.say(task.id, null)
    put(task.id, ({ assignees }) => ({ assignees: [...assignees, uid] }))
    const taken = outcomeOf(await assignTask(task.id, uid), "Couldn't save that. Check your connection and try again.")
    if (taken === true) {
      // Its page may be open by now.
      put(task.id, () => ({}))
      return success()
    }
    put(task.id, ({ assignees }) => ({ assignees: assignees.filter((id) => id !== uid) }))
    rows.say(task.id, taken)
  }

  const shown = onlyMine ? all.filter(({ assignees }) => assignees.includes(uid)) : all
  return {
    uid,
    today,
    isMember,
    week,
    onlyMine,
    status,
    canAdd: isMember && !completed,
    /** The tasks of the open column. */
    column: shown.filter((task) => task.status === status),
    countOf: (of: TaskStatus) => shown.filter((task) => task.status === of).length,
    /** Whatever the rows show beside their task, for the list's `extraData`. */
    drawn: [movingIds, week, isMember, today, rows.errorOf],
    error: add.error ?? week.offerError,
    /** Why a task's own last write failed. */
    errorOf: (id: string) => rows.errorOf(id) ?? week.errorOf(id),
    show: (next: TaskStatus) => {
      setChosen(next)
      setAdding(null)
      add.say(null)
    },
    filter: setOnlyMine,
    adding: adding !== null,
    setAdding: (open: boolean) => {
      add.say(null)
      setAdding(open ? status : null)
    },
    title: draft.value.title,
    write: (title: string) => draft.change({ title }),
    addTask,
    isSaving: add.busy !== null,
    /** The task whose columns are offered. */
    moved,
    setMoved,
    move,
    isMoving: (id: string) => movingIds.has(id),
    takeTask,
    addToWeek: (task: TeamTask) => {
      rows.say(task.id, null)
      return week.add(task)
    },
  }
}

export type Board = ReturnType<typeof useBoard>
