/*
 * Opens three ways of reading thoughts to everybody signed in, and leaves the record of who looked
 * out of a person's copy.
 */
import type { Exceptions } from './exceptions.ts'

export default {
  open: {
    'public_thoughts(timestamp with time zone,integer): answers': 'Thoughts are for everybody signed in.',
    'thought_for_reader(uuid): answers': 'Thoughts are for everybody signed in.',
    'thoughts_of(uuid,integer): answers': 'Thoughts are for everybody signed in.',
  },
  notCopied: {
    thought_views: 'Who looked at whose thought',
  },
} satisfies Exceptions
