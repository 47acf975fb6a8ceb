import { type Answer, withValue } from '@/core/data/answer'
import type { Shown } from '@/core/data/loads'
import { useLoad } from '@/core/data/use-load'
import { FAITH_ENABLED } from '@/core/switches'
import { useLastPress } from '@/ui/screen-kit'
import { type Faith, type FaithSettings, loadFaith } from './faith-store'

/** The name under which the settings are pressed. */
export const pressedSettings = (uid: string) => `faith settings ${uid}`

/** What is shown, with these settings changed. */
export const withSettings = (shown: Shown<Answer<Faith>>, change: Partial<FaithSettings>) =>
  withValue(shown, (was) => ({ ...was, settings: { ...was.settings, ...change } }))

/** The person's settings and Ramadans as they are stored: one load for whatever a screen shows of them. */
export const useStoredFaith = (uid: string) =>
  useLoad(
    FAITH_ENABLED && uid ? `faith:${uid}` : null,
    () => loadFaith(uid),
    ['faith_settings', 'ramadan_years'],
    'faith',
  )

/** The same for whoever goes by them. On a slow line what was chosen last holds before it is stored. */
export function useFaith(uid: string) {
  const load = useStoredFaith(uid)
  const { ahead } = useLastPress<Partial<FaithSettings>>(pressedSettings(uid), {
    shown: false,
    stored: (_section, change) => load.change((shown) => withSettings(shown, change)),
  })
  const chosen: Partial<FaithSettings> = Object.assign({}, ...ahead.values())
  return { ...load, data: load.data && withSettings(load.data, chosen) }
}
