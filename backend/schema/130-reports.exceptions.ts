/*
 * Lets strangers ask which kinds of things can be reported.
 */
import type { Exceptions } from './exceptions.ts'

export default {
  open: {
    'report_target_types(): answers': 'What the app may offer to report.',
  },
} satisfies Exceptions
