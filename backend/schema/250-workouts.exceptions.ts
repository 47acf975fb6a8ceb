/*
 * Lets strangers call a procedure that works on its argument alone.
 */
import type { Exceptions } from './exceptions.ts'

export default {
  open: {
    'exercise_key(text): answers': 'It only works on the words that it is given.',
  },
} satisfies Exceptions
