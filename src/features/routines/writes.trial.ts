import { tried } from '@/core/data/write-trials'
import { newStep, saveRoutine } from './save-routine'

const draft = (id: string, name: string) => ({
  id,
  name,
  part: 'morning' as const,
  kind: 'routine' as const,
  emoji: null,
  anchor: null,
  days: [],
  remindAt: null,
  steps: [],
  knownSteps: [],
})

export default [
  tried('routines.name', {
    again: 'same',
    make: ({ uid, id, words }) => saveRoutine(uid, { ...draft(id, words), isNew: true }),
    change: ({ uid, row, words }) =>
      saveRoutine(uid, { ...draft(row.id, words), isNew: false, seen: draft(row.id, row.name) }),
    beside: { anchor: 'After tea' },
  }),
  tried('routine_steps.title', {
    before: async ({ me }) =>
      (await me.client.from('routines').insert({ name: 'Morning', part: 'morning' }).select('id').single()).data?.id,
    again: 'same',
    make: ({ at, uid, id, words }) =>
      saveRoutine(uid, { ...draft(at, 'Morning'), isNew: false, steps: [newStep({ id, title: words })] }),
  }),
]
