import { type Answer, ask } from '@/core/data/answer'
import { backend } from '@/core/data/backend'
import { isMissingSchema } from '@/core/data/missing-growth'
import { monthDays } from '@/core/days'
import { loadNights } from '@/features/health/series/load-series'
import { loadCheckins } from '@/features/skincare/checkins-store'
import { type MonthDay, monthDaysOf } from './month-rules'

/** `notLoaded` names what stands beside the runs and couldn't be read. */
export type MonthLoad = { days: MonthDay[]; notLoaded: string[] }

export async function loadMonth(uid: string, month: string): Promise<Answer<MonthLoad>> {
  const { from, to } = monthDays(month)
  const [routines, runs, skin, photos, sleep, moods] = await Promise.all([
    // Also those that were put away since, under their names.
    ask(
      backend.from('routines').select('id, name, emoji, part, routine_steps(id, days, archived_at)').eq('user_id', uid),
      isMissingSchema,
    ),
    ask(
      backend
        .from('routine_runs')
        .select('id, routine_id, local_date, started_at, finished_at, lighter, routine_run_steps(step_id, status, at)')
        .eq('user_id', uid)
        .gte('local_date', from)
        .lte('local_date', to),
      isMissingSchema,
    ),
    loadCheckins(uid, from, to),
    ask(
      backend.from('skin_photos').select('local_date').eq('user_id', uid).gte('local_date', from).lte('local_date', to),
      isMissingSchema,
    ),
    loadNights(uid, from, to),
    ask(
      backend.from('journal_entries').select('date, mood').eq('user_id', uid).gte('date', from).lte('date', to),
      isMissingSchema,
    ),
  ])
  if (routines.state !== 'ready') return routines
  if (runs.state !== 'ready') return runs
  const days = monthDaysOf({
    routines: routines.value,
    runs: runs.value,
    skin: skin.state === 'ready' ? skin.value : [],
    photoDays: photos.state === 'ready' ? photos.value.map(({ local_date }) => local_date) : [],
    nights: sleep.state === 'ready' ? sleep.value : new Map(),
    moods: moods.state === 'ready' ? moods.value : [],
  })
  const sides = { 'skin notes': skin, 'photo counts': photos, sleep, mood: moods }
  const notLoaded = Object.entries(sides).flatMap(([name, { state }]) => (state === 'failed' ? [name] : []))
  return { state: 'ready', value: { days, notLoaded } }
}
