/*
 * Leaves restrictions out of a person's copy, as they are the staff's.
 */
import type { Exceptions } from './exceptions.ts'

export default {
  notCopied: {
    user_restrictions: "The staff's",
  },
} satisfies Exceptions
