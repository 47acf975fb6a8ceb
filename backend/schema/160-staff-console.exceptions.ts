/*
 * Leaves the figures made for staff out of a person's copy.
 */
import type { Exceptions } from './exceptions.ts'

export default {
  notCopied: {
    staff_figures: "The staff's",
  },
} satisfies Exceptions
