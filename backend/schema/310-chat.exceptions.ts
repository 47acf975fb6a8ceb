/*
 * Leaves chat tables out of a person's copy: some are read under another name, others concern
 * other people or are kept briefly.
 */
import type { Exceptions } from './exceptions.ts'

export default {
  notCopied: {
    circle_channels: 'Read as channels_made',
    conversations: 'Names other people only',
    conversation_members: 'Read as chat_names',
    message_hidden: 'Names messages of others, and nothing that they say',
    taken_down: 'Kept for a day, so that phones take what staff removed out of sight',
    taken_back_words: 'Kept for 30 days in case they were reported',
  },
} satisfies Exceptions
