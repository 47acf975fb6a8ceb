import { type Answer, ask, mapAnswer } from '@/core/data/answer'
import { backend } from '@/core/data/backend'
import { changed } from '@/core/data/changed'
import { isMissing } from '@/core/data/missing-day'
import { isId } from '@/core/ids'
import { textMark } from '@/core/text-mark'
import type { Visibility } from './writing-rules'

export type Piece = {
  id: string
  user_id: string
  kind: string
  title: string | null
  body: string
  visibility: Visibility
  published_at: string | null
  updated_at: string
  local_date: string
  mood: string | null
  sealed: boolean
  unsent: boolean
  unsent_to: string | null
  hard_day: boolean
  author: { display_name: string | null; username: string } | null
  shares: { circle_id: string }[]
}

const COLUMNS =
  'id, user_id, kind, title, body, visibility, published_at, updated_at, local_date, mood, sealed, unsent, unsent_to, hard_day'

/** Tells one version of a piece's words from another. */
export const markOf = ({ title, body }: { title: string | null; body: string }): string =>
  textMark(`${title?.trim() ?? ''}\n${body}`)

/** One's own piece, or one that may be read. Null: it isn't there, or no longer for this person. */
export async function loadPiece(id: string): Promise<Answer<Piece | null>> {
  if (!isId(id)) return { state: 'ready', value: null }
  return ask(
    backend
      .from('writing_pieces')
      .select(`${COLUMNS}, author:users!user_id(display_name, username), shares:writing_piece_circles(circle_id)`)
      .eq('id', id)
      .maybeSingle()
      .overrideTypes<Piece, { merge: false }>(),
  )
}

/** Which of one's pieces are still there. As long as nobody can tell, all of them are. */
export async function stillThere(ids: readonly string[]): Promise<ReadonlySet<string>> {
  if (ids.length === 0) return new Set()
  const rows = await ask(backend.from('writing_pieces').select('id').in('id', ids))
  return new Set(rows.state === 'ready' ? rows.value.map(({ id }) => id) : ids)
}

export type Circle = { id: string; name: string }

/** The circles that somebody is in, by name. */
export async function loadMyCircles(uid: string): Promise<Answer<Circle[]>> {
  const rows = await ask(
    backend
      .from('circle_members')
      .select('circle:circles!inner(id, name)')
      .eq('user_id', uid)
      .overrideTypes<{ circle: Circle }[], { merge: false }>(),
    isMissing,
  )
  return mapAnswer(rows, (all) => all.map(({ circle }) => circle).sort((a, b) => a.name.localeCompare(b.name)))
}

/** Shares a piece with just these circles, and answers how many of them got a note in their chat. */
export async function sharePiece(id: string, circles: string[]): Promise<Answer<number>> {
  const answer = await ask(backend.rpc('share_writing_to_circles', { _piece: id, _circles: circles }))
  if (answer.state === 'ready') changed('writing_pieces', 'writing_piece_circles')
  return mapAnswer(answer, Number)
}

const PAGE = 40
const OWN = `id, kind, title, opening, visibility, word_count, local_date, published_at, mood, sealed, unsent, hard_day,
  shares:writing_piece_circles(member:circle_members(circle:circles(name)))`

export type OwnPiece = Omit<Piece, 'body' | 'user_id' | 'updated_at' | 'unsent_to' | 'author' | 'shares'> & {
  opening: string
  word_count: number
  shares: { member: { circle: { name: string } | null } | null }[]
}

export type OwnPieces = { pieces: OwnPiece[]; hasMore: boolean }

/** A person's pieces, the newest first: so many pages of them. */
export async function loadOwn(
  uid: string,
  kind: string | null,
  query: string,
  pages: number,
): Promise<Answer<OwnPieces>> {
  let asked = backend.from('writing_pieces').select(OWN).eq('user_id', uid)
  if (kind) asked = asked.eq('kind', kind)
  // In quotes a comma or a bracket is part of what is looked for.
  const like = `"%${query.replace(/[\\%_]/g, '\\$&').replace(/[\\"]/g, '\\$&')}%"`
  if (query) asked = asked.or(`title.ilike.${like},body.ilike.${like}`)
  const most = pages * PAGE
  const rows = await ask(
    asked
      .order('local_date', { ascending: false })
      .order('created_at', { ascending: false })
      .order('id')
      .range(0, most)
      .overrideTypes<OwnPiece[], { merge: false }>(),
    isMissing,
  )
  return mapAnswer(rows, (all) => ({ pieces: all.slice(0, most), hasMore: all.length > most }))
}

export const loadCounts = () => ask(backend.rpc('my_writing_counts'), isMissing)
export const loadFromCircles = () => ask(backend.rpc('pieces_from_circles'), isMissing)
