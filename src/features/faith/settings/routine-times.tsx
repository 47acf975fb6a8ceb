import { mapAnswer, withValue } from '@/core/data/answer'
import { useLoad } from '@/core/data/use-load'
import { useToday } from '@/core/day/use-today'
import { SwitchRow } from '@/ui/notebook-kit'
import { useLastPress } from '@/ui/screen-kit'
import { loadRoutineTimes, setRoutineTimes } from '../faith-store'
import { toIslamic } from '../islamic-dates'
import { expectedFirstFast, type RamadanYear, ramadanNear } from '../ramadan/ramadan-rules'

/** The Ramadan of these weeks, or the next one: as the person confirmed it, or as it is expected. */
function ramadanToCome(years: readonly RamadanYear[], today: string): RamadanYear | null {
  const thisYear = toIslamic(today)?.year ?? 0
  const next = [thisYear, thisYear + 1].find((year) => (expectedFirstFast(year) ?? '') >= today)
  const hijriYear = ramadanNear(today)?.hijriYear ?? next
  const firstFastOn = hijriYear && expectedFirstFast(hijriYear)
  if (!firstFastOn) return null
  return years.find((year) => year.hijriYear === hijriYear) ?? { hijriYear, firstFastOn, eidOn: null }
}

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
