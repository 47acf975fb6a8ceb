/*
 * Lets strangers search the directory of bots, which is public.
 */
import type { Exceptions } from './exceptions.ts'

export default {
  open: {
    'bot_directory(text): answers': 'The directory is for everybody to find bots in.',
  },
} satisfies Exceptions
