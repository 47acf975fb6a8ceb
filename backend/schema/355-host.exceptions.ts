import type { Exceptions } from './exceptions.ts'

export default {
  open: {
    'bot_config_ok(text,jsonb): answers': 'It only works on the settings that it is given.',
    'host_live(): answers': 'A setting of the backend.',
  },
  notCopied: {
    circle_bot_settings: "The circle's",
  },
} satisfies Exceptions
