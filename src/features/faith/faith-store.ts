import { type Answer, ask, failed, mapAnswer } from '@/core/data/answer'
import { askAll } from '@/core/data/ask-all'
import { backend } from '@/core/data/backend'
import { forgetCopiesOf } from '@/core/data/copies'
import { clearDraft } from '@/core/data/drafts'
import { surely } from '@/core/data/last-press'
import { changeFrom, deleteSeen, writeOver } from '@/core/data/write-over'
import { addOnce, deleteOne, rowName, updateOne } from '@/core/data/writes'
import { daysBetween, parseDay, shiftDay } from '@/core/days'
import { uuidv4 } from '@/core/ids'
import { forgetDayCopies } from '@/features/health/day-copies'
import type { RoutineAway } from '@/features/routines/away-rules'
import { endAway, loadAways, startAway } from '@/features/routines/routines-store'
import { store } from '@/platform/store'
import {
  clampOffsets,
  clampPages,
  isMethod,
  isPrayer,
  type Method,
  type Offsets,
  type Place,
  type Prayer,
  type QazaPrayer,
  roundCoordinate,
} from './faith-keys'
import { eidOf, type Fasting, type RamadanDay, type RamadanYear } from './ramadan/ramadan-rules'

// What a person notes of their faith is read by nobody else: these rows have their owner alone.

export type FaithSettings = {
  ramadanOn: boolean
  hijriOn: boolean
  /** By how many days the moon is seen earlier or later where they live. */
  moonShift: number
  shabEBarat: boolean
  prayerOn: boolean
  qazaOn: boolean
  jumuahOn: boolean
  cityKey: string | null
  cityLat: number | null
  cityLon: number | null
  cityTz: string | null
  /** These two are null until they were chosen: then what is usual in the place's country holds. */
  method: Method | null
  hanafiAsr: boolean | null
  offsets: Offsets
  remind: Prayer[]
  fajrInQuiet: boolean
}

export const DEFAULT_FAITH: FaithSettings = {
  ramadanOn: false,
  hijriOn: false,
  moonShift: 0,
  shabEBarat: false,
  prayerOn: false,
  qazaOn: false,
  jumuahOn: true,
  cityKey: null,
  cityLat: null,
  cityLon: null,
  cityTz: null,
  method: null,
  hanafiAsr: null,
  offsets: {},
  remind: [],
  fajrInQuiet: false,
}

export const COLUMNS = {
  ramadanOn: 'ramadan_on',
  hijriOn: 'hijri_on',
  moonShift: 'moon_shift',
  shabEBarat: 'shab_e_barat',
  prayerOn: 'prayer_on',
  qazaOn: 'qaza_on',
  jumuahOn: 'jumuah_on',
  cityKey: 'city_key',
  cityLat: 'city_lat',
  cityLon: 'city_lon',
  cityTz: 'city_tz',
  method: 'method',
  hanafiAsr: 'hanafi_asr',
  offsets: 'offsets',
  remind: 'remind',
  fajrInQuiet: 'fajr_in_quiet',
} satisfies Record<keyof FaithSettings, string>

export function settingsOf(row: Record<string, unknown> | undefined): FaithSettings {
  const stored = Object.entries(COLUMNS).flatMap(([field, column]) => {
    const value = row?.[column]
    return value === undefined || value === null ? [] : [[field, value]]
  })
  const read = { ...DEFAULT_FAITH, ...Object.fromEntries(stored) } as FaithSettings
  return {
    ...read,
    method: isMethod(read.method) ? read.method : null,
    offsets: clampOffsets(read.offsets),
    remind: read.remind.filter(isPrayer),
  }
}

export const yearOf = (row: { hijri_year: number; first_fast_on: string; eid_on: string | null }): RamadanYear => ({
  hijriYear: row.hijri_year,
  firstFastOn: row.first_fast_on,
  eidOn: row.eid_on,
})

export type Faith = { settings: FaithSettings; years: RamadanYear[] }

