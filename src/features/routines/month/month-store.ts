import { type Answer, ask } from '@/core/data/answer'
import { backend } from '@/core/data/backend'
import { isMissingSchema } from '@/core/data/missing-growth'
import { monthDays } from '@/core/days'
import { METRIC_TYPE, TYPED_SOURCES } from '@/features/health/metrics-store'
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
    ask(
      backend
        .from('health_metrics')
        .select('date, value, source')
        .eq('user_id', uid)
        .eq('metric_type', METRIC_TYPE.sleep)
        .in('source', [...TYPED_SOURCES, 'health_connect'])
        .gte('date', from)
        .lte('date', to)
        .order('created_at', { ascending: false }),
      isMissingSchema,
    ),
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
    sleep: sleep.state === 'ready' ? sleep.value : [],
    moods: moods.state === 'ready' ? moods.value : [],
  })
  const sides = { 'skin notes': skin, 'photo counts': photos, sleep, mood: moods }
  const notLoaded = Object.entries(sides).flatMap(([name, { state }]) => (state === 'failed' ? [name] : []))
  return { state: 'ready', value: { days, notLoaded } }
}
