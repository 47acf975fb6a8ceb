/** Makes a queue of steps that never overlap, for reading, changing and writing back one stored value. */
export function oneAtATime(): <T>(step: () => Promise<T>) => Promise<T> {
  let last: Promise<unknown> = Promise.resolve()
  return (step) => {
    const done = last.then(step)
    last = done.catch(() => {})
    return done
  }
}

const queues = new Map<string, { inTurn: ReturnType<typeof oneAtATime>; waiting: number }>()

/** Steps about the same thing follow each other, whoever takes them; those about others don't wait for them. */
export async function inTurnOf<T>(about: string, step: () => Promise<T>): Promise<T> {
  const queue = queues.get(about) ?? { inTurn: oneAtATime(), waiting: 0 }
  queues.set(about, queue)
  queue.waiting += 1
  try {
    return await queue.inTurn(step)
  } finally {
    queue.waiting -= 1
    if (queue.waiting === 0) queues.delete(about)
  }
}
