import { type HealthRecord, type HealthType, healthClient } from '@/platform/health'
import { isConnected } from './connected'
import { readAll } from './read-all'

export type Move = {
  /** Since when the phone has been here. */
  came: number
  /** When it was first and last seen in another time zone before, so many minutes ahead of UTC. */
  left: { offset: number; since: number; until: number } | null
  /** Until when it had been here already, if that was a trip. */
  home: number | null
}

type Sighting = { app: unknown; time: number; offset: number; isHere: boolean }

const MOST_PAGES = 10

/** Health records tell what the clock said there. */
function sightingOf({ endTime, endZoneOffset, metadata }: HealthRecord): Sighting[] {
  // What ended at that moment still belongs there.
  const time = Date.parse(String(endTime)) + 1
  const seconds = (endZoneOffset as { totalSeconds?: number } | null | undefined)?.totalSeconds
  if (!Number.isFinite(time) || typeof seconds !== 'number') return []
  const offset = seconds / 60
  const app = (metadata as { dataOrigin?: string } | undefined)?.dataOrigin
  return [{ app, time, offset, isHere: offset === -new Date(time).getTimezoneOffset() }]
}

/** How the phone came here in this time. Null where its health records don't tell. */
export async function lastMove(from: number, to: number): Promise<Move | null> {
  const client = (await isConnected()) && (await healthClient().catch(() => null))
  if (!client) return null
  const span = { start: new Date(from), end: new Date(to) }
  const types: HealthType[] = ['SleepSession', 'Steps']
  const records = (
    await Promise.all(types.map((type) => readAll(client, type, span, MOST_PAGES).catch(() => [])))
  ).flat()
  const sightings = records.flatMap(sightingOf)
  const ofAppsWith = (test: (one: Sighting) => boolean) => {
    const apps = new Set(sightings.filter(test).map(({ app }) => app))
    return sightings.filter(({ app }) => apps.has(app))
  }
  // Some apps write UTC wherever they are: those are believed that have noticed this zone, or else any other.
  const aware = ofAppsWith(({ isHere }) => isHere)
  const told = aware.length > 0 ? aware : ofAppsWith(({ offset }) => offset !== 0)
  told.sort((a, b) => a.time - b.time)
  if (told.length === 0) return null
  const last = told.findLastIndex(({ isHere }) => !isHere)
  const came = told[last + 1]?.time ?? to
  const left = told[last]
  if (!left) return { came, left: null, home: null }
  // Others may have written later, with the clock of here, what they measured there.
  const own = told.slice(0, last + 1).filter(({ app }) => app === left.app)
  const home = own.findLastIndex(({ isHere }) => isHere)
  const since = own[home + 1]?.time ?? left.time
  return { came, left: { offset: left.offset, since, until: left.time }, home: own[home]?.time ?? null }
}
