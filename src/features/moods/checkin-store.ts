import { cutText } from '@/core/cut-text'
import { type Answer, failed, mapAnswer } from '@/core/data/answer'
import { backend } from '@/core/data/backend'
import { noteSent } from '@/core/data/just-sent'
import { surely } from '@/core/data/last-press'
import { CLASH, merged } from '@/core/data/merged'
import { isMissing } from '@/core/data/missing'
import { type OutboxItem, type OutboxSender, outboxOf, queueWrite } from '@/core/data/outbox'
import { changeFrom } from '@/core/data/write-over'
import { addOnce, deleteOne } from '@/core/data/writes'
import { DAY_MS, isoDay, shiftDay } from '@/core/days'
import { uuidv4 } from '@/core/ids'
import type { Energy, Mood } from './mood-rules'

export const MAX_TAGS = 6
export const MAX_TAG_LEN = 24
export const MAX_NOTE = 280

export const CHECKIN_TAGS = [
  'Work',
  'Study',
  'Family',
  'Friends',
  'Partner',
  'Health',
  'Sleep',
  'Money',
  'Faith',
  'Weather',
  'Food',
  'Alone',
]

export const ENERGY_LABEL: Record<Energy, string> = { 1: 'Low energy', 2: 'Steady', 3: 'High energy' }

/** How somebody felt at one moment. Private: nothing here is ever shared. */
export type CheckinRow = {
  id: string
  local_date: string
  at: string
  /** One of `MOODS`, or a newer app's word. */
  mood: string
  energy: Energy | null
  tags: string[]
  note: string | null
  source: string
}

/** What may be said about a mood. */
export type CheckinWords = { energy: Energy | null; tags: string[]; note: string }
export type CheckinInput = CheckinWords & { mood: Mood; source: string }

/** Not available: the server has no check-ins, and the feature hides. */
export type CheckinList = { available: boolean; rows: CheckinRow[]; error?: boolean }

/** When it was said, on the person's own calendar: a flight later the phone makes another day of the same moment. */
type Said = {
  at?: string
  day?: string
  /** What it said before and may have been sent. */
  tried?: CheckinInput[]
}
export type QueuedCheckin = OutboxItem<{ id: string; input: CheckinInput } & Said>

const COLUMNS = ['id', 'local_date', 'at', 'mood', 'energy', 'tags', 'note', 'source'] as const
const SELECTED = 'id, local_date, at, mood, energy, tags, note, source'
/** A save that is tried again within the hour is still the same one, also when its words have changed. */
const SAME_TRY_MS = 3_600_000
const MOST_BETWEEN = 2000
const MOST_RECENT = 50

type StoredRow = Omit<CheckinRow, 'energy'> & { energy: number | null }

/** The server writes instants in a form of its own; with one form, the later is the greater text. */
const rowOf = (stored: StoredRow): CheckinRow => ({
  ...stored,
  at: new Date(stored.at).toISOString(),
  energy: stored.energy as Energy | null,
})

/** Its words are cut to a length in which no sign is left halved. */
function makeRow(
  id: string,
  input: Omit<CheckinInput, 'mood'> & { mood: string },
  at = new Date(),
  day = isoDay(at),
): CheckinRow {
  const tags = input.tags.map((tag) => cutText(tag.trim(), MAX_TAG_LEN)).filter(Boolean)
  return {
    id,
    local_date: day,
    at: at.toISOString(),
    mood: input.mood,
    energy: input.energy,
    tags: tags.slice(0, MAX_TAGS),
    note: cutText(input.note.trim(), MAX_NOTE) || null,
    source: input.source,
  }
}

/**
 * Saves a check-in. With the id of an earlier try whose answer got lost it ends as that same check-in, never as a
 * second one.
 */
export async function addCheckin(
  uid: string,
  input: CheckinInput,
  id = uuidv4(),
  at?: Date,
  day?: string,
): Promise<Answer<CheckinRow>> {
  const row = makeRow(id, input, at, day)
  const added = await addOnce(
    'mood_checkins',
    { ...row, user_id: uid },
    {
      isOurs: (stored) => isSameTry(rowOf(stored), row),
      tells: ['mood', 'energy', 'tags', 'note'],
      back: COLUMNS,
    },
  )
  return mapAnswer(added, rowOf)
}

/** Within the hour also when its words have changed; later only with the same words. */
const isSameTry = (stored: CheckinRow, row: CheckinRow) =>
  sameCheckin(stored, row) ||
  (stored.mood === row.mood && Math.abs(Date.parse(row.at) - Date.parse(stored.at)) < SAME_TRY_MS)