/** The settings, with every Ramadan that the person has confirmed, the newest first. */
export async function loadFaith(uid: string): Promise<Answer<Faith>> {
  const [settings, years] = await Promise.all([
    ask(backend.from('faith_settings').select(Object.values(COLUMNS).join()).eq('user_id', uid)),
    ask(
      backend
        .from('ramadan_years')
        .select('hijri_year, first_fast_on, eid_on')
        .eq('user_id', uid)
        .order('hijri_year', { ascending: false }),
    ),
  ])
  if (years.state !== 'ready') return years
  return mapAnswer(settings, ([row]) => ({
    settings: settingsOf(row as never),
    years: years.value.map(yearOf),
  }))
}

const columnsOf = (settings: Partial<FaithSettings>) =>
  Object.fromEntries(Object.entries(settings).map(([field, value]) => [COLUMNS[field as keyof FaithSettings], value]))

/** Stores what a tap has changed of the settings as they were `seen`, and leaves the rest as it is. */
export async function saveFaith(
  uid: string,
  change: Partial<FaithSettings>,
  seen: readonly Partial<FaithSettings>[] = [],
): Promise<Answer<unknown>> {
  const saved = await writeOver('faith_settings', { user_id: uid }, columnsOf(change), {
    seen: seen.map(columnsOf),
    lastCounts: true,
    anew: {},
  })
  const isOff = change.ramadanOn === false || change.prayerOn === false
  if (saved.state === 'ready' && isOff) await forgetDayCopies(uid)
  return saved
}

/** A city by its key; any other place by its coordinates, no closer than a kilometre. */
export function settingsAt(place: Place | null): Partial<FaithSettings> {
  const typed = place && !place.key ? place : null
  return {
    cityKey: place?.key ?? null,
    cityLat: typed && roundCoordinate(typed.lat),
    cityLon: typed && roundCoordinate(typed.lon),
    cityTz: typed?.tz ?? null,
  }
}

// Ramadan --------------------------------------------------------------------------------------------------------------

const fits = (firstFastOn: string, eidOn: string | null) =>
  eidOn !== null && [29, 30].includes(daysBetween(firstFastOn, eidOn))

type SavedYear = RamadanYear & {
  /** The routines' stretch is still where it was. */
  timesFailed: boolean
}

/**
 * Stores when a person's Ramadan began, or its Eid. An Eid that doesn't lie 29 or 30 days later is dropped. What was marked
 * stays on its dates. The stretch in which routines remind at their Ramadan times moves along.
 */
export async function saveRamadan(
  uid: string,
  hijriYear: number,
  change: Partial<Pick<RamadanYear, 'firstFastOn' | 'eidOn'>>,
  today: string,
): Promise<Answer<SavedYear>> {
  if (change.firstFastOn !== undefined && !parseDay(change.firstFastOn)) return failed('refused')
  const next = (stored: Partial<ReturnType<typeof yearRow>>) => {
    const { firstFastOn = stored.first_fast_on ?? '', eidOn = stored.eid_on ?? null } = change
    return yearRow({ firstFastOn, eidOn: fits(firstFastOn, eidOn) ? eidOn : null })
  }
  const which = { user_id: uid, hijri_year: hijriYear }
  const columns = ['hijri_year', 'first_fast_on', 'eid_on'] as const
  const saved = await surely(`ramadan ${hijriYear}`, () =>
    changeFrom('ramadan_years', which, columns, next, { back: columns, anew: {} }),
  )
  if (saved.state !== 'ready') return saved
  const year = yearOf(saved.value)
  const moved = await moveRoutineTimes(uid, year, today)
  return { state: 'ready', value: { ...year, timesFailed: moved.state === 'failed' } }
}

const yearRow = ({ firstFastOn, eidOn }: Omit<RamadanYear, 'hijriYear'>) => ({
  first_fast_on: firstFastOn,
  eid_on: eidOn,
})

const NEAR_DAYS = 30

/** The stretch of routines that belongs to a Ramadan; null: there is none. */
export const loadRoutineTimes = async (
  uid: string,
  year: RamadanYear,
  today: string,
): Promise<Answer<RoutineAway | null>> =>
  mapAnswer(
    await loadAways(uid, today),
    (aways) =>
      aways.find(
        ({ kind, startsOn }) => kind === 'ramadan' && Math.abs(daysBetween(startsOn, year.firstFastOn)) <= NEAR_DAYS,
      ) ?? null,
  )

