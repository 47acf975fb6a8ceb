/*
 * Lets strangers call the procedure that gives the operator's public settings.
 */
import type { Exceptions } from './exceptions.ts'

export default {
  open: {
    'public_config(): answers': 'What the operator set for everybody.',
  },
} satisfies Exceptions
