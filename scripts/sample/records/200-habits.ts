import { operate } from '../../../backend/testing.ts'
import type { Fill } from '../all-records.ts'
import { chance, insertAll, must } from '../writing.ts'

type Sample = {
  name: string
  icon: string
  color: string
  /** How likely a day was kept. */
  kept: number
  frequency?: string
  custom_days?: number[]
  cue?: string
  kind?: string
  target_count?: number
  small_version?: string
  is_public?: boolean
}

const HABITS: Sample[] = [
  { name: 'Write 3 lines', icon: 'Pencil', color: 'j-journal', kept: 0.93, cue: "After I write today's page" },
  { name: 'Walk 20 minutes', icon: 'Footprints', color: 'emerald', kept: 0.8, small_version: 'Walk 5 minutes' },
  { name: 'Drink water', icon: 'Droplet', color: 'sky', kept: 0.7, kind: 'count', target_count: 8 },
  { name: 'Read 20 pages', icon: 'BookOpen', color: 'amber', kept: 0.75, cue: 'After my coffee', is_public: true },
  { name: 'No phone in bed', icon: 'Moon', color: 'violet', kept: 0.6, kind: 'avoid' },
  {
    name: 'Exercise',
    icon: 'Dumbbell',
    color: 'j-fitness',
    kept: 0.7,
    frequency: 'custom_days',
    custom_days: [1, 3, 5],
  },
  { name: 'Call family', icon: 'Heart', color: 'rose', kept: 0.15, frequency: 'weekly' },
  { name: 'Stretch 5 minutes', icon: 'Leaf', color: 'emerald', kept: 0.4 },
]

/** Some years of habits: most days kept, a few skipped for a reason, today half done. */
export const fill: Fill = async (me, days) => {
  const user_id = me.id
  const rows = HABITS.map(({ kept, ...habit }, sort_order) => ({
    user_id,
    frequency: 'daily',
    custom_days: [],
    cue: null,
    kind: 'do',
    target_count: null,
    small_version: null,
    is_public: false,
    ...habit,
    sort_order,
  }))
  const habits = must(await me.client.from('habits').insert(rows).select('id, name')) ?? []
  const idOf = new Map<string, string>(habits.map(({ id, name }) => [name, id]))

  // The server dates a habit by its own clock. These are as old as their logs.
  const { supabaseUrl } = me.client as unknown as { supabaseUrl: string }
  await operate('update habits set created_at = $1 where user_id = $2', [`${days[0]}T06:00:00Z`, user_id], supabaseUrl)

  const today = days.at(-1)
  const logs = days.flatMap((date) =>
    HABITS.flatMap(({ name, kept, custom_days, target_count }, place) => {
      const due = custom_days?.includes(new Date(`${date}T12:00:00Z`).getUTCDay()) ?? true
      const luck = chance(name, date)
      const skipped = luck > 0.97
      if (!due || (date === today ? place > 1 : luck > kept && !skipped)) return []
      return {
        user_id,
        habit_id: idOf.get(name),
        date,
        status: skipped ? 'skipped' : 'done',
        note: skipped ? 'Travelling' : null,
        amount: skipped ? null : (target_count ?? null),
        completed_at: `${date}T${String(6 + Math.floor(chance(date, name) * 12)).padStart(2, '0')}:20:00Z`,
      }
    }),
  )
  await insertAll(me, 'habit_logs', logs)
  await insertAll(me, 'habit_rules', [
    { user_id, habit_id: idOf.get('Walk 20 minutes'), metric: 'steps', threshold: 8000 },
  ])
}
