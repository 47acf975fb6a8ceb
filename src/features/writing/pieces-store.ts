import { type Answer, ask, failed, mapAnswer } from '@/core/data/answer'
import { backend } from '@/core/data/backend'
import { changed } from '@/core/data/changed'
import type { Stored } from '@/core/data/long-words/stored-words'
import { sendOnlyYou } from '@/core/data/only-you'
import type { Database } from '@/core/data/schema.gen'
import { updateOne } from '@/core/data/writes'
import { timeZone } from '@/core/days'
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

/** A piece as the server has it. */
export type StoredPiece = Piece & Stored
export const asStored = (piece: Piece): StoredPiece => ({ ...piece, mark: markOf(piece), updatedAt: piece.updated_at })

/** What isn't asked for of a piece that was just written for the first time. */
export const newPiece = (id: string, user_id: string) => ({
  id,
  user_id,
  sealed: false,
  unsent: false,
  unsent_to: null,
  hard_day: false,
  author: null,
  shares: [],
})

/** One's own piece, or one that may be read. Null: it isn't there, or no longer for this person. */
export async function loadPiece(id: string): Promise<Answer<StoredPiece | null>> {
  if (!isId(id)) return { state: 'ready', value: null }
  const answer = await ask(
    backend
      .from('writing_pieces')
      .select(`${COLUMNS}, author:users!user_id(display_name, username), shares:writing_piece_circles(circle_id)`)
      .eq('id', id)
      .maybeSingle()
      .overrideTypes<Piece, { merge: false }>(),
  )
  return mapAnswer(answer, (piece) => piece && asStored(piece))
}

/** What a write answers: all but the words, which may be long. */
const BACK = ['kind', 'mood', 'visibility', 'published_at', 'updated_at', 'local_date'] as const
export type Written = Pick<Piece, (typeof BACK)[number]>
type Words = Partial<Pick<Piece, 'title' | 'body' | 'kind' | 'mood'>>

/** Writes words over the version that was last changed then, and over no other: else the piece is "gone". */
export const changePiece = (id: string, words: Words, updated_at: string): Promise<Answer<Written>> =>
  updateOne('writing_pieces', { id, updated_at }, words, { back: BACK }) as Promise<Answer<Written>>

/** Writes a new piece. Nobody else reads it yet, whatever was chosen. "taken": an earlier try has arrived. */
export const addPiece = (row: Database['public']['Tables']['writing_pieces']['Insert']): Promise<Answer<Written>> =>
  ask(
    backend
      .from('writing_pieces')
      .insert({ ...row, timezone: timeZone() })
      .select(BACK.join())
      .single()
      .overrideTypes<Written, { merge: false }>(),
  )

/** Deletes a piece as it was last changed then. Answers whether it went. */
export const deleteVersion = async (id: string, updated_at: string): Promise<Answer<boolean>> =>
  mapAnswer(
    await ask(backend.from('writing_pieces').delete().match({ id, updated_at }).select('id')),
    (gone) => gone.length > 0,
  )

/** Who reads a piece. */
export type Readers = Pick<Piece, 'visibility' | 'published_at' | 'shares'>

/**
 * Sets who reads a piece, or may read it once it is shared, as long as it stands as somebody was `shown`: else it stays, and the
 * answer is "newer".
 */
export async function openPieceTo(
  id: string,
  to: { visibility: Visibility; published_at?: string },
  shown: Readers,
): Promise<Answer<Omit<Readers, 'shares'>>> {
  const pieces = backend.from('writing_pieces').update(to).eq('id', id)
  const same = shown.published_at
    ? pieces.eq('visibility', shown.visibility).not('published_at', 'is', null)
    : pieces.is('published_at', null)
  const answer = await ask(
    same.select('visibility, published_at').overrideTypes<Omit<Readers, 'shares'>[], { merge: false }>(),
  )
  if (answer.state !== 'ready') return answer
  const [row] = answer.value
  return row ? { state: 'ready', value: row } : failed('newer')
}

