import type { Exceptions } from './exceptions.ts'

export default {
  open: {
    'bot_config_ok(text,jsonb): answers': 'It only works on the settings that it is given.',
    'host_live(): answers': 'A setting of the backend.',
  },
  notCopied: {
    circle_bot_settings: "The circle's",
    conversations: 'Names other people only',
    conversation_members: 'Names other people only',
    message_hidden: 'Names messages of others, and nothing that they say',
    taken_back_words: 'Kept for 30 days in case they were reported',
  },
} satisfies Exceptions
