import { cutText } from '@/core/cut-text'
import { type Answer, ask, mapAnswer, type Response } from '@/core/data/answer'
import { backend } from '@/core/data/backend'
import { changed } from '@/core/data/changed'
import { surely } from '@/core/data/last-press'
import { noteOnce } from '@/core/data/missing'
import { uuidOf } from '@/core/ids'
import { loadOlderPacts } from './older-server'
import type { LoadedPact, Pact } from './pact'
import { dayAfter, type PactStatus } from './pact-rules'
import {
  type InviteWhy,
  inviteWhy,
  isRestricted,
  type Named,
  type NudgeResult,
  nameOf,
  type PactResult,
  usernameIn,
  why,
} from './pact-words'

/** Somebody asks the person to a pact. */
export type PactInvite = {
  id: string
  streakId: string
  conversationId: string | null
  fromId: string
  fromName: string
  title: string
  action: string
  createdAt: string
}

export type Pacts = {
  /** False on a server of the older kind: a pact can only be logged there. */
  ready: boolean
  pacts: LoadedPact[]
  invites: PactInvite[]
}

// Loading ----------------------------------------------------------------------------------------------------------

/** What `pacts_today` tells of one pact. Lists without anything in them are null. */
export type PactRow = {
  id: string
  title: string
  action: string
  conversation_id: string | null
  created_by: string | null
  start_date: string
  current_count: number
  best_count: number
  broken_at: string | null
  members: string[]
  people: ({ id: string } & Named)[] | null
  /** The newest first. */
  asks: { from: string; to: string; status: 'pending' | 'accepted' | 'declined' }[] | null
  /** A letter a day since `from`: "d" done, "s" skipped. */
  days: { id: string; from: string; days: string; reasons: Record<string, string> | null }[] | null
  freezes: { date: string; usedBy: string | null }[] | null
  away: { userId: string; from: string; until: string }[] | null
}

const LETTERS: Record<string, PactStatus | undefined> = { d: 'done', s: 'skipped' }

export function toPact(row: PactRow, viewerId: string): LoadedPact {
  const people = row.people ?? []
  const asks = row.asks ?? []
  const days = row.days ?? []
  const names = Object.fromEntries(people.map((person) => [person.id, nameOf(person)]))
  const others = row.members.filter((id) => id !== viewerId)
  const sent = asks.filter(({ from }) => from === viewerId)
  const ask = sent.find(({ status }) => status === 'pending') ?? sent.find(({ status }) => status === 'declined')
  const accepted = asks.find(({ status }) => status === 'accepted')
  const former = accepted
    ? accepted.from === viewerId
      ? accepted.to
      : accepted.from
    : days.find(({ id }) => id !== viewerId)?.id
  const partnerId = others[0] ?? ask?.to ?? former ?? null
  return {
    id: row.id,
    title: row.title,
    action: row.action,
    conversationId: row.conversation_id,
    createdBy: row.created_by,
    startDate: row.start_date,
    members: row.members,
    partnerId,
    partnerName: (partnerId && names[partnerId]) || 'Someone',
    partnerUsername: people.find(({ id }) => id === partnerId)?.username ?? null,
    partners: others.map((id) => names[id] ?? 'Someone'),
    names,
    stage: others.length > 0 ? 'active' : ask ? (ask.status === 'pending' ? 'waiting' : 'declined') : 'alone',
    // Of a partner who left Wendlow only the run is left.
    hadPartner: others.length > 0 || former !== undefined || row.best_count > 0,
    askedName: ask ? (names[ask.to] ?? 'Someone') : null,
    ready: true,
    input: {
      members: row.members,
      startDate: row.start_date,
      logs: days.flatMap(({ id, from, days: letters, reasons }) => {
        let date = from
        return Array.from(letters, (letter) => {
          const [day, status] = [date, LETTERS[letter]]
          date = dayAfter(date)
          return status ? [{ userId: id, date: day, status, reason: reasons?.[day] ?? null }] : []
        }).flat()
      }),
      freezes: row.freezes ?? [],
      away: row.away ?? [],
    },
    doneToday: [],
    brokenAt: row.broken_at,
    memberCount: row.members.length,
    storedRun: row.current_count,
    storedBest: row.best_count,
    // With a letter a day it is written and read in an instant, also after years.
    toJSON: () => row,
  }
}

