import { lastDates } from '../health-rules'
import type { HubData, SeriesPoint } from '../series/types'

const until = (today: string, series: SeriesPoint[]): SeriesPoint[] =>
  lastDates(series.length, today).map(
    (date) => series.find((point) => point.date === date) ?? { date, value: null, source: null },
  )

/** A hub of an earlier day as it looks today, when nothing has been counted yet. */
export function hubOn(hub: HubData, today: string): HubData {
  if (hub.today === today) return hub
  const sleep = until(today, hub.sleep)
  const known = sleep.slice(-2).some(({ value }) => value !== null)
  return {
    ...hub,
    today,
    steps: until(today, hub.steps),
    sleep,
    restingHr: until(today, hub.restingHr),
    exercise: until(today, hub.exercise),
    weight: until(today, hub.weight),
    lastNight: known ? hub.lastNight : null,
    heartToday: null,
    mood: null,
    copies: [],
  }
}