/** A send that waited over midnight may have stored the day before. */
const sameCheckin = (stored: CheckinRow, row: CheckinRow) =>
  stored.mood === row.mood &&
  [row.local_date, shiftDay(row.local_date, -1)].includes(stored.local_date) &&
  stored.note === row.note &&
  stored.energy === row.energy &&
  stored.tags.join('\n') === row.tags.join('\n')

/**
 * Changes what was said about a mood, never the mood or its time. `saved` is the check-in as the form began with it, and `tried`
 * are notes that were sent since without an answer. What another phone has said meanwhile stays, with these words below it.
 */
export async function updateCheckin(
  uid: string,
  saved: CheckinRow,
  words: CheckinWords,
  tried: readonly string[] = [],
): Promise<Answer<CheckinRow>> {
  const queued = await waitingFor(uid, saved.id)
  if (queued) {
    const before = [...(queued.tried ?? []), queued.input]
    return queueCheckin(uid, { ...queued.input, ...words }, saved.id, { ...queued, tried: before })
  }
  const row = makeRow(saved.id, { ...words, mood: saved.mood, source: saved.source })
  return writeWords(uid, row, [saved, ...tried.map((note) => ({ ...saved, note }))])
}

type Spoken = Pick<StoredRow, 'energy' | 'tags' | 'note'>
const UNSPOKEN: Spoken = { energy: null, tags: [], note: null }

/** Writes what is said of a mood over what was `known` to stand there. */
async function writeWords(
  uid: string,
  { id, energy, tags, note }: CheckinRow,
  known: readonly Spoken[],
): Promise<Answer<CheckinRow>> {
  const of = <K extends keyof Spoken>(part: K) => known.map((one) => one[part])
  const next = (stored: Spoken): Spoken => {
    const level = merged(energy, of('energy'), stored.energy)
    const notes = merged(note, of('note'), stored.note)
    return {
      energy: level === CLASH ? energy : (level as Energy | null),
      tags: (merged(tags, of('tags'), stored.tags) as string[]).slice(0, MAX_TAGS),
      note: notes === CLASH ? below(stored.note, note) : (notes as string | null),
    }
  }
  const write = () =>
    changeFrom('mood_checkins', { id, user_id: uid }, ['energy', 'tags', 'note'], next, { back: COLUMNS })
  return mapAnswer(await surely(`checkin ${id}`, write), rowOf)
}

/** Sent twice, a note stands there once. */
const below = (theirs: string | null, mine: string | null) =>
  theirs?.endsWith(`\n${mine}`) ? theirs : [theirs, mine].filter(Boolean).join('\n')

export const deleteCheckin = (id: string) => deleteOne('mood_checkins', id)

const TAKEN_BACK = 'checkin_unsend'

/**
 * What was tapped by mistake. It may be on its way, or have arrived though nobody heard of it: its deletion goes out after it,
 * and waits for a connection where there is none.
 */
export async function takeBackCheckin(uid: string, id: string): Promise<Answer<unknown>> {
  const isKept = await queueWrite(uid, TAKEN_BACK, id, null, { insteadOf: 'checkin', tells: 'never' })
  return isKept ? { state: 'ready', value: true } : deleteCheckin(id)
}

/** Deletes what was taken back. Nothing there: it never arrived. */
export const sendTakenBack: OutboxSender = async (uid, item) => {
  const gone = await deleteCheckin(item.key)
  if (gone.state !== 'failed') {
    noteSent(uid, item)
    return { status: 'sent' }
  }
  return { status: gone.why === 'offline' ? 'offline' : 'retry' }
}

/** Without those whose deletion is on its way. */
export function withoutTakenBack<R extends { id: string }>(rows: readonly R[], items: readonly OutboxItem[]): R[] {
  const gone = new Set(items.flatMap(({ kind, key }) => (kind === TAKEN_BACK ? key : [])))
  return rows.filter(({ id }) => !gone.has(id))
}

async function waitingFor(uid: string, id: string): Promise<QueuedCheckin['data'] | null> {
  const item = (await outboxOf(uid)).find(({ kind, key }) => kind === 'checkin' && key === id)
  return (item as QueuedCheckin | undefined)?.data ?? null
}

const mine = (uid: string) => backend.from('mood_checkins').select(SELECTED).eq('user_id', uid)

type Listed = { data: StoredRow[] | null; error: Parameters<typeof isMissing>[0] }

