import { DAY_MS } from '@/core/days'
import { grouped } from '@/core/grouped'
import type { DayNumbers } from './day-numbers-store'
import type { HcSleepSession } from './health-connect'
import type { HealthSource } from './health-rules'
import { type Interval, sleepMinutes, totalMs } from './sleep-rules'
import { loggedSleepMinutes, nightFromClocks, readNight } from './tool-rules'
import { type Placed, placed, type Stay } from './zone-rules'

// Which night a day has, and which naps. Whoever tells of a night asks here, so that all tell the same one.

/** An entry of the sleep log that counts. */
export type LoggedSleep = Placed & {
  id: string
  /** The day on which it ended. */
  date: string
  minutes: number
  quality: number | null
  isTyped: boolean
  /** What was tapped at other times than are typed here. It counts again without this. */
  corrects: Placed[]
}

/** Of the sleep log; without an id, of this phone's health records. */
export type Nap = Placed & { id: string | null; quality: number | null }

/** How long, and when, as far as that is known. */
export type KnownNight = { minutes: number; span: Placed | null }

/** What a watch says. Of a night that another phone has copied only the minutes are known. */
export type MeasuredNight = KnownNight & { naps: Placed[] }

/** What each says who may know. */
export type NightFacts = {
  /** As a number of minutes. */
  typed?: number | null
  logged?: readonly LoggedSleep[]
  measured?: MeasuredNight | null
  diary?: KnownNight | null
}

/** Whose word it is stands in the source, which is null exactly when the minutes are. */
type Said = { minutes: number | null; source: HealthSource | null; span: Placed | null }

export type Night = Said & {
  /** When it began, in minutes after midnight there, unless that was a rest in the afternoon. */
  bedtime: number | null
  quality: number | null
  naps: Nap[]
}

const LONGEST_REST_MS = 3 * 3_600_000

const lengthOf = ({ start, end }: Interval) => end - start
export const meet = (one: Interval, other: Interval) => one.start < other.end && other.start < one.end
const minutesOf = (sleeps: readonly Interval[]) => Math.round(totalMs([...sleeps]) / 60_000)

const DAWN = 6 * 60
const NOON = 12 * 60
const EVENING = 18 * 60
const NIGHTFALL = 20 * 60
const LATE = 22.5 * 60

const isDaytime = ({ clocks: [from] }: Placed) => from >= NOON && from < NIGHTFALL
const isRest = (sleep: Placed) => isDaytime(sleep) && lengthOf(sleep) < LONGEST_REST_MS
const isByNight = ({ clocks: [from] }: Placed) => from >= NIGHTFALL || from < DAWN
/** The day on which it ended has most often had its night before. */
const isOverByMidnight = (sleep: Placed, since = NOON) =>
  sleep.clocks[0] >= since && sleep.clocks[0] * 60_000 + lengthOf(sleep) < DAY_MS

const isShort = (sleep: Placed) => isOverByMidnight(sleep) && lengthOf(sleep) < LONGEST_REST_MS

/** A short sleep between noon and midnight, beside one that is twice as long, or beside any longer one of the night. */
const isNapBeside = (sleep: Placed, others: readonly Placed[]): boolean =>
  isShort(sleep) &&
  others.some((one) => !meet(one, sleep) && lengthOf(one) > lengthOf(sleep) * (isByNight(one) ? 1 : 2))

/** Whether two tell of the same sleep: at the same time, or where one knows no times at about the same length. */
const isSame = (sleep: Placed, minutes: number, { minutes: known, span }: Pick<Said, 'minutes' | 'span'>) =>
  span ? meet(sleep, span) : minutes * 4 >= (known ?? 0) * 3

/** The watch was worn for a nap alone, and somebody else knows of a longer night. */
const isOnlyNap = ({ minutes, span }: KnownNight, night: Pick<Said, 'minutes' | 'span'>): boolean =>
  span !== null && isShort(span) && minutes < (night.minutes ?? 0) && !isSame(span, minutes, night)

/** From the beginning of the first to the end of the last. */
function spanOf(sleeps: readonly Placed[]): Placed | null {
  const [first] = [...sleeps].sort((a, b) => a.start - b.start)
  const last = [...sleeps].sort((a, b) => a.end - b.end).at(-1)
  return first && last ? { start: first.start, end: last.end, clocks: [first.clocks[0], last.clocks[1]] } : null
}

const spanAlone = ({ start, end, clocks }: Placed): Placed => ({ start, end, clocks })

/** Somebody who got up for so long goes on sleeping, and two apps may tell of the same sleep. */
const APART_MS = 3_600_000

