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
    make: ({ at, words }) => saveSmallVersion(at, words),
    change: ({ row, words }) => saveSmallVersion(row.id, words),
    meanwhile: 'last',
  }),
  tried('habit_logs.amount', {
    before: async ({ me }) => (await me.client.from('habits').insert({ name: 'Drink' }).select('id').single()).data?.id,
    again: 'same',
    make: ({ at, uid, amount, today }) => keepCount(uid, at, today, amount),
  }),
]
