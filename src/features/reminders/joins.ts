import type { Joins } from '@/core/joins'
import { olderServer } from './older-server'

const remindLine = () => import('./remind-line')

export default {
  ahead: [remindLine],
  session: async (userId) => (await import('./set-item')).syncReminders(userId),
  sessionFollows: ['scheduled_items'],
  cards: {
    'chat tools': {
      reminders: {
        row: { label: 'Remind', icon: 'alarm-outline' },
        alsoFrom: ['held send'],
        // A circle may have a habit, of which the phone reminds by itself.
        when: ({ chat }) => !olderServer.isKnown || chat.kind === 'circle',
        reads: (line, chat) =>
          /^\/remind(?!\S)/i.test(line) ? remindLine().then(({ takeRemindLine }) => takeRemindLine(line, chat)) : null,
        card: async () => (await import('./remind-sheet')).RemindSheet,
      },
    },
  },
  nudges: { reminder: { rank: 5 } },
  notices: { reminder: { icon: 'alarm', whole: true, uncut: true } },
  tables: [{ name: 'scheduled_items' }],
} satisfies Joins
