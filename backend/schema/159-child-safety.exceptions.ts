/*
 * Leaves the records that staff keep out of a person's copy.
 */
import type { Exceptions } from './exceptions.ts'

export default {
  notCopied: {
    kept_records: "The staff's",
  },
} satisfies Exceptions
