/*
 * Leaves buddy invites out of the copy, as they name others.
 */
import type { Exceptions } from './exceptions.ts'

export default {
  notCopied: {
    plan_buddy_invites: 'Names other people only',
  },
} satisfies Exceptions
