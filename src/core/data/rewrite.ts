import { type Answer, ask, failed } from './answer'
import { anyTable } from './backend'
import { changed, type TableName, UNSEEN } from './changed'
import { type Failure, isMissing as isMissingUsually } from './missing'
import type { Asked, Values } from './writes'

const NO_COLUMN = '42703'

/**
 * Reads a row, works out what to write, and writes it if the row is still the same: else it begins anew. `next` answers null
 * where the person must see first what stands there.
 */
export async function rewrite(
  table: TableName,
  match: Values,
  columns: readonly string[],
  next: (stored: Values) => Values | 'delete' | null,
  { back = [], isMissing = isMissingUsually, anew }: Asked<string> & { anew?: Values },
): Promise<Answer<Values>> {
  // An older server may not tell yet when a row was changed.
  let stamp = ['updated_at']
  const lacks = (error: Failure) => (stamp.length === 0 || error?.code !== NO_COLUMN) && isMissing(error)
  let wasTaken = false
  let before: unknown

  for (;;) {
    const all = [...new Set([...Object.keys(match), ...columns, ...back, ...stamp])].join()
    const read = anyTable(table).select(all).match(match).setHeader(UNSEEN, '1').maybeSingle()
    const found = await ask<Values | null>(read, lacks)
    if (found.state === 'failed' && found.code === NO_COLUMN && stamp.length > 0) {
      stamp = []
      continue
    }
    if (found.state !== 'ready') return found
    const stored = found.value
    if (!stored) {
      if (!anew) return failed('gone')
      const row = { ...match, ...anew, ...(next(anew) as Values | null) }
      const made = await ask<Values>(anyTable(table).insert(row).select(all).single(), isMissing)
      // Another phone was quicker, unless it is something else that is taken.
      if (made.state !== 'failed' || made.why !== 'taken' || wasTaken) return made
      wasTaken = true
      continue
    }
    const words = next(stored)
    if (!words || Object.keys(words).length === 0) {
      // Nobody was told of another phone's write, nor of one whose answer got lost.
      changed(table)
      return words ? { state: 'ready', value: stored } : failed('newer')
    }
    // Nobody has changed it, and still it can't be written: it isn't this person's.
    const version = stored.updated_at ?? null
    if (version === before) return failed(words === 'delete' ? 'refused' : 'gone')
    before = version
    const write = words === 'delete' ? anyTable(table).delete() : anyTable(table).update(words)
    const row = stamp.length > 0 ? { ...match, updated_at: version } : match
    const written = await ask<Values[]>(write.match(row).select(all), isMissing)
    if (written.state !== 'ready') return written
    const [done] = written.value
    if (done) return { state: 'ready', value: done }
  }
}
