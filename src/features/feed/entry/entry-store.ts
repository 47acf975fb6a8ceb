import { type Answer, ask, mapAnswer } from '@/core/data/answer'
import { backend } from '@/core/data/backend'
import type { Person } from '@/core/data/people'
import { addOnce, updateOne } from '@/core/data/writes'
import { isId } from '@/core/ids'

export type Visibility = 'public' | 'private'
export type CommentMode = 'both' | 'public' | 'private' | 'off'

export type EntryReply = {
  id: string
  author_id: string
  parent_id: string | null
  visibility: Visibility
  body: string
  created_at: string
  author: Person | null
}

/** A diary page as somebody reads it who may. */
export type SharedEntry = {
  id: string
  content: string
  created_at: string
  date: string
  mood: string | null
  comment_mode: CommentMode | null
  is_published: boolean
  user_id: string
  author: Person | null
  photos: string[]
  replies: EntryReply[]
  reactions: { user_id: string; kind: string }[]
}

/** Whom a page takes replies from now. What isn't shared with everybody takes private notes alone. */
export const modeOf = ({
  is_published,
  comment_mode,
}: Pick<SharedEntry, 'is_published' | 'comment_mode'>): CommentMode =>
  is_published ? (comment_mode ?? 'both') : comment_mode === 'off' ? 'off' : 'private'

/** What everybody reads who may read the page, without the answers to it; null where it takes nothing but private notes. */
export function publicReplies(page: SharedEntry): EntryReply[] | null {
  const mode = modeOf(page)
  if (mode === 'off' || mode === 'private') return null
  return page.replies.filter(({ parent_id, visibility }) => !parent_id && visibility === 'public')
}

const PERSON = 'id, username, display_name, avatar_url, avatar_mark'

/** The page with all that stands below it, in one request. Null: there is none, or none for this person. */
export async function loadEntry(id: string): Promise<Answer<SharedEntry | null>> {
  if (!isId(id)) return { state: 'ready', value: null }
  const row = backend
    .from('journal_entries')
    .select(
      `id, content, created_at, date, mood, comment_mode, is_published, user_id, author:users!user_id(${PERSON}),
       journal_media(url, sort_order), entry_reactions(user_id, kind),
       entry_comments(id, author_id, parent_id, visibility, body, created_at, author:users!author_id(${PERSON}))`,
    )
    .eq('id', id)
    .is('entry_comments.deleted_at', null)
    .order('sort_order', { referencedTable: 'journal_media' })
    .order('created_at', { referencedTable: 'entry_comments' })
    .maybeSingle()
  return mapAnswer(await ask(row), (found) => {
    if (!found) return null
    const { journal_media, entry_reactions, entry_comments, ...page } = found
    return {
      ...page,
      photos: journal_media.map(({ url }) => url),
      reactions: entry_reactions,
      replies: entry_comments,
    } as never as SharedEntry
  })
}

/** Counts one look a reader: every further one is refused. Nobody waits for it. */
export const noteLook = (id: string, viewer: string) =>
  void ask(backend.from('entry_views').insert({ entry_id: id, viewer_id: viewer }))

export type Reply = { entryId: string; uid: string; parentId: string | null; visibility: Visibility; body: string }

/** Sends a reply. Nobody can correct one: what went to everybody is withdrawn before it goes to the writer alone. The server says who reads it: what isn't shared with everybody takes private notes alone. */
export const sendReply = (id: string, { entryId, uid, parentId, visibility, body }: Reply) =>
  addOnce(
    'entry_comments',
    { id, entry_id: entryId, author_id: uid, parent_id: parentId, visibility, body: body.trim() },
    { tells: ['parent_id', 'visibility', 'body'], apart: ['visibility'], withdraw: deleteReply },
  )

export const deleteReply = (id: string) => updateOne('entry_comments', id, { deleted_at: new Date().toISOString() })