/** A pact as it was loaded, or as the phone has kept it. */
export const wholePact = (kept: LoadedPact | PactRow, viewerId: string): LoadedPact =>
  'asks' in kept ? toPact(kept, viewerId) : kept

/** Whether the server has pacts that begin with an ask; once it had, it is no longer asked. */
let seen = false

/** The person's pacts, and what they are asked to join: all of them, or those of one direct chat. */
export async function loadPacts(uid: string, today: string, conversationId?: string): Promise<Answer<Pacts>> {
  const pacts = backend
    .rpc('pacts_today', { _today: today, _conversation: conversationId ?? null })
    .returns<PactRow[]>()
  const asks = backend
    .from('mutual_streak_invites')
    .select(
      'id, streak_id, created_at, mutual_streaks!inner(title, action, conversation_id), users!from_user_id(id, display_name, username)',
    )
    .eq('to_user_id', uid)
    .eq('status', 'pending')
    .order('created_at', { ascending: false })
  const [mine, asked] = await Promise.all([ask(pacts), ask(asks)])
  if (mine.state === 'missing' || asked.state === 'missing') {
    noteOnce('pacts', '[growth] pact invites are not in the database yet, streaks keep their older behaviour')
    const pacts = await loadOlderPacts(uid, today)
    return mapAnswer(pacts, (value) => ({ ready: false, pacts: value, invites: [] }))
  }
  if (mine.state !== 'ready') return mine
  if (asked.state !== 'ready') return asked
  seen = true
  const invites = asked.value.map(toInvite).filter((one) => !conversationId || one.conversationId === conversationId)
  return { state: 'ready', value: { ready: true, pacts: mine.value.map((row) => toPact(row, uid)), invites } }
}

type InviteRow = {
  id: string
  streak_id: string
  created_at: string
  mutual_streaks: { title: string; action: string; conversation_id: string | null }
  users: ({ id: string } & Named) | null
}

const toInvite = ({ id, streak_id, created_at, mutual_streaks: pact, users: from }: InviteRow): PactInvite => ({
  id,
  streakId: streak_id,
  conversationId: pact.conversation_id,
  fromId: from?.id ?? '',
  fromName: nameOf(from),
  title: pact.title,
  action: pact.action,
  createdAt: created_at,
})

/** Those of one direct chat. Most chats have none: until pacts were read once, a failure isn't worth a word there. */
export async function loadChatPacts(uid: string, today: string, conversationId: string): Promise<Answer<Pacts>> {
  const answer = await loadPacts(uid, today, conversationId)
  return answer.state === 'failed' && !seen ? { state: 'missing' } : answer
}

export async function pactsAvailable(): Promise<boolean> {
  if (!seen) seen = (await ask(backend.from('mutual_streak_invites').select('id').limit(1))).state === 'ready'
  return seen
}

// Writing ----------------------------------------------------------------------------------------------------------

/** The words by which the server's refusals are known stand in their hint. */
const withHint = <T>(request: Response<T>): Response<T> =>
  request.then((answer) =>
    answer.error?.hint?.startsWith('pact_')
      ? { ...answer, error: Object.assign(answer.error, { message: answer.error.hint }) }
      : answer,
  )

/** Says the same when it is sent twice. `done` are refusals that say that what was wanted is so already. */
async function write(id: string, send: () => Response<unknown>, ...done: string[]): Promise<PactResult> {
  const answer = await surely(`pact ${id}`, () => ask(withHint(send())))
  const message = answer.state === 'failed' ? answer.message : ''
  if (answer.state !== 'ready' && !done.includes(message)) {
    const refusal = why(message)
    // The partner has left meanwhile, or they themselves on another phone: the page says so.
    if (refusal === 'waiting' || refusal === 'gone') changed('mutual_streaks')
    return { ok: false, why: refusal }
  }
  changed('mutual_streaks', 'mutual_streak_logs')
  return { ok: true }
}

/** "done" or "skipped" for today. A reason goes to the partner. */
export const logPactDay = (pactId: string, status: PactStatus, reason: string | null, today: string) =>
  write(pactId, () =>
    backend.rpc('log_pact_day', {
      _streak_id: pactId,
      _status: status,
      _reason: (status === 'skipped' && cutText(reason?.trim() ?? '', 200)) || null,
      _today: today,
    }),
  )

