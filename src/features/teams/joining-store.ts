import { type Answer, ask, mapAnswer, type Response } from '@/core/data/answer'
import { backend } from '@/core/data/backend'
import { changed } from '@/core/data/changed'
import { surely } from '@/core/data/last-press'
import { withMarks } from '@/core/data/people'
import { deleteOne, rowName } from '@/core/data/writes'
import { dateWords } from '@/core/date-words'
import { createdDay } from '@/core/days'
import { plainLetters } from '@/core/find-words'
import { plainCode } from '@/core/numbers'
import { asCategory, type VisionCategory } from './categories'
import { nameFrom } from './team-rules'

/** An invitation to the person themselves. */
export type MyInvitation = {
  id: string
  visionId: string
  visionTitle: string
  category: VisionCategory
  invitedByName: string
  createdAt: string
  endsAt: string | null
}

/** An invitation that waits for its answer, as whoever leads the goal sees it. */
export type SentInvite = {
  id: string
  userId: string
  username: string
  name: string
  createdAt: string
  endsAt: string | null
}

export type PersonPick = { id: string; username: string; name: string; avatarUrl: string | null }

export type JoinOutcome =
  | { ok: true; visionId: string }
  | { ok: false; reason: 'gone' | 'full' | 'failed' /** The server's words about a failure. */; message?: string }

// Answering --------------------------------------------------------------------------------------------------------

export async function loadMyInvites(): Promise<Answer<MyInvitation[]>> {
  const answer = await ask(backend.rpc('my_team_invites'))
  if (answer.state !== 'ready') return answer
  const value = answer.value.map((row) => ({
    id: row.id,
    visionId: row.vision_id,
    visionTitle: row.vision_title,
    category: asCategory(row.category),
    invitedByName: row.invited_by_name || 'Someone',
    createdAt: row.created_at,
    endsAt: row.ends_at,
  }))
  return { state: 'ready', value }
}

const REASONS: Record<string, 'gone' | 'full'> = { P0002: 'gone', '53400': 'full' }

async function join(by: string, request: () => Response<string | null>): Promise<JoinOutcome> {
  const answer = await surely(by, () => ask(request()))
  // Without an answer they may be in all the same.
  if (answer.state === 'ready' || (answer.state === 'failed' && answer.why === 'offline'))
    changed('team_members', 'team_vision_invites')
  if (answer.state === 'missing') return { ok: false, reason: 'failed' }
  if (answer.state === 'failed') {
    const known = REASONS[answer.code]
    return known ? { ok: false, reason: known } : { ok: false, reason: 'failed', message: answer.message }
  }
  // A wrong code is no error to the server, or it would forget that it was tried.
  return answer.value === null ? { ok: false, reason: 'gone' } : { ok: true, visionId: answer.value }
}

const invitation = (id: string) => rowName('team_vision_invites', { id })

export const acceptInvite = (id: string) =>
  join(invitation(id), () => backend.rpc('accept_team_invite', { _invite_id: id }))
export const joinByCode = (code: string) =>
  join(`team code ${code}`, () => backend.rpc('join_team_vision_by_code', { _code: code }))

export async function declineInvite(id: string): Promise<boolean> {
  const answer = await surely(invitation(id), () => ask(backend.rpc('decline_team_invite', { _invite_id: id })))
  if (answer.state === 'ready') changed('team_vision_invites')
  return answer.state === 'ready'
}

/** A code as the server knows it: "ab-12 cd" is AB12CD. */
export const cleanCode = (text: string): string =>
  plainCode(text)
    .replace(/[^a-z\d]/gi, '')
    .toUpperCase()
    .slice(0, 12)

/** "Ends 3 Mar"; empty for what is no instant. */
export const inviteEndsLine = (endsAt: string, lead = 'Ends'): string =>
  Number.isNaN(Date.parse(endsAt)) ? '' : `${lead} ${dateWords(createdDay(endsAt), 'date')}`

// Inviting ---------------------------------------------------------------------------------------------------------

