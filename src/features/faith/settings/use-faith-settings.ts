import { useState } from 'react'
import { oneAtATime } from '@/core/data/one-at-a-time'
import { warn } from '@/ui/haptics'
import { type FaithSettings, saveFaith } from '../faith-store'
import { useFaith } from '../use-faith'

export type Section = 'ramadan' | 'prayers' | 'method' | 'offsets' | 'remind' | 'date'

/** The settings as they were last pressed. Saves go one after another, and one that fails takes back only its own. */
export function useFaithSettings(uid: string) {
  const load = useFaith(uid)
  const [ahead, setAhead] = useState<Partial<FaithSettings>>({})
  const [failedAt, setFailedAt] = useState<Section | null>(null)
  const [inTurn] = useState(oneAtATime)
  const faith = load.data?.state === 'ready' ? load.data.value : null

  const apply = async (section: Section, change: Partial<FaithSettings>): Promise<void> => {
    setFailedAt(null)
    setAhead((now) => ({ ...now, ...change }))
    const saved = await inTurn(() => saveFaith(uid, change))
    if (saved.state === 'ready') await load.reload()
    else {
      warn()
      setFailedAt(section)
    }
    // A newer press on the same thing stays.
    setAhead((now) => {
      const newer = Object.entries(now).filter(([field, value]) => change[field as keyof FaithSettings] !== value)
      return Object.fromEntries(newer) as Partial<FaithSettings>
    })
  }
  return {
    load,
    settings: faith && { ...faith.settings, ...ahead },
    years: faith?.years ?? [],
    apply,
    errorOf: (section: Section) => (failedAt === section ? "Didn't save. Try again" : null),
  }
}

export type FaithControls = { settings: FaithSettings; apply: ReturnType<typeof useFaithSettings>['apply'] } & Pick<
  ReturnType<typeof useFaithSettings>,
  'errorOf' | 'years'
>
