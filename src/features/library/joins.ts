import type { Joins } from '@/core/joins'

export default {
  tables: [
    { name: 'library_items' },
    { name: 'library_notes' },
    { name: 'library_quotes' },
    { name: 'library_moments' },
  ],
} satisfies Joins