export const makePiecePrivate = (id: string) => updateOne('writing_pieces', id, { visibility: 'private' })

/** Makes a piece private for which that was pressed before the app was closed. */
export const sendPrivate = sendOnlyYou((_uid, id) => makePiecePrivate(id))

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
  )
  return mapAnswer(rows, (all) => all.map(({ circle }) => circle).sort((a, b) => a.name.localeCompare(b.name)))
}

const OTHER_READERS = 'other readers by now'

/**
 * Shares a piece with just these circles, if it stands as somebody was `shown`: else the answer is "newer". Answers how many of
 * them got a note in their chat.
 */
export async function sharePiece(id: string, circles: string[], shown: Readers): Promise<Answer<number>> {
  const wanted = { _piece: id, _circles: circles }
  const known = await ask(backend.rpc('share_writing_to_circles', { ...wanted, _shown: readersKey(shown) }))
  const answer = known.state === 'missing' ? await ask(backend.rpc('share_writing_to_circles', wanted)) : known
  if (answer.state === 'ready') changed('writing_pieces', 'writing_piece_circles')
  if (answer.state === 'failed' && answer.message.includes(OTHER_READERS)) return failed('newer')
  return mapAnswer(answer, Number)
}

/** As the server writes it. */
const readersKey = ({ visibility, published_at, shares }: Readers) => {
  if (!published_at) return 'nobody'
  return visibility === 'public'
    ? 'public'
    : shares
        .map(({ circle_id }) => circle_id)
        .sort()
        .join()
}

/** The first page is what a phone shows. Further ones are longer, so that the longest list takes few requests. */
const PAGES = [40, 200] as const
const sizeOf = (page: number) => (page === 0 ? PAGES[0] : PAGES[1])
const startOf = (page: number) => (page === 0 ? 0 : PAGES[0] + (page - 1) * PAGES[1])

const OWN = `id, kind, title, opening, visibility, word_count, local_date, published_at, mood, sealed, unsent, hard_day,
  shares:writing_piece_circles(member:circle_members(circle:circles(name)))`

export type OwnPiece = Omit<Piece, 'body' | 'user_id' | 'updated_at' | 'unsent_to' | 'author' | 'shares'> & {
  opening: string
  word_count: number
  shares: { member: { circle: { name: string } | null } | null }[]
}

/** A page of a person's pieces, the newest first. */
export async function loadOwn(
  uid: string,
  kind: string | null,
  query: string,
  page: number,
): Promise<Answer<OwnPiece[]>> {
  const read = (pieces: ReturnType<typeof piecesOf>) =>
    ask(
      (kind ? pieces.eq('kind', kind) : pieces)
        .order('local_date', { ascending: false })
        .order('created_at', { ascending: false })
        .order('id')
        .range(startOf(page), startOf(page) + sizeOf(page) - 1)
        .overrideTypes<OwnPiece[], { merge: false }>(),
    )
  if (!query) return read(piecesOf(uid))
  const found = await read(backend.rpc('my_pieces_with', { _text: query }).select(OWN) as never)
  // An older server looks by patterns, where "*" is anything. In quotes a comma or a bracket is part of what is looked for.
  const like = `"%${query.replace(/[\\%_]/g, '\\$&').replace(/[\\"]/g, '\\$&')}%"`
  return found.state === 'missing' ? read(piecesOf(uid).or(`title.ilike.${like},body.ilike.${like}`)) : found
}

const piecesOf = (uid: string) => backend.from('writing_pieces').select(OWN).eq('user_id', uid)

/** Whether there may be more after these pages. */
export const hasMore = (pages: readonly OwnPiece[][]): boolean =>
  pages.length > 0 && pages.at(-1)?.length === sizeOf(pages.length - 1)

export const loadCounts = () => ask(backend.rpc('my_writing_counts'))
export const loadFromCircles = () => ask(backend.rpc('pieces_from_circles'))
