import type { Joins } from '@/core/joins'

export default {
  menu: {
    '/search': { section: 'searchAlerts', icon: 'search-outline', text: 'sidebar.search' },
  },
} satisfies Joins
