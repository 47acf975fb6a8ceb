import type { Answer } from '@/core/data/answer'
import { shiftDay } from '@/core/days'
import type { RoutineAway } from '../away-rules'
import { fadeOfferDue, welcomeBackFor } from '../rhythm-rules'
import { fadeAsked, welcomedFor } from '../routine-flags'
import type { Routine, RoutineRunRecord, RunDay } from '../routine-rules'
import { loadAways, loadRamadanTimes, loadRoutines } from '../routines-store'
import { loadRunDays, loadRuns } from '../runs-store'

const LOOK_BACK = 60

export type RoutinesHomeData = {
  routines: Routine[]
  /** Today's, with their answers. */
  runs: RoutineRunRecord[]
  /** Those of the last weeks. */
  runDays: RunDay[]
  /** Null where the server doesn't know of breaks. */
  aways: RoutineAway[] | null
  /** Whether it knows of times for Ramadan. */
  ramadan: boolean
  /** The last active day before a gap that nobody has been welcomed back from. */
  welcomeDay: string | null
  /** The routines whose reminder may be offered to end. */
  fades: string[]
}

export async function loadHome(uid: string, today: string): Promise<Answer<RoutinesHomeData>> {
  const [routines, runs, days, breaks, times, welcomed] = await Promise.all([
    loadRoutines(uid),
    loadRuns(uid, today, today),
    loadRunDays(uid, shiftDay(today, -LOOK_BACK), today),
    loadAways(uid, today),
    loadRamadanTimes(uid),
    welcomedFor(uid),
  ])
  if (routines.state !== 'ready') return routines
  if (runs.state !== 'ready') return runs
  if (days.state !== 'ready') return days
  // Without them a routine that rests would look missed, and be offered what doesn't suit it.
  if (breaks.state === 'failed') return breaks
  if (times.state === 'failed') return times

  const aways = breaks.state === 'ready' ? breaks.value : null
  const ramadanTimes = times.state === 'ready' ? times.value : {}
  const fading = routines.value.filter(
    (routine) => !ramadanTimes[routine.id] && fadeOfferDue(routine, days.value, aways ?? [], today),
  )
  const asked = await Promise.all(fading.map(({ id }) => fadeAsked(id)))
  const welcomeDay = welcomeBackFor(routines.value, days.value, aways ?? [], today)
  return {
    state: 'ready',
    value: {
      routines: routines.value,
      runs: runs.value,
      runDays: days.value,
      aways,
      ramadan: times.state === 'ready',
      welcomeDay: welcomeDay === welcomed ? null : welcomeDay,
      fades: fading.filter((_, place) => !asked[place]).map(({ id }) => id),
    },
  }
}
