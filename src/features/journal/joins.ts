import type { Joins } from '@/core/joins'
import type { QueuedDiaryPage } from './page-store'

export default {
  senders: {
    diary_page: async () => (await import('./diary/page-sending')).sendPage,
    diary_private: async () => (await import('./diary/page-actions')).sendPrivate,
    diary_unsend: async () => (await import('./diary/page-deletion')).sendDeletion,
  },
  takesBack: {
    diary_page: (page?: QueuedDiaryPage) =>
      page?.deleted ? { kind: 'diary_unsend', data: { marks: page.deleted } } : null,
  },
  cards: {
    today: { 'on this day': { card: async () => (await import('./memories/on-this-day')).OnThisDay } },
  },
  dayKinds: { photo: { label: 'Photos', isUnsure: true } },
  menu: {
    '/year': { section: 'lookBack', icon: 'grid-outline', text: 'sidebar.year' },
    '/progress': { section: 'lookBack', icon: 'trending-up-outline', text: 'sidebar.progress' },
  },
  notices: {
    streak_reminder: { icon: 'flame' },
    streak_milestone: { icon: 'flame' },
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
