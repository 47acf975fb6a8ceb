/*
 * Lets strangers search, since others' private pages are not found.
 */
import type { Exceptions } from './exceptions.ts'

export default {
  open: {
    'find(text): answers': "It finds public things, and one's own pages.",
  },
} satisfies Exceptions
