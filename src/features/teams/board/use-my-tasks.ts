import { useCallback, useState } from 'react'
import { useLoad } from '@/core/data/use-load'
import { useVisit } from '@/core/use-visit'
import { success, tap } from '@/ui/haptics'
import { useLastPress } from '@/ui/screen-kit'
import { noteCompletion } from '../activity-words'
import { loadMyPart, MY_PART_FOLLOWS, type MyPartTask, myPartKey, sortMyPart } from '../my-part'
import { setTaskStatus } from '../task-store'
import { useLateAnswer } from '../use-team'

type Touched = { task: MyPartTask; done: boolean }

const NONE: ReadonlyMap<string, Touched> = new Map()

/**
 * The person's open team tasks, to be ticked. What was ticked, or opened again, keeps its place until the screen is seen
 * again: the list that the server gives meanwhile comes and goes with each tick.
 */
export function useMyTasks(uid: string) {
  const { data, savedAt, reload, ...load } = useLoad(myPartKey(uid), () => loadMyPart(uid), MY_PART_FOLLOWS, 'my-part')
  const failed = load.failed && !savedAt
  const tellLate = useLateAnswer()
  const [touched, setTouched] = useState(NONE)
  const { press, shown, errorOf } = useLastPress<boolean>('my team tasks', {
    failed: "Couldn't save that. Check your connection and try again.",
  })
  useVisit(useCallback(() => setTouched(NONE), []))

  const open = data?.state === 'ready' ? data.value : []
  const isDone = (id: string) => shown(id, touched.get(id)?.done ?? false, load.readBefore)
  const put = (task: MyPartTask, done: boolean) => setTouched((now) => new Map(now).set(task.id, { task, done }))

  /** Done, or back to what it was before: the last press counts. */
  const tick = async (task: MyPartTask) => {
    const before = isDone(task.id)
    tap()
    put(task, !before)
    const stored = await press(task.id, before, !before, (done) => setTaskStatus(task.id, done ? 'done' : task.status))
    if (stored === undefined) return
    put(task, stored)
    tellLate()
    if (!stored || before) return
    success()
    noteCompletion(task.visionId)
  }

  return {
    tasks: sortMyPart([...open.filter(({ id }) => !touched.has(id)), ...[...touched.values()].map(({ task }) => task)]),
    isDone,
    tick,
    errorOf,
    failed,
    reload,
  }
}
