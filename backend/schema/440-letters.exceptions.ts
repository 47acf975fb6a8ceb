/*
 * Lets strangers call a cancellation that changes nothing for them.
 */
import type { Exceptions } from './exceptions.ts'

export default {
  open: {
    'cancel_letter_to_self(uuid): answers': "It says that nothing was cancelled, of others' letters just as of none.",
  },
} satisfies Exceptions
