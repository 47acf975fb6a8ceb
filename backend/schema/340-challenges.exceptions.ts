/*
 * Leaves cheers out of a person's copy, as they name others.
 */
import type { Exceptions } from './exceptions.ts'

export default {
  notCopied: {
    cheers: 'Names other people only',
  },
} satisfies Exceptions
