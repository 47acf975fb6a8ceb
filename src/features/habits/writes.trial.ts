import { tried } from '@/core/data/write-trials'
import { keepCount, saveSmallVersion } from './kinds-store'
import { type HabitFields, saveHabit } from './list/page-store'

const fields = (name: string): HabitFields => ({
  name,
  icon: 'Target',
  color: 'sage',
  frequency: 'daily',
  custom_days: [],
  is_public: false,
})

const smallOf = (seen: { small_version?: string | null }[]) =>
  seen.map(({ small_version }) => ({ small: small_version ?? '' }))

export default [
  tried('habits.name', {
    make: ({ uid, id, words }) => saveHabit({ newId: id, uid, place: 0, fields: fields(words) }),
    change: ({ row, words, seen }) =>
      saveHabit({ id: row.id, fields: { name: words }, seen: seen as { name: string }[] }),
    beside: { cue: 'After tea' },
  }),
  tried('habits.small_version', {
    before: async ({ me }) => (await me.client.from('habits').insert({ name: 'Walk' }).select('id').single()).data?.id,
    again: 'same',
    make: ({ at, words, seen }) => saveSmallVersion(at, { small: words }, smallOf(seen)),
    change: ({ row, words, seen }) => saveSmallVersion(row.id, { small: words }, smallOf(seen)),
  }),
  tried('habit_logs.amount', {
    before: async ({ me }) => (await me.client.from('habits').insert({ name: 'Drink' }).select('id').single()).data?.id,
    again: 'same',
    make: ({ at, uid, amount, today }) => keepCount(uid, at, today, amount),
  }),
]
