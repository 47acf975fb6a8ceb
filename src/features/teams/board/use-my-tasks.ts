import { useCallback, useRef, useState } from 'react'
import { useLoad } from '@/core/data/use-load'
import { useVisit } from '@/core/use-visit'
import { success, tap, warn } from '@/ui/haptics'
import { noteCompletion } from '../activity-words'
import { loadMyPart, MY_PART_FOLLOWS, type MyPartTask, myPartKey, sortMyPart } from '../my-part'
import { setTaskStatus } from '../task-store'

type Touched = { task: MyPartTask; done: boolean }

const NONE: ReadonlyMap<string, Touched> = new Map()

/**
 * The person's open team tasks, to be ticked. What was ticked, or opened again, keeps its place until the screen is seen
 * again: the list that the server gives meanwhile comes and goes with each tick.
 */
export function useMyTasks(uid: string) {
  const { data, failed, reload } = useLoad(myPartKey(uid), () => loadMyPart(uid), MY_PART_FOLLOWS, 'my-part')
  const [touched, setTouched] = useState(NONE)
  const [error, setError] = useState<string | null>(null)
  const running = useRef(new Set<string>())
  useVisit(useCallback(() => setTouched(NONE), []))

  const open = data?.state === 'ready' ? data.value : []
  const isDone = (id: string) => touched.get(id)?.done ?? false
  const put = (task: MyPartTask, done: boolean) => setTouched((now) => new Map(now).set(task.id, { task, done }))

  /** Done, or back to what it was before. */
  const tick = async (task: MyPartTask) => {
    if (running.current.has(task.id)) return
    running.current.add(task.id)
    const done = !isDone(task.id)
    tap()
    setError(null)
    put(task, done)
    const saved = await setTaskStatus(task.id, done ? 'done' : task.status)
    running.current.delete(task.id)
    if (saved.state === 'ready') {
      if (done) {
        success()
        noteCompletion(task.visionId)
      }
      return
    }
    put(task, !done)
    warn()
    setError("Couldn't save that. Check your connection and try again.")
  }

  return {
    tasks: sortMyPart([...open.filter(({ id }) => !touched.has(id)), ...[...touched.values()].map(({ task }) => task)]),
    isDone,
    tick,
    error,
    failed,
    reload,
  }
}
