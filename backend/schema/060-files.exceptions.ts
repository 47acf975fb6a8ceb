/*
 * Gives the reasons why a media setting, signed in or out, and emoji files may be reached.
 */
import type { Exceptions } from './exceptions.ts'

export default {
  open: {
    'chat_media_private(): answers': 'A setting of the backend.',
    'signed out, chat_media_private(): answers': 'A setting of the backend.',
    'signed out, files of emoji: read by their address': "The app's own pictures.",
  },
} satisfies Exceptions
