/*
 * Leaves the skipped days of habit rules out of a person's copy.
 */
import type { Exceptions } from './exceptions.ts'

export default {
  notCopied: {
    habit_rule_skips: 'Holds a rule off on days whose tick was taken back',
  },
} satisfies Exceptions
