import type { Db } from './db.ts'

const EVERY_MS = 3_000

/** Does what has fallen due, and says what went wrong. */
export async function runDue(db: Db): Promise<string[]> {
  const { failures } = await db.call<{ failures: string[] }>('run_due()')
  await db.admin((tx) => tx.exec(`delete from realtime.changes where at < now() - interval '10 minutes'`))
  return failures
}

/** Does so every few seconds, one time after another, until the given function is called. */
export function keepRunningDue(db: Db): () => void {
  let timer: ReturnType<typeof setTimeout>
  let isOver = false
  const run = async () => {
    const failures = await runDue(db).catch((error) => [String(error)])
    if (isOver) return
    if (failures.length > 0) console.error(failures.join('\n'))
    timer = setTimeout(run, EVERY_MS)
  }
  run()
  return () => {
    isOver = true
    clearTimeout(timer)
  }
}
