/*
 * Leaves ended pauses out of the copy, since their accounts are gone.
 */
import type { Exceptions } from './exceptions.ts'

export default {
  notCopied: {
    ended_pauses: 'Of accounts that are gone',
  },
} satisfies Exceptions
