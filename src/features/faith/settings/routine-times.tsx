import { mapAnswer, withValue } from '@/core/data/answer'
import { useLoad } from '@/core/data/use-load'
import { useToday } from '@/core/day/use-today'
import { SwitchRow } from '@/ui/notebook-kit'
import { useLastPress } from '@/ui/screen-kit'
import { loadRoutineTimes, setRoutineTimes } from '../faith-store'
import { type RamadanYear, ramadanToCome } from '../ramadan/ramadan-rules'

type Props = { uid: string; years: readonly RamadanYear[] }

/** What is pressed of it, by the person's id. */
export const TIMES = 'ramadan times'

/** Whether routines remind at their own times through Ramadan. */
export function RoutineTimes({ uid, years }: Props) {
  const today = useToday()
  const year = ramadanToCome(years, today)
  const load = useLoad(
    year ? `ramadan-times:${uid}:${year.firstFastOn}:${today}` : null,
    async () =>
      year &&
      mapAnswer(
        await loadRoutineTimes(uid, year, today),
        (stretch) => stretch !== null && (stretch.endsOn === null || stretch.endsOn >= today),
      ),
    ['routine_away'],
  )
  const times = useLastPress<boolean>(TIMES, {
    failed: "Didn't save. Try again",
    stored: (_id, on) => load.change((now) => now && withValue(now, () => on)),
  })
  if (!year || load.data?.state !== 'ready') return null
  const isOn = times.shown(uid, load.data.value)
  return (
    <SwitchRow
      title="Also remind me at my Ramadan times"
      value={isOn}
      onChange={(on) => void times.press(uid, isOn, on, (next) => setRoutineTimes(uid, year, next, today))}
    />
  )
}
