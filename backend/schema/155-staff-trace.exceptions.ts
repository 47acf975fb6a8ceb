/*
 * Leaves the traces of staff work out of a person's copy.
 */
import type { Exceptions } from './exceptions.ts'

export default {
  notCopied: {
    moderation_actions: "The staff's",
    admin_access_log: "The staff's",
  },
} satisfies Exceptions
