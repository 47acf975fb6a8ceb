import type { TableName } from '../data/changed'
import type { DayItem, DayKind } from './day-lines'

/** What a feature has to tell of a day, in its own `day-source.ts`. These files are found by their name. */
export type DaySource = {
  key: string
  kind: DayKind
  /**
   * A person's local day ("YYYY-MM-DD") in the feature's own order, read in one request. A table that the server doesn't
   * have gives no lines; any other failure is thrown.
   */
  load: (userId: string, day: string) => Promise<DayItem[]>
  /** The lines are read anew after a write to one of these. Without the first of them there are none. */
  tables: [TableName, ...TableName[]]
  /** Came later than the day page: the settings offer to hide such lines only where the server has the first table. */
  optional?: true
}
