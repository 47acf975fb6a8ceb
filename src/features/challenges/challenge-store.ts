import { wordsOrNull } from '@/core/cut-text'
import { type Answer, ask, isShutOut, mapAnswer } from '@/core/data/answer'
import { backend } from '@/core/data/backend'
import { changed } from '@/core/data/changed'
import { surely } from '@/core/data/last-press'
import { type Failure, isMissing as isMissingHere, noteOnce } from '@/core/data/missing'
import { loadPeople, type Person } from '@/core/data/people'
import { writeOver } from '@/core/data/write-over'
import { addOnce, deleteOne, rowName, updateOne } from '@/core/data/writes'
import { shiftDay } from '@/core/days'
import { isId } from '@/core/ids'
import {
  type Challenge,
  type ChallengeBoard,
  type ChallengeDraft,
  type ChallengeRow,
  type DaySession,
  endsOnFor,
  MAX_NOTE,
  phaseOf,
  toChallenge,
} from './challenge-rules'

/** What the person logged on a day. */
export type DayLog = { amount: number; note: string | null }

/** `private`: kept off the list of who was there. */
export type ChallengeMembership = { private: boolean; leftAt: string | null }

export type MyChallenge = Challenge & { membership: ChallengeMembership; todayLog: DayLog | null }
export type CircleChallenge = { challenge: Challenge; joined: boolean }

/** A challenge with what the person has to do with it. */
export type ChallengePage = {
  challenge: Challenge
  /** Null: they never took part. */
  membership: ChallengeMembership | null
  todayLog: DayLog | null
  /** Whom they cheered today, and who cheered them. */
  sentTo: string[]
  cheeredBy: string[]
}

const COLUMNS =
  'id, circle_id, created_by, title, kind, unit, target, starts_on, ends_on, archived_at, circles(name)' as const
/** Whoever has left a circle still reads what its challenges were, but they aren't offered to them. */
const IN_CIRCLES =
  'id, circle_id, created_by, title, kind, unit, target, starts_on, ends_on, archived_at, circles!inner(name)' as const
/** An ended challenge stays in one's lists for a week. */
const STAYS_DAYS = 7

/** A server without challenges hides them. Whatever else fails can be tried again. */
function isMissing(error: Failure): boolean {
  const missing = isMissingHere(error)
  if (missing) noteOnce('challenges', '[growth] challenges are not in the database yet, they stay hidden')
  return missing
}

type Logs = { amount: number | string; note?: string | null }[]
type Members = { private: boolean; left_at: string | null }[]

const toLog = (logs: Logs): DayLog | null =>
  logs[0] ? { amount: Number(logs[0].amount) || 0, note: logs[0].note ?? null } : null
const toMembership = (members: Members): ChallengeMembership | null =>
  members[0] ? { private: members[0].private, leftAt: members[0].left_at } : null

// Loading ----------------------------------------------------------------------------------------------------------

/** Those in which the person takes part, with what they logged today: ended ones last, each group by its last day. */
export async function loadMyChallenges(uid: string, today: string): Promise<Answer<MyChallenge[]>> {
  const rows = backend
    .from('challenge_members')
    .select(`private, left_at, challenges!inner(${COLUMNS}, challenge_logs(amount, note))`)
    .eq('user_id', uid)
    .is('left_at', null)
    .is('challenges.archived_at', null)
    .gte('challenges.ends_on', shiftDay(today, -STAYS_DAYS))
    .eq('challenges.challenge_logs.local_date', today)
    .order('created_at')
  return mapAnswer(await ask(rows, isMissing), (found) =>
    found
      .map(({ challenges: row, ...member }) => ({
        ...toChallenge(row),
        membership: { private: member.private, leftAt: member.left_at },
        todayLog: toLog(row.challenge_logs),
      }))
      .sort((a, b) => {
        const ended = (one: Challenge) => Number(phaseOf(one, today) === 'ended')
        return ended(a) - ended(b) || (a.endsOn < b.endsOn ? -1 : Number(a.endsOn > b.endsOn))
      }),
  )
}

/** Null: there is no such challenge, or none that the person may look at. */
export async function loadChallenge(id: string, uid: string, today: string): Promise<Answer<ChallengePage | null>> {
  if (!isId(id)) return { state: 'ready', value: null }
  const row = backend
    .from('challenges')
    .select(
      `${COLUMNS}, challenge_members(private, left_at), challenge_logs(amount, note), cheers(from_id, to_id, created_at)`,
    )
    .eq('id', id)
    .eq('challenge_members.user_id', uid)
    .eq('challenge_logs.user_id', uid)
    .eq('challenge_logs.local_date', today)
    .eq('cheers.local_date', today)
    .order('created_at', { referencedTable: 'cheers' })
    .maybeSingle()
  return mapAnswer(await ask(row, isMissing), (found) =>
    found && (found.circle_id === null || found.circles)
      ? {
          challenge: toChallenge(found),
          membership: toMembership(found.challenge_members),
          todayLog: toLog(found.challenge_logs),
          sentTo: found.cheers.filter(({ from_id }) => from_id === uid).map(({ to_id }) => to_id),
          cheeredBy: found.cheers.filter(({ to_id }) => to_id === uid).map(({ from_id }) => from_id),
        }
      : null,
  )
}

