import type { Joins } from '@/core/joins'

export default {
  senders: { diary_page: async (...write) => (await import('./diary/page-sending')).sendPage(...write) },
  cards: {
    today: { 'on this day': { card: async () => (await import('./memories/on-this-day')).OnThisDay } },
  },
  tables: [
    {
      name: 'journal_entries',
      columns: 'id, date, content, mood, is_published, comment_mode, created_at, updated_at',
      order: ['date'],
    },
    { name: 'journal_media' },
    { name: 'day_photos' },
    { name: 'resurface_skips', order: ['local_date'] },
    { name: 'day_settings', order: ['user_id'] },
  ],
} satisfies Joins