/**
 * Whoever lies awake late, has a baby, or eats and prays before dawn may be up for longer after a good part of the night than after
 * a doze on the sofa.
 */
function goesOnUntil(sleep: Placed): number {
  const isLate = sleep.clocks[1] >= LATE || sleep.clocks[1] < DAWN
  const isNight = isLate && lengthOf(sleep) >= 1.5 * APART_MS
  return sleep.end + APART_MS * (isNight ? 2 : 1)
}

function sleepsOf<Session extends Placed>(sessions: readonly Session[]): (Placed & { sessions: Session[] })[] {
  const sleeps: Session[][] = []
  for (const session of [...sessions].sort((a, b) => a.start - b.start)) {
    const last = sleeps.at(-1)
    if (last && session.start <= Math.max(...last.map(goesOnUntil))) last.push(session)
    else sleeps.push([session])
  }
  return sleeps.flatMap((together) => {
    const span = spanOf(together)
    return span ? { ...span, sessions: together } : []
  })
}

/** Those of one day. A night that a watch has cut in the evening is of the day on which it ended as a whole. */
function sessionsOf(date: string, sessions: readonly HcSleepSession[]): HcSleepSession[] {
  let [day, next] = ['', Number.POSITIVE_INFINITY]
  return [...sessions]
    .sort((a, b) => b.end - a.end)
    .filter((session) => {
      const goesOn = isOverByMidnight(session, EVENING) && next <= goesOnUntil(session)
      if (!goesOn) day = session.date
      next = Math.min(next, session.start)
      return day === date
    })
}

/** A day's sleep in this phone's health records. A watch knows a night in pieces, so that only short rests are naps. */
export function measuredNight(all: readonly HcSleepSession[], date: string): MeasuredNight | null {
  const sleeps = sleepsOf(sessionsOf(date, all))
  const isNap = (sleep: Placed) => isNapBeside(sleep, sleeps)
  const night = sleeps.filter((sleep) => !isNap(sleep))
  const minutes = sleepMinutes(night.flatMap((sleep) => sleep.sessions))
  return minutes === null ? null : { minutes, span: spanOf(night), naps: sleeps.filter(isNap).map(spanAlone) }
}

/** The night beside a page, which has a bedtime and a waking time of its own. */
export function pageNight(numbers: DayNumbers | null | undefined): KnownNight | null {
  if (!numbers?.sleep_hrs || numbers.sleep_hrs < 0) return null
  const ends = readNight(numbers.sleep_at?.slice(0, 5) ?? '', numbers.wake_at?.slice(0, 5) ?? '')
  const times = ends && ends.bed !== ends.wake ? nightFromClocks(ends.bed, ends.wake, numbers.date) : null
  return {
    minutes: Math.round(numbers.sleep_hrs * 60),
    span: times && { start: times.bed, end: times.wake, clocks: [ends?.bed ?? 0, ends?.wake ?? 0] },
  }
}

export type LogRow = {
  id: string
  local_date: string | null
  bed_at: string
  wake_at: string | null
  quality: number | null
  is_typed?: boolean
}

/** An older server doesn't tell, but nobody taps on the whole minute, and twice. */
export const isTyped = ({ is_typed, bed_at, wake_at }: Pick<LogRow, 'is_typed' | 'bed_at' | 'wake_at'>): boolean =>
  is_typed ?? [bed_at, wake_at ?? ''].every((at) => Date.parse(at) % 60_000 === 0)

/**
 * The sleep log by the days of waking, in its own order. What was closed at a wrong time and then typed is left out: it may have
 * ended a day earlier or later, so that the neighbouring days have to be among the rows.
 */
export function loggedByDay(rows: readonly LogRow[], stays: readonly Stay[]): Map<string, LoggedSleep[]> {
  const all = rows.flatMap((row) => {
    const [start, end] = [Date.parse(row.bed_at), Date.parse(row.wake_at ?? '')]
    const minutes = loggedSleepMinutes(start, end)
    if (!row.local_date || minutes === null) return []
    const { id, quality, local_date: date } = row
    return { ...placed({ start, end }, stays), id, quality, date, minutes, isTyped: isTyped(row) }
  })
  const typed = all.filter((one) => one.isTyped)
  const corrected = all
    .filter((one) => !one.isTyped)
    .map((sleep) => ({ sleep, by: typed.filter((other) => meet(sleep, other)) }))
    .filter(({ by }) => by.length > 0)
  const counted = all.filter((one) => !corrected.some(({ sleep }) => sleep === one))
  return grouped(
    counted.map((one) => ({
      ...one,
      corrects: corrected.flatMap(({ sleep, by }) => (by.length === 1 && by[0] === one ? spanAlone(sleep) : [])),
    })),
    ({ date }) => date,
  )
}