/** The boards of these challenges by their ids. */
export async function loadBoards(
  ids: readonly string[],
  today: string,
): Promise<Answer<Record<string, ChallengeBoard>>> {
  if (ids.length === 0) return { state: 'ready', value: {} }
  const boards = await ask(backend.rpc('challenge_boards', { _ids: [...ids], _today: today }), isMissing)
  return mapAnswer(boards, (rows) =>
    Object.fromEntries(
      rows.map((row) => [
        row.id,
        {
          total: Number(row.total) || 0,
          target: Number(row.target) || 0,
          hereToday: row.here_today ?? [],
          myTotal: Number(row.my_total) || 0,
          myDays: row.my_days,
        },
      ]),
    ),
  )
}

export type WithBoards<T> = {
  rows: T[]
  boards: Record<string, ChallengeBoard>
  /** A list is shown without its boards too. */
  incomplete: boolean
}

/** A list of challenges with how far each has come. */
export async function withBoards<T>(
  list: Promise<Answer<T[]>>,
  idOf: (one: T) => string,
  today: string,
): Promise<Answer<WithBoards<T>>> {
  const found = await list
  if (found.state !== 'ready') return found
  const boards = await loadBoards(found.value.map(idOf), today)
  const known = boards.state === 'ready' ? boards.value : {}
  return { state: 'ready', value: { rows: found.value, boards: known, incomplete: boards.state !== 'ready' } }
}

/** Of an answer without its boards the phone keeps no copy: the one from before tells more. */
export const keepsWhole = (answer: Answer<{ incomplete: boolean } | null>): boolean | 'earlier' =>
  answer.state !== 'ready' || answer.value?.incomplete ? 'earlier' : answer.value !== null

export type ChallengeView = ChallengePage & {
  /** On which it was loaded. */
  day: string
  board: ChallengeBoard | null
  people: Record<string, Person>
  /** Its board or the people's names couldn't be loaded. */
  incomplete: boolean
}

/** A challenge's page: how far it has come, and who was there today. */
export async function loadChallengeView(id: string, uid: string, today: string): Promise<Answer<ChallengeView | null>> {
  const [page, boards] = await Promise.all([loadChallenge(id, uid, today), loadBoards([id], today)])
  if (page.state !== 'ready') return page
  if (page.value === null) return { state: 'ready', value: null }
  const board = (boards.state === 'ready' && boards.value[id]) || null
  // Whoever logs is listed at once.
  const me = page.value.challenge.circleId ? [uid] : []
  const people = await loadPeople([...me, ...(board?.hereToday ?? []), ...page.value.cheeredBy])
  return {
    state: 'ready',
    value: {
      ...page.value,
      day: today,
      board,
      people: Object.fromEntries(people ?? []),
      incomplete: !board || !people,
    },
  }
}

/** The phone's copy may be of an earlier day: what was logged and cheered then isn't of today. */
export const asOf = (view: ChallengeView, today: string): ChallengeView =>
  view.day === today
    ? view
    : {
        ...view,
        day: today,
        todayLog: null,
        sentTo: [],
        cheeredBy: [],
        board: view.board && { ...view.board, hereToday: null },
      }

const runningInCircles = (uid: string, today: string) =>
  backend
    .from('challenges')
    .select(`${IN_CIRCLES}, challenge_members(left_at)`)
    .is('archived_at', null)
    .gte('ends_on', today)
    .eq('challenge_members.user_id', uid)

type CircleRow = ChallengeRow & { challenge_members: { left_at: string | null }[] }
const toCircleChallenge = (row: CircleRow): CircleChallenge => ({
  challenge: toChallenge(row),
  joined: row.challenge_members.some(({ left_at }) => left_at === null),
})

/** A circle's challenges that haven't ended, the latest start first. */
export async function loadCircleChallenges(
  circleId: string,
  uid: string,
  today: string,
): Promise<Answer<CircleChallenge[]>> {
  const rows = runningInCircles(uid, today)
    .eq('circle_id', circleId)
    .order('starts_on', { ascending: false })
    .order('created_at')
    .limit(10)
  return mapAnswer(await ask(rows, isMissing), (found) => found.map(toCircleChallenge))
}

