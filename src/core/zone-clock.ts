const clocks = new Map<string, Intl.DateTimeFormat | null>()

/** Null for a zone that the phone doesn't know. They are slow to make, and lists ask many times. */
function clockOf(zone: string): Intl.DateTimeFormat | null {
  const known = clocks.get(zone)
  if (known !== undefined) return known
  let clock: Intl.DateTimeFormat | null = null
  try {
    const [year, two] = ['numeric', '2-digit'] as const
    const shown = { year, month: two, day: two, hour: two, minute: two, second: two, hourCycle: 'h23' } as const
    clock = new Intl.DateTimeFormat('en-GB', { timeZone: zone, ...shown })
  } catch {}
  clocks.set(zone, clock)
  return clock
}

/** What calendar and clock say in a zone, as an instant of UTC. Null is the phone's own, as is one that it doesn't know. */
export function localIn(zone: string | null, time: number): Date {
  const clock = zone && clockOf(zone)
  if (!clock) return new Date(time - new Date(time).getTimezoneOffset() * 60_000)
  const [day = 1, month = 1, year = 1970, ...rest] = (clock.format(time).match(/\d+/g) ?? []).map(Number)
  return new Date(Date.UTC(year, month - 1, day, ...rest))
}