/** The newest first. Those that have ended are left out. */
export async function loadVisionInvites(visionId: string): Promise<Answer<SentInvite[]>> {
  const read = backend
    .from('team_vision_invites')
    .select(
      'id, invited_user_id, created_at, ends_at, users!team_vision_invites_invited_user_id_fkey(username, display_name)',
    )
    .eq('vision_id', visionId)
    .eq('status', 'pending')
    .gt('ends_at', new Date().toISOString())
    .order('created_at', { ascending: false })
    .limit(50)
  const answer = await ask(read)
  if (answer.state !== 'ready') return answer
  const value = answer.value.map(({ users, ...row }) => ({
    id: row.id,
    userId: row.invited_user_id,
    createdAt: row.created_at,
    endsAt: row.ends_at,
    username: users?.username ?? '',
    name: nameFrom(users, 'Someone'),
  }))
  return { state: 'ready', value }
}

/**
 * "refused": they are in it, said no lately, or can't be asked by this person. "enough": no more today. Asked already counts
 * as sent.
 */
export async function sendInvite(visionId: string, userId: string): Promise<'sent' | 'refused' | 'enough' | 'failed'> {
  const row = { vision_id: visionId, invited_user_id: userId }
  const answer = await surely(rowName('team_vision_invites', row), () =>
    ask(backend.from('team_vision_invites').insert(row)),
  )
  // Without an answer they may be asked all the same.
  if (answer.state === 'failed' && answer.why === 'offline') changed('team_vision_invites')
  if (answer.state === 'ready' || (answer.state === 'failed' && answer.why === 'taken')) return 'sent'
  const why = answer.state === 'failed' ? answer.message : ''
  if (why.includes(':limit_today')) return 'enough'
  return why === 'not allowed' ? 'refused' : 'failed'
}

export async function cancelInvite(id: string): Promise<Answer<boolean>> {
  const taken = await deleteOne('team_vision_invites', id)
  // It was answered meanwhile: the goal's page then shows who came in.
  if (taken.state === 'ready' && !taken.value) changed('team_members')
  return taken
}

/** Null: joining by code is off. */
export async function loadInviteCode(visionId: string): Promise<Answer<string | null>> {
  const answer = await ask(backend.from('team_codes').select('code').eq('vision_id', visionId).maybeSingle())
  return mapAnswer(answer, (value) => value?.code ?? null)
}

const codeOf = (visionId: string) => ({ vision_id: visionId })

/** A new code; the one before ends. Null: there is none. */
export async function makeInviteCode(visionId: string): Promise<string | null> {
  const answer = await surely(rowName('team_codes', codeOf(visionId)), () =>
    ask(backend.rpc('new_team_invite_code', { _vision_id: visionId })),
  )
  if (answer.state === 'ready') changed('team_codes')
  return (answer.state === 'ready' && answer.value) || null
}

export const turnOffInviteCode = (visionId: string) => deleteOne('team_codes', codeOf(visionId))

// People -----------------------------------------------------------------------------------------------------------

type UserRow = { id: string; username: string; display_name: string; avatar_url: string | null }
const toPick = (row: UserRow): PersonPick => ({
  id: row.id,
  username: row.username,
  name: nameFrom(row),
  avatarUrl: row.avatar_url,
})
const PERSON = 'id, username, display_name, avatar_url'

/** What of a typed text can begin a username. */
const usernameIn = (text: string) =>
  plainLetters(plainCode(text))
    .trim()
    .replace(/^@/, '')
    .replace(/[^a-z\d_]/g, '')

/** The first people whose username begins so. Null: they can't be told. */
export async function searchPeople(text: string): Promise<PersonPick[] | null> {
  const name = usernameIn(text)
  if (name.length < 2) return []
  const { data, error } = await withMarks((mark) =>
    backend
      .from('users')
      .select(PERSON + mark)
      .ilike('username', `${name.replaceAll('_', '\\_')}%`)
      .eq('is_seed', false)
      .order('username')
      .limit(12),
  )
  if (error) return null
  return (data as UserRow[]).map(toPick)
}

/** Everybody who shares a circle with the person, by name. Null: they can't be told. */
export async function loadCircleMates(uid: string): Promise<PersonPick[] | null> {
  if (!uid) return null
  // The rows that somebody may read are those of their own circles.
  const read = backend
    .from('circle_members')
    .select(`users!inner(${PERSON})`)
    .neq('user_id', uid)
    .eq('users.is_seed', false)
    .limit(1000)
  const answer = await ask(read)
  if (answer.state !== 'ready') return null
  const mates = new Map(answer.value.map(({ users }) => [users.id, toPick(users)]))
  return [...mates.values()].slice(0, 300).sort((a, b) => a.name.localeCompare(b.name))
}
