import { useEffect, useEffectEvent, useState } from 'react'
import { oneAtATime } from '@/core/data/one-at-a-time'
import { dayKinds } from '@/core/day/day-lines'
import {
  chooseForDay,
  chosen,
  type DayChoice,
  DEFAULT_DAY_SETTINGS,
  keptDaySettings,
  loadDaySettings,
} from '@/core/day/day-settings'
import { unavailableKinds } from '@/features/journal/day-items'
import { bringBackDay, listSkippedDays } from '@/features/journal/photos/day-photos-store'
import { dayName } from '@/features/journal/photos/photo-rules'
import { tap, warn } from '@/ui/haptics'
import { useAction } from '@/ui/screen-kit'

/** The newest choice has to be kept last. */
const inTurn = oneAtATime()

/** Their features may be missing on the server. */
const unsureKinds = () => dayKinds().flatMap(({ kind, isUnsure }) => (isUnsure ? kind : []))

export function useDaySettings(uid: string) {
  const [state, setState] = useState<'loading' | 'missing' | 'failed' | 'ready'>('loading')
  const [settings, setSettings] = useState(DEFAULT_DAY_SETTINGS)
  const [notOffered, setNotOffered] = useState(unsureKinds)
  const [skipped, setSkipped] = useState<string[]>([])
  const [saveFailed, setSaveFailed] = useState(false)
  const bringing = useAction({ perKey: true })

  const read = async () => {
    const { available, error, settings: read } = await loadDaySettings(uid)
    // Without a connection, what this phone knows of them can be changed as well.
    const known = error ? await keptDaySettings(uid) : read
    if (known) setSettings(known)
    setState(available ? (known ? 'ready' : 'failed') : 'missing')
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

  const choose = async (choice: DayChoice, on: boolean) => {
    tap()
    setSaveFailed(false)
    setSettings((now) => chosen(now, choice, on))
    if (await inTurn(() => chooseForDay(uid, choice, on))) return
    setSettings((now) => chosen(now, choice, !on))
    setSaveFailed(true)
    warn()
  }

  return {
    state,
    settings,
    notOffered,
    skipped,
    saveFailed,
    isBringing: bringing.isBusy,
    bringError: bringing.error,
    read,
    choose,

    bringBack: (day: string) =>
      void bringing.run(day, () => bringBackDay(uid, day), {
        failed: `${dayName(day, true)} is still kept out of On this day. Try again.`,
        feel: 'tap',
        after: () => setSkipped((days) => days.filter((other) => other !== day)),
      }),
  }
}
