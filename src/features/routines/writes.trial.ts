import { type People, tried } from '@/core/data/write-trials'
import { knownOf } from './other-phone'
import type { RoutineRunRecord } from './routine-rules'
import { finishRun } from './runs-store'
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

const aRoutine = async ({ me }: People) =>
  (await me.client.from('routines').insert({ name: 'Morning', part: 'morning' }).select('id').single()).data?.id

const noteOf = (seen: { note?: string | null }[]) => seen.map(({ note }) => ({ note: note ?? '' }))

export default [
  tried('routine_runs.note', {
    before: async (people) => {
      const run = { routine_id: await aRoutine(people), local_date: people.today }
      return (await people.me.client.from('routine_runs').insert(run).select('id').single()).data?.id
    },
    again: 'same',
    make: ({ at, words, seen }) => finishRun({ id: at } as RoutineRunRecord, { note: words }, noteOf(seen)),
    change: ({ row, words, seen }) => finishRun({ id: row.id } as RoutineRunRecord, { note: words }, noteOf(seen)),
  }),
  tried('routines.name', {
    make: ({ uid, id, words }) => saveRoutine(uid, { ...draft(id, words), isNew: true }),
    change: ({ uid, row, words, seen }) =>
      saveRoutine(uid, {
        ...draft(row.id, words),
        isNew: false,
        known: seen.map(({ name }) => knownOf(draft(row.id, name ?? ''))),
      }),
    beside: { anchor: 'After tea' },
    reads: ['routine_steps', 'habits', 'skin_products'],
  }),
  tried('routine_steps.title', {
    before: aRoutine,
    again: 'same',
    make: ({ at, uid, id, words }) =>
      saveRoutine(uid, { ...draft(at, 'Morning'), isNew: false, steps: [newStep({ id, title: words })] }),
  }),
]
