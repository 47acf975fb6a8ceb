/*
 * Leaves moderated days out of a person's copy, as the staff's.
 */
import type { Exceptions } from './exceptions.ts'

export default {
  notCopied: {
    moderated_days: "The staff's",
  },
} satisfies Exceptions
