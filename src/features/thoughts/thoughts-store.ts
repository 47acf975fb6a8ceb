import { type Answer, ask, mapAnswer } from '@/core/data/answer'
import { backend } from '@/core/data/backend'
import type { Person } from '@/core/data/people'
import { addOnce, deleteOne, updateOne } from '@/core/data/writes'
import { removeChatMedia } from '@/core/files/chat-media'
import { isId } from '@/core/ids'

/** A short post that everybody may read. */
export type Thought = {
  id: string
  content: string
  photo_url: string | null
  created_at: string
  is_anonymous: boolean
  mine: boolean
  /** Null for what somebody else posted as a member. */
  author: Person | null
  my_kinds: string[]
  replies: number
  /** For its author alone. */
  counts: { felt: number; thanks: number; views: number } | null
}

export type ThoughtReply = {
  id: string
  /** Null for what somebody else answered as a member, as are the names. */
  user_id: string | null
  username: string | null
  display_name: string | null
  avatar_url: string | null
  avatar_mark: string | null
  body: string
  created_at: string
  is_anonymous: boolean
  mine: boolean
}

export const MOST_THOUGHTS = 60

/** The newest of everybody. */
export const loadThoughts = async (): Promise<Answer<Thought[]>> =>
  mapAnswer(await ask(backend.rpc('public_thoughts', { _limit: MOST_THOUGHTS })), (rows) => rows as never as Thought[])

/** Null: there is none, or none for this person. */
export async function loadThought(id: string): Promise<Answer<Thought | null>> {
  if (!isId(id)) return { state: 'ready', value: null }
  return mapAnswer(await ask(backend.rpc('thought_for_reader', { _id: id })), ([found]) =>
    found ? (found as never as Thought) : null,
  )
}

/** What others answered, the oldest first. */
export async function loadThoughtReplies(id: string): Promise<Answer<ThoughtReply[]>> {
  if (!isId(id)) return { state: 'ready', value: [] }
  return (await ask(backend.rpc('thought_replies_for', { _thought: id }))) as Answer<ThoughtReply[]>
}

/** Counts one look a reader: every further one is refused. Nobody waits for it. */
export const noteLook = (id: string, viewer: string) =>
  void ask(backend.from('thought_views').insert({ thought_id: id, viewer_id: viewer }))

export type NewThought = { uid: string; text: string; picture: string | null; anon: boolean }

export const addThought = (id: string, { uid, text, picture, anon }: NewThought) =>
  addOnce(
    'thoughts',
    { id, user_id: uid, content: text.trim(), photo_url: picture, is_anonymous: anon },
    {
      tells: ['content', 'photo_url', 'is_anonymous'],
      apart: ['is_anonymous'],
      withdraw: (first) => deleteThought(first, uid),
    },
  )

export type NewThoughtReply = { uid: string; thought: string; text: string; anon: boolean }

export const addThoughtReply = (id: string, { uid, thought, text, anon }: NewThoughtReply) =>
  addOnce(
    'thought_comments',
    { id, thought_id: thought, user_id: uid, body: text.trim(), is_anonymous: anon },
    { tells: ['body', 'is_anonymous'], apart: ['is_anonymous'], withdraw: deleteReply },
  )

const deleteThought = (id: string, uid: string) => deleteOne('thoughts', { id, user_id: uid })

/** Takes a thought away for good, and its photo. */
export async function removeThought({ id, photo_url }: Pick<Thought, 'id' | 'photo_url'>, uid: string) {
  const gone = await deleteThought(id, uid)
  if (gone.state === 'ready') await removeChatMedia(photo_url)
  return gone
}

export const deleteReply = (id: string) => updateOne('thought_comments', id, { deleted_at: new Date().toISOString() })
