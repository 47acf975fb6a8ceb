import { useLoad } from '@/core/data/use-load'
import { useToday } from '@/core/day/use-today'
import { SwitchRow } from '@/ui/notebook-kit'
import type { Action } from '@/ui/screen-kit'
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

type Props = { uid: string; years: readonly RamadanYear[]; action: Action }

/** Whether routines remind at their own times through Ramadan. */
export function RoutineTimes({ uid, years, action }: Props) {
  const today = useToday()
  const year = ramadanToCome(years, today)
  const load = useLoad(
    year ? `ramadan-times:${uid}:${year.firstFastOn}:${today}` : null,
    async () => (year ? loadRoutineTimes(uid, year, today) : null),
    ['routine_away'],
  )
  if (!year || load.data?.state !== 'ready') return null
  const stretch = load.data.value
  const isOn = stretch !== null && (stretch.endsOn === null || stretch.endsOn >= today)
  return (
    <SwitchRow
      title="Also remind me at my Ramadan times"
      value={isOn !== (action.busy !== null)}
      onChange={(on) =>
        void action.run('times', () => setRoutineTimes(uid, year, on, today), {
          failed: "Didn't save. Try again",
          feel: 'tap',
          after: load.reload,
        })
      }
    />
  )
}
