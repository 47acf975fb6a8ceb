/*
 * Leaves reported items and held files out of a person's copy.
 */
import type { Exceptions } from './exceptions.ts'

export default {
  notCopied: {
    reported_items: "The staff's",
    held_files: "The staff's",
  },
} satisfies Exceptions
