/*
 * Lets strangers call two Telegram procedures that concern only their caller.
 */
import type { Exceptions } from './exceptions.ts'

export default {
  open: {
    'my_telegram_link(): answers': "Tells of the caller's own chat.",
    'telegram_link_code(boolean): answers': 'Makes a code for the caller.',
  },
} satisfies Exceptions
