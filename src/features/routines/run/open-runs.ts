import { isoDay } from '@/core/days'

/** `day` is the one that its path names. One that names none goes on to the new day by itself. */
type OpenRun = { routineId: string; day: string | null; comeBack: () => void }

/** Today's runs that a screen shows, also below others; the newest last. */
let open: readonly OpenRun[] = []

export function holdRun(run: OpenRun): () => void {
  open = [...open, run]
  return () => {
    open = open.filter((one) => one !== run)
  }
}

/** Leads to today's run of a routine where it is open: a second one above it would hide its timer. Answers whether it is. */
export function backToRun(routineId: unknown): boolean {
  const today = isoDay(new Date())
  const run = open.findLast((one) => one.routineId === routineId && (one.day ?? today) === today)
  run?.comeBack()
  return run !== undefined
}