/** Challenges of the person's circles in which they don't take part, the soonest end first. */
export async function loadOpenCircleChallenges(uid: string, today: string, max = 10): Promise<Answer<Challenge[]>> {
  const rows = runningInCircles(uid, today).not('circle_id', 'is', null).order('ends_on').order('created_at').limit(30)
  return mapAnswer(await ask(rows, isMissing), (found) =>
    found
      .map(toCircleChallenge)
      .filter(({ joined }) => !joined)
      .slice(0, max)
      .map(({ challenge }) => challenge),
  )
}

/** What the person logged on a day, perhaps on another phone a minute ago. */
export const loadLog = async (id: string, uid: string, day: string): Promise<Answer<DayLog | null>> => {
  const logs = backend.from('challenge_logs').select('amount, note')
  return mapAnswer(await ask(logs.match({ ...member(id, uid), local_date: day }), isMissing), toLog)
}

/** What the person has done today, for the offer of an amount. Without an answer there is none. */
export async function loadActivityToday(uid: string, day: string): Promise<DaySession[]> {
  const sessions = backend.from('activity_sessions').select('kind, distance_m, duration_s')
  const answer = await ask(sessions.eq('user_id', uid).eq('local_date', day))
  return answer.state === 'ready' ? answer.value : []
}

// Writing ----------------------------------------------------------------------------------------------------------

/**
 * Starts a challenge, in which its maker takes part from then on, and answers its id. One that runs never changes: corrected
 * after a lost answer, the first one is put away.
 */
export async function createChallenge(draft: ChallengeDraft): Promise<Answer<string>> {
  const row = {
    id: draft.id,
    circle_id: draft.circleId,
    created_by: draft.uid,
    title: draft.title.trim(),
    kind: draft.kind,
    unit: draft.kind === 'amount' ? (draft.unit ?? '').trim() : null,
    target: draft.target ?? 0,
    starts_on: draft.startsOn,
    ends_on: endsOnFor(draft.startsOn, draft.days),
  }
  const made = await addOnce('challenges', row, {
    tells: ['circle_id', 'title', 'kind', 'unit', 'target', 'starts_on', 'ends_on'],
    withdraw: archiveChallenge,
    back: ['id'],
    isMissing,
  })
  if (made.state !== 'ready') return made
  changed('challenge_members')
  return { state: 'ready', value: made.value.id }
}

export const archiveChallenge = (id: string) =>
  updateOne('challenges', id, { archived_at: new Date().toISOString() }, { isMissing })

const member = (challengeId: string, uid: string) => ({ challenge_id: challengeId, user_id: uid })

/** Takes part, also again after leaving. Whoever was kept off the list stays off it, unless the press says otherwise. */
export function joinChallenge(challengeId: string, uid: string, isPrivate?: boolean) {
  const mine = member(challengeId, uid)
  const row = { ...mine, private: isPrivate, left_at: null }
  return surely(rowName('challenge_members', mine), () =>
    ask(backend.from('challenge_members').upsert(row, { onConflict: 'challenge_id,user_id' }), isMissing),
  )
}

function changeMembership(challengeId: string, uid: string, words: { left_at: string } | { private: boolean }) {
  const mine = member(challengeId, uid)
  return surely(rowName('challenge_members', mine), () => updateOne('challenge_members', mine, words, { isMissing }))
}

/** What was logged stays in the total. */
export const leaveChallenge = (challengeId: string, uid: string) =>
  changeMembership(challengeId, uid, { left_at: new Date().toISOString() })

export const setChallengePrivate = (challengeId: string, uid: string, isPrivate: boolean) =>
  changeMembership(challengeId, uid, { private: isPrivate })

type Log = { amount?: number | null; note?: string | null }

const logColumns = ({ amount, note }: Log) => ({ amount: amount as number, note: wordsOrNull(note, MAX_NOTE) })

/** One entry a day. Saved again, it goes over the one that the person has `seen`. */
export async function saveLog(
  { id, uid, date }: { id: string; uid: string; date: string },
  log: Log,
  seen: Log[],
): Promise<Answer<unknown>> {
  const saved = await writeOver('challenge_logs', { ...member(id, uid), local_date: date }, logColumns(log), {
    seen: seen.map(logColumns),
    anew: {},
    isMissing,
  })
  // It was put away, or they were removed from its circle: the page says so.
  if (isShutOut(saved)) changed('challenges')
  return saved
}

export const deleteLog = (challengeId: string, uid: string, day: string) =>
  deleteOne('challenge_logs', { ...member(challengeId, uid), local_date: day }, { isMissing })

export type CheerResult = 'cheered' | 'already' | 'not_allowed' | 'failed'

export async function sendCheer(to: string, challengeId: string, today: string): Promise<CheerResult> {
  const answer = await surely(`cheer ${to} ${challengeId}`, () =>
    ask(backend.rpc('cheer', { _to: to, _challenge: challengeId, _today: today }), isMissing),
  )
  const word = answer.state === 'ready' ? answer.value : null
  if (word !== 'cheered' && word !== 'already' && word !== 'not_allowed') return 'failed'
  changed('cheers')
  return word
}
