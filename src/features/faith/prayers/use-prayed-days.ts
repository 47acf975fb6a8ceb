import { useLoad } from '@/core/data/use-load'
import { loadPrayers } from '../faith-store'
import { useFaith } from '../use-faith'

/** The days of a year on which somebody noted a prayer; null for whoever notes none here. */
export function usePrayedDays(uid: string, year: number): string[] | null {
  const faith = useFaith(uid)
  const isOn = faith.data?.state === 'ready' && faith.data.value.settings.prayerOn
  const load = useLoad(
    isOn ? `prayed:${uid}:${year}` : null,
    () => loadPrayers(uid, `${year}-01-01`, `${year}-12-31`),
    ['prayer_log'],
  )
  if (!isOn || load.data?.state !== 'ready') return null
  return load.data.value.filter(({ state }) => state === 'prayed').map(({ date }) => date)
}
