/*
 * Leaves the table of daily counts out of a person's copy.
 */
import type { Exceptions } from './exceptions.ts'

export default {
  notCopied: { daily_counts: 'How often somebody did something today' },
} satisfies Exceptions
