import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { oneAtATime } from '@/core/data/one-at-a-time'
import { type DayKind, dayKinds } from '@/core/day/day-lines'
import { type DaySettings, DEFAULT_DAY_SETTINGS, loadDaySettings, saveDaySettings } from '@/core/day/day-settings'
import { unavailableKinds } from '@/features/journal/day-items'
import { bringBackDay, listSkippedDays } from '@/features/journal/photos/day-photos-store'
import { tap, warn } from '@/ui/haptics'

/** Every change saves the whole row, so the newest has to arrive last. */
const inTurn = oneAtATime()

/** Their features may be missing on the server. */
const unsureKinds = () => dayKinds().flatMap(({ kind, isUnsure }) => (isUnsure ? kind : []))

export function useDaySettings(uid: string) {
  const [state, setState] = useState<'loading' | 'missing' | 'failed' | 'ready'>('loading')
  const [settings, setSettings] = useState(DEFAULT_DAY_SETTINGS)
  const [notOffered, setNotOffered] = useState(unsureKinds)
  const [skipped, setSkipped] = useState<string[]>([])
  const [saveFailed, setSaveFailed] = useState(false)
  const [bringFailed, setBringFailed] = useState(false)
  const stored = useRef(DEFAULT_DAY_SETTINGS)
  const newest = useRef(DEFAULT_DAY_SETTINGS)

  const read = async () => {
    const answer = await loadDaySettings(uid).catch(() => ({ available: true, settings: null, error: true }))
    if (answer.settings && !answer.error) {
      stored.current = answer.settings
      newest.current = answer.settings
      setSettings(answer.settings)
    }
    setState(answer.available ? (answer.error ? 'failed' : 'ready') : 'missing')
  }
  const begin = useEffectEvent(read)

  useEffect(() => {
    let here = true
    begin()
    unavailableKinds().then(
      (kinds) => here && setNotOffered(kinds),
      () => {},
    )
    listSkippedDays(uid).then(
      (days) => here && days.state === 'ready' && setSkipped(days.value),
      () => {},
    )
    return () => {
      here = false
    }
  }, [uid])

  const apply = async (change: Partial<DaySettings>) => {
    const next = { ...newest.current, ...change }
    newest.current = next
    tap()
    setSettings(next)
    setSaveFailed(false)
    const saved = await inTurn(() => saveDaySettings(uid, next)).catch(() => false)
    if (saved) stored.current = next
    // A newer change carries this one with it, and tells itself how it ended.
    else if (newest.current === next) {
      newest.current = stored.current
      setSettings(stored.current)
      setSaveFailed(true)
      warn()
    }
  }

  return {
    state,
    settings,
    notOffered,
    skipped,
    saveFailed,
    bringFailed,
    read,
    apply,

    showKind: (kind: DayKind, on: boolean) => {
      const others = newest.current.hidden_kinds.filter((hidden) => hidden !== kind)
      return apply({ hidden_kinds: on ? others : [...others, kind] })
    },

    bringBack: async (day: string) => {
      tap()
      setBringFailed(false)
      if (await bringBackDay(uid, day).catch(() => false)) {
        setSkipped((days) => days.filter((other) => other !== day))
        return
      }
      setBringFailed(true)
      warn()
    },
  }
}
