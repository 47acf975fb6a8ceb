/**
 * For what is ticked and unticked: presses while a row is being written aren't lost, the last one counts.
 *
 *   const stored = await press(task.id, task.done, !task.done, async (done) => (await tickTask(task.id, done)).state === 'ready')
 *
 * Answers what is stored in the end; undefined where a write was under way, which takes this press along.
 */
export function makeLastPress<T>() {
  const wanted = new Map<string, T>()
  return async (id: string, from: T, to: T, write: (to: T) => Promise<boolean>): Promise<T | undefined> => {
    const isRunning = wanted.has(id)
    wanted.set(id, to)
    if (isRunning) return undefined
    let stored = from
    for (let next = to; next !== stored; next = wanted.get(id) as T) {
      if (!(await write(next).catch(() => false))) break
      stored = next
    }
    wanted.delete(id)
    return stored
  }
}
