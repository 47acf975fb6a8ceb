import type { OutboxItem } from '../data/outbox'
import type { DayItem, DayKind } from './day-lines'

/**
 * What a feature has to tell of a day, in its own `day-source.ts`. These files are found by their name, and what they read
 * is asked for together: a day costs a request or two, however many features there are.
 */
export type DaySource = {
  key: string
  kind: DayKind
  /** By table. Each belongs to the person, and may bring others along: "habit_id, habits(name)". */
  rows: Record<string, DayRows>
  /** What no table tells, such as a procedure or the phone. It is asked for together with the rows. */
  beside?: (day: string, userId: string) => Promise<unknown>
  /**
   * The day's lines in the feature's own order, from the rows under their tables' names. A table that the server doesn't
   * have is undefined; what can't be read is a failure, and this isn't called.
   */
  // biome-ignore lint/suspicious/noExplicitAny: the rows, and what is beside them, are what the source asked for
  lines: (rows: any, day: string, userId: string, beside: any) => DayItem[] | Promise<DayItem[]>
  /** Its lines about what was done without a connection and waits on this phone: the server's rows know nothing of it yet. */
  waiting?: (outbox: readonly OutboxItem[], day: string) => DayItem[]
  /** Came later than the day page: the settings offer to hide such lines only where the server has the first table. */
  optional?: true
  /** This build doesn't have it: nothing is read. */
  isOff?: boolean
  /** Where its lines come from. Until the app has that screen, no setting offers to hide them. */
  page?: string
}

export type DayRows = {
  /** Several lists are for older servers, the newest first. */
  columns: string | readonly string[]
  /**
   * Which rows are the day's: `(day) => [['local_date', 'eq', day]]`, as the backend's client takes filters. One of several:
   * `['', 'or', 'done_on.eq.…,made_on.eq.…']`.
   */
  where?: (day: string) => [column: string, operator: string, value: string | null][]
  /** "created_at", or "created_at.desc". */
  order?: string | readonly string[]
  /** The column that holds the person's id, where several of the table's could. */
  owner?: string
}
