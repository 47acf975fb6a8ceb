/** Lets so many pieces of one caller's work run at a time. The rest of theirs waits, and nobody else does. */
export function inTurns(most: number) {
  const callers = new Map<string, { running: number; waiting: (() => void)[] }>()
  return async <T>(caller: string, work: () => Promise<T>): Promise<T> => {
    const own = callers.get(caller) ?? { running: 0, waiting: [] }
    callers.set(caller, own)
    if (own.running < most) own.running++
    else await new Promise<void>((go) => own.waiting.push(go))
    try {
      return await work()
    } finally {
      const next = own.waiting.shift()
      // Whoever comes next takes the place over.
      if (next) next()
      else if (--own.running === 0) callers.delete(caller)
    }
  }
}
