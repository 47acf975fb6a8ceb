import { useLoad } from '@/core/data/use-load'
import { useToday } from '@/core/day/use-today'
import { loadSeries } from '../series/load-series'
import { useOpenNight } from '../tools/use-tools'

const SERIES = ['sleep_logs', 'health_metrics', 'journal_entries'] as const

/** The night that may be open, and the last thirty of them. */
export function useSleep(uid: string) {
  const today = useToday()
  const night = useOpenNight(uid)
  const series = useLoad(uid ? `sleep:${uid}:${today}` : null, () => loadSeries(uid, 'sleep'), SERIES, 'sleep')
  const again = (load: 'reload' | 'refresh') => async () => void (await Promise.all([series[load](), night.reload()]))
  const reload = again('reload')
  // Both, also for who taps: a night whose answer got lost may have gone from the one into the other.
  return { night: { ...night, reload }, series: { ...series, reload, refresh: again('refresh') } }
}