async function moveRoutineTimes(
  uid: string,
  year: RamadanYear,
  today: string,
  wanted = false,
): Promise<Answer<unknown>> {
  const near = await loadRoutineTimes(uid, year, today)
  if (near.state !== 'ready' || (!near.value && !wanted)) return near
  const end = near.value?.endsOn
  const last = shiftDay(eidOf(year), -1)
  // It goes back on its own after thirty days, also where nobody says when Eid was. An end that somebody chose holds, but none
  // after Eid, and one that came too early goes on when it is wanted again.
  const isMonth = near.value && end && [28, 29].includes(daysBetween(near.value.startsOn, end))
  const isChosen = end && !isMonth && end >= year.firstFastOn && !(year.eidOn && end > last)
  const holds = isChosen && !(wanted && end < today)
  return startAway(uid, {
    id: near.value?.id ?? uuidv4(),
    routineId: null,
    kind: 'ramadan',
    reason: null,
    startsOn: year.firstFastOn,
    endsOn: holds ? end : last,
  })
}

/** Whether routines remind at their Ramadan times in this one. */
export async function setRoutineTimes(
  uid: string,
  year: RamadanYear,
  on: boolean,
  today: string,
): Promise<Answer<unknown>> {
  if (on) return moveRoutineTimes(uid, year, today, true)
  const near = await loadRoutineTimes(uid, year, today)
  return near.state === 'ready' && near.value ? endAway(near.value, today) : near
}

export async function loadRamadanDays(uid: string, from: string, to: string): Promise<Answer<RamadanDay[]>> {
  const rows = backend
    .from('ramadan_days')
    .select('on_date, fasting, taraweeh, quran_pages')
    .eq('user_id', uid)
    .gte('on_date', from)
    .lte('on_date', to)
    .order('on_date')
  return mapAnswer(await ask(rows), (found) =>
    found.map(({ on_date, fasting, taraweeh, quran_pages }) => ({
      onDate: on_date,
      fasting: fasting as Fasting | null,
      taraweeh,
      quranPages: quran_pages,
    })),
  )
}

/** Changes what is marked on a date: its fast, its pages, and the taraweeh of its evening. */
export function saveRamadanDay(
  uid: string,
  date: string,
  change: Partial<Omit<RamadanDay, 'onDate'>>,
): Promise<Answer<unknown>> {
  const { fasting, taraweeh, quranPages } = change
  const row = {
    user_id: uid,
    on_date: date,
    ...(fasting !== undefined && { fasting }),
    ...(taraweeh !== undefined && { taraweeh }),
    ...(quranPages !== undefined && { quran_pages: quranPages === null ? null : clampPages(quranPages) }),
  }
  return surely(`ramadan day ${date} ${Object.keys(change)}`, () => ask(backend.from('ramadan_days').upsert(row)))
}

export const ANSWER_MAX = 4000
export const answerDraftKey = (uid: string, date: string) => `wendlow:faith:draft:answer:${uid}:${date}`

export type RamadanAnswer = { writtenOn: string; questionId: number; body: string }

export async function loadAnswers(uid: string, from: string, to: string): Promise<Answer<RamadanAnswer[]>> {
  const rows = backend
    .from('ramadan_answers')
    .select('written_on, question_id, body')
    .eq('user_id', uid)
    .gte('written_on', from)
    .lte('written_on', to)
    .order('written_on')
  return mapAnswer(await ask(rows), (found) =>
    found.map(({ written_on, question_id, body }) => ({ writtenOn: written_on, questionId: question_id, body })),
  )
}

type AnswerWords = Partial<Omit<RamadanAnswer, 'writtenOn'>>
const answerRow = ({ questionId, body }: AnswerWords) => ({ question_id: questionId, body: body?.trim() })

/** Saves an answer over the words that were `seen` there. Without words it goes. */
export function saveAnswer(
  uid: string,
  { writtenOn, ...words }: RamadanAnswer,
  seen: AnswerWords[],
): Promise<Answer<unknown>> {
  const which = { user_id: uid, written_on: writtenOn }
  if (!words.body.trim()) return deleteSeen('ramadan_answers', which, seen.map(answerRow))
  return writeOver('ramadan_answers', which, answerRow(words), { seen: seen.map(answerRow), anew: {} })
}

