import type { Joins } from '@/core/joins'

export default {
  senders: { diary_page: (...write) => import('./page-store').then((journal) => journal.sendPage(...write)) },
} satisfies Joins
