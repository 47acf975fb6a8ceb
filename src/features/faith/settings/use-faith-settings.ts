import { useRef, useState } from 'react'
import { withValue } from '@/core/data/answer'
import { oneAtATime } from '@/core/data/one-at-a-time'
import { warn } from '@/ui/haptics'
import { type FaithSettings, saveFaith } from '../faith-store'
import { useFaith } from '../use-faith'

export type Section = 'ramadan' | 'prayers' | 'method' | 'offsets' | 'remind' | 'date'

/** The settings as they were last pressed. Saves go one after another, and only the newest of a setting may take it back. */
export function useFaithSettings(uid: string) {
  const load = useFaith(uid)
  const [ahead, setAhead] = useState<Partial<FaithSettings>>({})
  const [failed, setFailed] = useState<Partial<Record<Section, boolean>>>({})
  const [inTurn] = useState(oneAtATime)
  const newest = useRef(new Map<string, object>())
  const faith = load.data?.state === 'ready' ? load.data.value : null

  const apply = async (section: Section, change: Partial<FaithSettings>): Promise<void> => {
    const press = {}
    for (const field of Object.keys(change)) newest.current.set(field, press)
    setFailed((now) => ({ ...now, [section]: false }))
    setAhead((now) => ({ ...now, ...change }))
    const saved = await inTurn(() => saveFaith(uid, change, { ...faith?.settings, ...ahead }))
    const isNewest = (field: string) => newest.current.get(field) === press
    if (saved.state === 'ready') {
      load.change((shown) => withValue(shown, (was) => ({ ...was, settings: { ...was.settings, ...change } })))
    } else if (Object.keys(change).some(isNewest)) {
      warn()
      setFailed((now) => ({ ...now, [section]: true }))
    }
    setAhead((now) =>
      Object.fromEntries(Object.entries(now).filter(([field]) => !(field in change && isNewest(field)))),
    )
  }
  return {
    load,
    settings: faith && { ...faith.settings, ...ahead },
    years: faith?.years ?? [],
    apply,
    errorOf: (section: Section) => (failed[section] ? "Didn't save. Try again" : null),
  }
}

export type FaithControls = { settings: FaithSettings; apply: ReturnType<typeof useFaithSettings>['apply'] } & Pick<
  ReturnType<typeof useFaithSettings>,
  'errorOf' | 'years'
>