export const clearPactDay = (pactId: string, today: string) =>
  write(pactId, () => backend.rpc('clear_pact_day', { _streak_id: pactId, _today: today }), 'pact_nothing_to_clear')

/** Covers yesterday. */
export const spendPactFreeze = (pactId: string, today: string) =>
  write(pactId, () => backend.rpc('use_pact_freeze', { _streak_id: pactId, _today: today }))

/** Away from today until a day, which is one of them. */
export const setPactAway = (pactId: string, until: string, today: string) =>
  write(pactId, () => backend.rpc('set_pact_away', { _streak_id: pactId, _until: until, _today: today }))

export const endPactAway = (pactId: string, today: string) =>
  write(pactId, () => backend.rpc('end_pact_away', { _streak_id: pactId, _today: today }), 'pact_not_away')

/** Leaves a pact, or takes back one that waits. */
export const leavePact = (pactId: string) =>
  write(pactId, () => backend.rpc('leave_pact', { _streak_id: pactId }), 'pact_not_member')

export const answerInvite = (inviteId: string, accept: boolean, today: string) =>
  write(inviteId, () =>
    accept
      ? backend.rpc('accept_pact_invite', { _invite_id: inviteId, _today: today })
      : backend.rpc('decline_pact_invite', { _invite_id: inviteId }),
  )

/** Asks somebody to a new pact, by their username or in a direct chat. */
export async function invitePact(asked: {
  /** The same at every try: another one is another ask. */
  id: string
  title: string
  action: string
  username: string | null
  conversationId: string | null
  today: string
}): Promise<{ ok: true; id: string | null } | { ok: false; why: InviteWhy }> {
  const username = usernameIn(asked.username ?? '')?.toLowerCase() ?? null
  const words = {
    _title: asked.title.trim(),
    _action: asked.action.trim(),
    _username: username,
    _conversation_id: asked.conversationId,
    _today: asked.today,
  }
  const send = (_id: string) => ask(withHint(backend.rpc('invite_to_pact', { ...words, _id })))
  let answer = await send(asked.id)
  // Where the form has asked somebody else before, and that answer got lost, this is another pact.
  if (answer.state === 'failed' && (answer.why === 'taken' || answer.message === 'pact_already_asked'))
    answer = await send(uuidOf(`${asked.id} ${username ?? asked.conversationId}`))
  if (answer.state === 'missing') return { ok: false, why: 'missing' }
  if (answer.state === 'failed') {
    const why = inviteWhy(answer.message, username !== null)
    // The answer to an earlier press may have got lost: the list doesn't show that ask yet.
    if (why === 'already') changed('mutual_streaks')
    return { ok: false, why }
  }
  changed('mutual_streaks')
  return { ok: true, id: typeof answer.value === 'string' ? answer.value : null }
}

let nudgeMissing = false
const NUDGES: readonly unknown[] = ['sent', 'already', 'answered', 'away', 'quiet', 'waiting']

export async function nudgePact(pactId: string, today: string): Promise<NudgeResult> {
  if (nudgeMissing) return 'missing'
  const answer = await surely(`nudge ${pactId}`, () =>
    ask(backend.rpc('nudge_pact_partner', { _streak_id: pactId, _today: today })),
  )
  if (answer.state === 'ready') return NUDGES.includes(answer.value) ? (answer.value as NudgeResult) : 'failed'
  if (answer.state === 'failed') return isRestricted(answer.message) ? 'restricted' : 'failed'
  nudgeMissing = true
  noteOnce('pact-nudge', '[growth] the pact nudge is not in the database yet, Nudge opens the chat')
  return 'missing'
}

/** Lets the server count anew where it has another run than the days tell. The screens show their own. */
export async function syncStoredRun(
  { id, ready, stage, storedRun, run }: Pick<Pact, 'id' | 'ready' | 'stage' | 'storedRun' | 'run'>,
  today: string,
): Promise<void> {
  if (!ready || stage !== 'active' || storedRun === run) return
  const answer = await ask(backend.rpc('recompute_mutual_streak', { _streak_id: id, _today: today }))
  if (answer.state !== 'ready') {
    noteOnce(`pact-sync:${id}`, "[growth] a pact's stored count could not be refreshed; the screen uses its own")
  }
}
