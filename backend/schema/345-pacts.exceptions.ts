/*
 * Leaves streak invites and nudges out, as they name others.
 */
import type { Exceptions } from './exceptions.ts'

export default {
  notCopied: {
    mutual_streak_invites: 'Names other people only',
    mutual_streak_nudges: 'Names other people only',
  },
} satisfies Exceptions
