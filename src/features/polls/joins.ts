import type { Joins } from '@/core/joins'
import { POLL_COLUMNS } from './poll-row'

const pollMessage = async () => (await import('./poll-card')).PollMessage

export default {
  ahead: [pollMessage],
  cards: {
    'chat tools': {
      polls: {
        row: { label: 'Poll', icon: 'stats-chart-outline' },
        when: ({ chat }) => chat.kind === 'circle',
        card: async () => (await import('./polls-panel')).PollsPanel,
      },
    },
    'chat message': {
      polls: {
        columns: `circle_polls(${POLL_COLUMNS})`,
        // A message that has only just come says by itself that its poll follows.
        when: ({ message: { row } }) =>
          !!row.circle_polls || (row.bot_payload as { poll?: true } | null)?.poll === true,
        card: pollMessage,
      },
    },
  },
  tables: [
    {
      name: 'circle_polls',
      owner: 'creator_id',
      columns:
        'id, circle_id, question, anonymous, closes_at, closed_at, created_at, options:circle_poll_options(idx, label)',
    },
    {
      name: 'circle_poll_votes',
      columns: '*, poll:circle_polls(question), option:circle_poll_options(label)',
      order: ['poll_id'],
    },
  ],
} satisfies Joins
