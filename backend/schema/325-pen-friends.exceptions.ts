/*
 * Leaves friendships and requests out of the copy: they name others.
 */
import type { Exceptions } from './exceptions.ts'

export default {
  notCopied: {
    friendships: 'Names other people only',
    friend_asks: 'Names other people only',
  },
} satisfies Exceptions