/**
 * Whether what was logged for the afternoon or evening is the night after all: longer than whatever else is known, or the same
 * sleep. Who works at night may have logged the morning's as well, and both are one night.
 */
function isNight(sleeps: readonly Placed[], { typed, measured, diary }: NightFacts): boolean {
  const minutes = minutesOf(sleeps)
  const other = saidOf({ measured, diary }, [])
  if (minutes > Math.max(measured?.minutes ?? 0, diary?.minutes ?? 0)) return true
  if (sleeps.some((sleep) => isSame(sleep, minutes, other))) return true
  // Of two at different times a typed number tells by its length which one it means.
  return typed != null && (!other.span || Math.abs(typed - minutes) < Math.abs(typed - (other.minutes ?? 0)))
}

/**
 * What the log has of a night: the longest entry and those at least half as long. That is a night in two pieces, or two shifts'
 * sleep. Who got up for a while, as to pray before dawn, goes on with the same night.
 */
function loggedNight(facts: NightFacts): LoggedSleep[] {
  const { typed, logged = [], measured, diary } = facts
  const sleeps = logged.filter((one) => !isNapBeside(one, logged))
  const byDay = sleeps.filter((one) => !isByNight(one))
  const isLate = (one: Placed) => isDaytime(one) || isOverByMidnight(one)
  const nights = sleeps.filter((one) => !isLate(one) || isNight([one, ...byDay], facts))
  const longest = Math.max(0, ...nights.map(({ minutes }) => minutes))
  const long = nights.filter(({ minutes }) => minutes * 2 >= longest)
  const goesOn = sleepsOf(nights).flatMap(({ sessions }) =>
    sessions.some((one) => long.includes(one)) ? sessions : [],
  )
  // What a second phone has of the same time is no more of it.
  const slept = nights.filter(
    (one) => long.includes(one) || (goesOn.includes(one) && !long.some((part) => meet(part, one))),
  )
  // Of few hours, or none, that were typed a rest in the afternoon is no part either.
  if (typed != null && slept.every(isRest)) return []
  const known = typed ?? Math.max(measured?.minutes ?? 0, diary?.minutes ?? 0)
  if (minutesOf(slept) * 2 >= known) return slept
  // Under half of what is known, it was a nap. But whoever lay awake types how little it was.
  return typed == null ? slept.filter((one) => one.isTyped && !isDaytime(one)) : []
}

/** A typed number goes first, then the sleep log, the watch and the diary. */
function saidOf({ typed, measured, diary }: NightFacts, slept: LoggedSleep[]): Said {
  if (typed != null) return { minutes: typed, source: 'manual', span: spanOf(slept) }
  if (slept.length > 0) return { minutes: minutesOf(slept), source: 'log', span: spanOf(slept) }
  // A watch that has under half of what the page says lay on the table.
  const isWorn = measured && measured.minutes * 2 >= (diary?.minutes ?? 0)
  if (isWorn && !(diary && isOnlyNap(measured, diary)))
    return { minutes: measured.minutes, source: 'health_connect', span: measured.span }
  return diary ? { ...diary, source: 'diary' } : { minutes: null, source: null, span: null }
}

/** The naps that a watch has measured beside a night. */
function measuredNaps({ measured }: NightFacts, night: Said): Placed[] {
  if (!measured) return []
  const { span, naps } = measured
  return span && night.source !== 'health_connect' && isOnlyNap(measured, night) ? [span, ...naps] : naps
}

export function nightOf(facts: NightFacts): Night {
  const { logged = [] } = facts
  const slept = loggedNight(facts)
  const said = saidOf(facts, slept)
  // Who lay awake, or has two phones, may have tapped during the night. That is told as it is in the log, and no nap.
  const night = slept.length > 0 ? slept : [said.span ?? []].flat()
  const naps = [
    ...logged
      .filter((one) => !slept.includes(one) && !night.some((part) => meet(one, part)))
      .map((one) => ({ ...spanAlone(one), id: one.id, quality: one.quality })),
    ...measuredNaps(facts, said)
      .filter((nap) => !logged.some((one) => meet(one, nap)))
      .map((nap) => ({ ...spanAlone(nap), id: null, quality: null })),
  ]
  return {
    ...said,
    bedtime: said.span && !isRest(said.span) ? said.span.clocks[0] : null,
    quality: slept.find(({ quality }) => quality !== null)?.quality ?? null,
    naps: naps.sort((a, b) => a.start - b.start),
  }
}
