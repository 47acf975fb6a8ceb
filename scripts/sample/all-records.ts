import { readdirSync } from 'node:fs'
import { createRequire } from 'node:module'
import { join, resolve } from 'node:path'
import type { Person } from '../../backend/testing.ts'

/** Writes a feature's records of these days ("YYYY-MM-DD", oldest first, today last) as the person themselves. */
export type Fill = (me: Person, days: string[]) => Promise<void>

/** What the sample person has written down: one file a feature in `records/`, in the order and with the numbers of its SQL. */
export async function fillAll(me: Person, days: string[]): Promise<void> {
  const folder = resolve('scripts/sample/records')
  // Tests can't `import()` a name that is only known now.
  const load = createRequire(join(folder, 'any.ts'))
  for (const name of readdirSync(folder).sort()) {
    const { fill }: { fill: Fill } = load(join(folder, name))
    await fill(me, days)
  }
}
