import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { oneAtATime } from '@/core/data/one-at-a-time'
import { onLineBack } from '@/core/data/use-line'
import { useLoad } from '@/core/data/use-load'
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
  // The phone keeps what decides how high the section is: what stands below it then stays where it is.
  const missing = useLoad(uid ? `missing-kinds:${uid}` : null, unavailableKinds, [], 'missing-kinds')
  const skipped = useLoad(uid ? `skipped-days:${uid}` : null, () => listSkippedDays(uid), [], 'skipped-days')
  const [saveFailed, setSaveFailed] = useState(false)
  const bringing = useAction({ perKey: true })
  const presses = useRef(0)

  const read = async (answer = loadDaySettings(uid)): Promise<void> => {
    const before = presses.current
    const { available, error, settings: read } = await answer
    // It may not know yet what was chosen meanwhile.
    if (before !== presses.current) return readAgain()
    // Without a connection, what this phone knows of them can be changed as well.
    const known = error ? await keptDaySettings(uid) : read
    if (known) setSettings(known)
    setState(available ? (known ? 'ready' : 'failed') : 'missing')
  }
  const readAgain = () => read()
  const begin = useEffectEvent(async (of: string) => {
    const answer = loadDaySettings(of)
    const kept = await keptDaySettings(of)
    if (kept) {
      setSettings(kept)
      setState('ready')
    }
    await read(answer)
  })

  useEffect(() => {
    void begin(uid)
  }, [uid])
  const lookAgain = useEffectEvent(readAgain)
  useEffect(() => onLineBack(() => void lookAgain()), [])

  const choose = async (choice: DayChoice, on: boolean) => {
    tap()
    presses.current += 1
    setSaveFailed(false)
    setSettings((now) => chosen(now, choice, on))
    if (await inTurn(() => chooseForDay(uid, choice, on))) return
    setSettings((now) => chosen(now, choice, !on))
    setSaveFailed(true)
    warn()
  }

  const isWaiting = state === 'loading' || missing.loading || skipped.loading
  return {
    state: isWaiting && state !== 'missing' ? 'loading' : state,
    settings,
    notOffered: missing.data ?? unsureKinds(),
    skipped: skipped.data?.state === 'ready' ? skipped.data.value : [],
    saveFailed,
    isBringing: bringing.isBusy,
    bringError: bringing.error,
    read: readAgain,
    choose,

    bringBack: (day: string) =>
      void bringing.run(day, () => bringBackDay(uid, day), {
        failed: `${dayName(day, true)} is still kept out of On this day. Try again.`,
        feel: 'tap',
        after: () =>
          skipped.change((now) =>
            now.state === 'ready' ? { ...now, value: now.value.filter((other) => other !== day) } : now,
          ),
      }),
  }
}
