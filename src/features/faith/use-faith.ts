import { useLoad } from '@/core/data/use-load'
import { FAITH_ENABLED } from '@/core/switches'
import { loadFaith } from './faith-store'

/** The person's settings and Ramadans: one load for whatever a screen shows of them. */
export const useFaith = (uid: string) =>
  useLoad(
    FAITH_ENABLED && uid ? `faith:${uid}` : null,
    () => loadFaith(uid),
    ['faith_settings', 'ramadan_years'],
    'faith',
  )
