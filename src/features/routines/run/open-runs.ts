type OpenRun = { routineId: string; comeBack: () => void }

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
  const run = open.findLast((one) => one.routineId === routineId)
  run?.comeBack()
  return run !== undefined
}
