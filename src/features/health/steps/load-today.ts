import type { Copy } from '../copies-store'
import { grantedTypes, hcStatus, readStepsByDay } from '../health-connect'
import { lastDates } from '../health-rules'
import { copiesDue, measuredOn, NOTHING_LIVE, seriesOf, walkedOn } from '../series/day-values'
import { goalsPart, sessionsPart, storedPart } from '../series/parts'
import type { SeriesPoint } from '../series/types'

export type StepsToday = {
  /** What the phone's health records say, or a copy from another phone that has counted more. */
  healthConnect: number | null
  /** They told it just now: the habits that follow the steps may hear of it. */
  measured: number | null
  typed: number | null
  walked: number | null
  /** The last seven days. */
  week: SeriesPoint[]
  goal: number | null
  /** Some of the numbers couldn't be read. */
  partial: boolean
  /** The phone has health records that aren't shared yet. */
  canConnect: boolean
  /** To be written by whoever shows the card. */
  copies: Copy[]
}

async function readPhone(dates: string[]) {
  const isThere = (await hcStatus()) === 'available'
  const granted = isThere && (await grantedTypes()).has('Steps')
  return { steps: granted ? await readStepsByDay(dates) : new Map<string, number>(), canConnect: isThere && !granted }
}

/** A week of steps, today's in all its parts. */
export async function loadStepsToday(uid: string, today: string): Promise<StepsToday> {
  const dates = lastDates(7, today)
  const range = { uid, from: dates[0] ?? today, to: today, days: dates.length }
  const [phone, stored, sessions, goals] = await Promise.all([
    readPhone(dates),
    storedPart(range),
    sessionsPart(range),
    goalsPart(uid),
  ])
  const live = { ...NOTHING_LIVE, steps: phone.steps }
  const sources = { live, stored: stored.value ?? new Map(), sessions: sessions.value ?? [], diary: new Map() }
  const kept = sources.stored.get(today)?.steps
  const measured = phone.steps.get(today) ?? null
  const partial = !stored.ok || !sessions.ok
  // What the phone counts itself can be told without the rest. Where it doesn't, what was shown before stays.
  if (partial && measured === null) throw new Error('The steps were not read')
  return {
    healthConnect: measuredOn(sources, 'steps', today) ?? null,
    measured,
    typed: kept?.manual ?? null,
    walked: walkedOn(sources.sessions, today),
    week: seriesOf('steps', dates, sources),
    goal: goals.value?.steps ?? null,
    partial,
    canConnect: phone.canConnect,
    copies: goals.ok && goals.value?.keepCopies ? copiesDue([today], ['steps'], sources) : [],
  }
}
