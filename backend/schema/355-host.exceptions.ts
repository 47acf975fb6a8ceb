/*
 * Lets strangers call two procedures that give away nothing personal, and leaves the host's own
 * tables out of the copy.
 */
import type { Exceptions } from './exceptions.ts'

export default {
  open: {
    'bot_config_ok(text,jsonb): answers': 'It only works on the settings that it is given.',
    'host_live(): answers': 'A setting of the backend.',
  },
  notCopied: {
    circle_bot_settings: "The circle's",
    host_posts: 'Which things the host has told of, so that it tells of none twice',
  },
} satisfies Exceptions
