/*
 * Opens replies on public pages, and leaves out who viewed a page.
 */
import type { Exceptions } from './exceptions.ts'

export default {
  open: {
    'entry_comments: read': 'Public replies to a page that is shared with everybody.',
  },
  notCopied: {
    entry_views: 'Who looked at whose page',
  },
} satisfies Exceptions
