import type { Joins } from '@/core/joins'
import { hasPath } from '@/core/paths'

const hasLibrary = () => hasPath('/library')

export default {
  cards: {
    today: {
      'from your library': {
        when: hasLibrary,
        card: async () => (await import('./today/from-your-library')).FromYourLibrary,
      },
      'up next': { when: hasLibrary, card: async () => (await import('./today/up-next-today')).UpNextToday },
    },
  },
  dayKinds: { library: { label: 'Library', counted: ['something from your library', 'library moves'] } },
  echoes: {
    kind: 'library',
    tables: ['library_items', 'library_events'],
    load: async (...of) => (await import('./finishes-store')).finishesOf(...of),
  },
  menu: {
    '/library': { section: 'makeKeep', icon: 'library-outline', text: 'sidebar.library' },
  },
  tables: [
    { name: 'library_items' },
    { name: 'library_events' },
    { name: 'library_notes' },
    { name: 'library_quotes' },
    { name: 'library_moments' },
    { name: 'library_resurface', order: ['kind', 'ref_id'] },
  ],
} satisfies Joins
