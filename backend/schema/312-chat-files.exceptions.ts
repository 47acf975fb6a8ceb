/*
 * Leaves looks at view-once messages out of a person's copy.
 */
import type { Exceptions } from './exceptions.ts'

export default {
  notCopied: {
    view_once_looks: 'Names messages of others, and nothing that they say',
  },
} satisfies Exceptions
