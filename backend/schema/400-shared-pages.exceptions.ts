import type { Exceptions } from './exceptions.ts'

export default {
  notCopied: {
    entry_views: 'Who looked at whose page',
  },
} satisfies Exceptions
