import type { Joins } from '@/core/joins'
import { letterSentence } from './notice-sentence'

export default {
  dayKinds: { letter: { label: 'Letters', counted: ['1 letter', 'letters'] } },
  echoes: {
    kind: 'letter',
    tables: ['letters'],
    load: async (...of) => (await import('./arrivals')).arrivalsOf(...of),
  },
  menu: {
    '/letters': { section: 'makeKeep', icon: 'mail-outline', text: 'sidebar.letters' },
  },
  notices: {
    letter_posted: { icon: 'mail', words: 'posted you a letter', sentence: letterSentence },
  },
  tables: [
    {
      name: 'letters',
      owner: 'sender_id',
      columns: 'id, recipient_id, subject, body, stationery, stamp, sent_at, deliver_at, opened_at, in_reply_to',
      order: ['sent_at', 'id'],
    },
  ],
} satisfies Joins