async function list(uid: string, ask: PromiseLike<Listed>): Promise<CheckinList> {
  try {
    const { data, error } = await ask
    if (isMissing(error)) return { available: false, rows: [] }
    if (error) return { available: true, rows: [], error: true }
    return { available: true, rows: withoutTakenBack((data ?? []).map(rowOf), await outboxOf(uid)) }
  } catch {
    return { available: true, rows: [], error: true }
  }
}

/** A local day's check-ins, oldest first. */
export const listCheckins = (uid: string, day: string): Promise<CheckinList> =>
  list(uid, mine(uid).eq('local_date', day).order('at'))

/** Those of several days, both ends included, oldest first. */
export const checkinsBetween = (uid: string, from: string, to: string): Promise<CheckinList> =>
  list(uid, mine(uid).gte('local_date', from).lte('local_date', to).order('at').limit(MOST_BETWEEN))

/** So long a check-in tells how somebody is. */
export const aDayAgo = (now = Date.now()): string => new Date(now - DAY_MS).toISOString()

/** Those since an instant, newest first. */
export const checkinsSince = (uid: string, since: string): Promise<CheckinList> =>
  list(uid, mine(uid).gte('at', since).order('at', { ascending: false }).limit(MOST_RECENT))

const saidAt = ({ at }: Said) => (at ? new Date(at) : undefined)

/** Keeps a check-in to send it at once, or as soon as there is a connection, and answers it as it will be stored, if the phone could keep it. */
export async function queueCheckin(
  uid: string,
  input: CheckinInput,
  id: string,
  said: Said = {},
): Promise<Answer<CheckinRow>> {
  const row = makeRow(id, input, saidAt(said), said.day)
  const data = { id, at: row.at, day: row.local_date, input, ...(said.tried && { tried: said.tried }) }
  const kept = await queueWrite(uid, 'checkin', id, data, { tells: 'late' })
  return kept ? { state: 'ready', value: row } : failed('offline')
}

/** The check-ins among what waits to be sent. */
export const waitingCheckins = (items: OutboxItem[]): CheckinRow[] =>
  items
    .filter((item): item is QueuedCheckin => item.kind === 'checkin')
    .map(({ data: { id, input, ...said } }) => makeRow(id, input, saidAt(said), said.day))

/** The same over those that are known, each once and the newest first: what was said here last counts. */
export function withWaiting(known: readonly CheckinRow[], items: OutboxItem[]): readonly CheckinRow[] {
  const rows = withoutTakenBack(known, items)
  const waiting = waitingCheckins(items)
  const others = rows.filter(({ id }) => !waiting.some((row) => row.id === id))
  return [...waiting, ...others].sort((a, b) => (a.at < b.at ? 1 : -1))
}

/**
 * Adds one that waited, under the id and time of its first save. It may have arrived long ago, though nobody heard of it: what
 * another phone has said of it since stays.
 */
async function addWaiting(uid: string, { id, input, tried = [], ...said }: QueuedCheckin['data']) {
  const rowFrom = (one: CheckinInput) => makeRow(id, one, saidAt(said), said.day)
  const row = rowFrom(input)
  const added = await addOnce(
    'mood_checkins',
    { ...row, user_id: uid },
    { isOurs: (stored) => isSameTry(rowOf(stored), row), tells: ['mood', 'local_date'], back: COLUMNS },
  )
  if (added.state !== 'ready' || sameCheckin(rowOf(added.value), row)) return added
  return writeWords(uid, { ...row, id: added.value.id }, [UNSPOKEN, ...tried.map(rowFrom)])
}

export const sendCheckin: OutboxSender = async (uid, item: QueuedCheckin) => {
  const sent = await addWaiting(uid, item.data)
  if (sent.state === 'ready') {
    noteSent(uid, item)
    return { status: 'sent' }
  }
  return { status: sent.state === 'failed' && sent.why === 'offline' ? 'offline' : 'retry' }
}

/** The words to offer: the most used first, then the app's own that weren't used yet. */
export function tagsByUse(rows: Pick<CheckinRow, 'tags'>[]): string[] {
  const uses = new Map<string, number>()
  for (const tag of rows.flatMap(({ tags }) => tags ?? [])) uses.set(tag, (uses.get(tag) ?? 0) + 1)
  const used = [...uses].sort(([, a], [, b]) => b - a).map(([tag]) => tag)
  return [...used, ...CHECKIN_TAGS.filter((tag) => !uses.has(tag))]
}

/** Under which the phone keeps what somebody is writing about a mood, and of a check-in that is saved what they change. */
export const checkinDraftKey = (uid: string, saved?: CheckinRow): string =>
  `wendlow:checkin:draft:${uid}${saved ? `:${saved.id}` : ''}`
