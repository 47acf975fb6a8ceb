/*
 * Leaves two tables that belong to staff out of a person's copy.
 */
import type { Exceptions } from './exceptions.ts'

export default {
  notCopied: {
    staff: "The staff's",
    safety_keywords: "The staff's",
  },
} satisfies Exceptions