// Prayers --------------------------------------------------------------------------------------------------------------

export type PrayerMark = { date: string; prayer: Prayer; state: 'prayed' | 'not_today' }

/** A year of them is more than the server sends at once. */
export async function loadPrayers(uid: string, from: string, to: string): Promise<Answer<PrayerMark[]>> {
  const rows = await askAll((first, last) =>
    backend
      .from('prayer_log')
      .select('on_date, prayer, state')
      .eq('user_id', uid)
      .gte('on_date', from)
      .lte('on_date', to)
      .order('on_date')
      .order('prayer')
      .range(first, last),
  )
  return mapAnswer(rows, (found) =>
    found.map(({ on_date, prayer, state }) => ({ date: on_date, prayer, state }) as PrayerMark),
  )
}

export function setPrayer(
  uid: string,
  date: string,
  prayer: Prayer,
  state: PrayerMark['state'] | null,
): Promise<Answer<unknown>> {
  const mark = { user_id: uid, on_date: date, prayer }
  if (!state) return deleteOne('prayer_log', mark)
  return surely(rowName('prayer_log', mark), () => ask(backend.from('prayer_log').upsert({ ...mark, state })))
}

export type Qaza = { id: string; prayer: QazaPrayer; owedOn: string | null; madeUpAt: string | null; createdAt: string }

export async function loadQaza(uid: string): Promise<Answer<Qaza[]>> {
  const rows = backend
    .from('prayer_qaza')
    .select('id, prayer, owed_on, made_up_at, created_at')
    .eq('user_id', uid)
    .order('created_at', { ascending: false })
    .order('id')
  return mapAnswer(await ask(rows), (found) =>
    found.map(({ id, prayer, owed_on, made_up_at, created_at }) => ({
      id,
      prayer: prayer as QazaPrayer,
      owedOn: owed_on,
      madeUpAt: made_up_at,
      createdAt: created_at,
    })),
  )
}

export const addQaza = (
  uid: string,
  { id, prayer, owedOn, madeUpAt = null }: Pick<Qaza, 'id' | 'prayer' | 'owedOn'> & Partial<Qaza>,
): Promise<Answer<unknown>> =>
  addOnce('prayer_qaza', { id, user_id: uid, prayer, owed_on: owedOn, ...(madeUpAt && { made_up_at: madeUpAt }) })

export const setQazaMadeUp = (id: string, isMadeUp: boolean): Promise<Answer<unknown>> =>
  updateOne('prayer_qaza', id, { made_up_at: isMadeUp ? new Date().toISOString() : null })

export const deleteQaza = (id: string): Promise<Answer<unknown>> => deleteOne('prayer_qaza', id)

// All of it ------------------------------------------------------------------------------------------------------------

const RAMADAN_TABLES = ['ramadan_answers', 'ramadan_days', 'ramadan_years'] as const
const PRAYER_TABLES = ['prayer_log', 'prayer_qaza'] as const

/** Deletes every note of Ramadan, or of prayers. The settings stay. */
export async function deleteNotes(uid: string, of: 'ramadan' | 'prayers'): Promise<Answer<unknown>> {
  for (const table of of === 'ramadan' ? RAMADAN_TABLES : PRAYER_TABLES) {
    const answer = await surely(`all of ${table}`, () => ask(backend.from(table).delete().eq('user_id', uid)))
    if (answer.state !== 'ready') return answer
  }
  // The phone's own copies tell of them as well.
  await Promise.all([forgetDayCopies(uid), ...['prayers:', 'qaza'].map((copies) => forgetCopiesOf(uid, copies))])
  if (of === 'ramadan') {
    // What was typed and not saved; among the copies is also which evenings were skipped.
    const keys = (await store.keys('wendlow:faith:draft:').catch(() => [])).filter(
      (key) => key.includes(uid) && !key.includes(':qaza:'),
    )
    await Promise.all([...keys.map((key) => clearDraft(key)), forgetCopiesOf(uid, 'ramadan:')])
  }
  return { state: 'ready', value: null }
}
