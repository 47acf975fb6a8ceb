/*
 * Leaves the names of files already gone out of the copy.
 */
import type { Exceptions } from './exceptions.ts'

export default {
  notCopied: {
    walkie_purge: 'Names of files that are gone',
  },
} satisfies Exceptions
