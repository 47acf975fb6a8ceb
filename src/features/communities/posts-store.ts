import { type Answer, ask, mapAnswer } from '@/core/data/answer'
import { backend } from '@/core/data/backend'
import { surely } from '@/core/data/last-press'
import { addOnce, deleteOne, rowName, updateOne } from '@/core/data/writes'
import { DAY_MS } from '@/core/days'
import { isId } from '@/core/ids'
import type { CommunityPost, CommunityReply } from './types'

export type Sort = 'needs' | 'new' | 'active' | 'unanswered'

/** The most that one week of a list holds, and how far one looks back. */
export const WEEK_POSTS = 50
export const MOST_WEEKS = 4

const toPosts = (rows: unknown) => rows as CommunityPost[]

/** One week of a community's posts: this one, or so many weeks back. What needs a reply knows no weeks. */
export async function loadPosts(
  community: string,
  sort: Sort,
  back: number,
  now = Date.now(),
): Promise<Answer<CommunityPost[]>> {
  const at = (weeks: number) => new Date(now - weeks * 7 * DAY_MS).toISOString()
  const until = back === 0 ? {} : { _until: at(back) }
  const stretch = sort === 'needs' ? {} : { _since: at(back + 1), ...until }
  const rows = backend.rpc('community_posts_for', { _cid: community, _sort: sort, _limit: WEEK_POSTS, ...stretch })
  return mapAnswer(await ask(rows), toPosts)
}

export const loadPinned = async (community: string): Promise<Answer<CommunityPost[]>> =>
  mapAnswer(await ask(backend.rpc('community_posts_for', { _cid: community, _sort: 'pinned', _limit: 3 })), toPosts)

export type Thread = { post: CommunityPost; replies: CommunityReply[] }

/** A post with its replies, the oldest first. Null: there is none that this person may read. */
export async function loadThread(id: string): Promise<Answer<Thread | null>> {
  if (!isId(id)) return { state: 'ready', value: null }
  const [posts, replies] = await Promise.all([
    ask(backend.rpc('community_posts_by_id', { _ids: [id] })),
    ask(backend.rpc('community_replies_for', { _post: id })),
  ])
  if (posts.state !== 'ready') return posts
  if (replies.state !== 'ready') return replies
  const [post] = toPosts(posts.value)
  return { state: 'ready', value: post ? { post, replies: replies.value as unknown as CommunityReply[] } : null }
}

export type NewPost = {
  uid: string
  community: string
  title: string
  body: string
  tag: string | null
  feeling: string | null
  note: string
  anon: boolean
}

/** The server says whether it waits for a check, and whether somebody may need help. */
export const addPost = (id: string, { uid, community, tag, feeling, note, anon, ...words }: NewPost) =>
  addOnce(
    'community_posts',
    {
      id,
      community_id: community,
      author_id: uid,
      title: words.title.trim(),
      body: words.body.trim(),
      flair_id: tag,
      feeling,
      content_note: note.trim() || null,
      is_anonymous: anon,
    },
    {
      tells: ['title', 'body', 'flair_id', 'feeling', 'content_note', 'is_anonymous'],
      apart: ['is_anonymous'],
      withdraw: deletePost,
      back: ['id', 'status', 'crisis_signal'],
    },
  )

export type NewReply = { uid: string; post: CommunityPost; parent: string | null; body: string; anon: boolean }

export const addReply = (id: string, { uid, post, parent, body, anon }: NewReply) =>
  addOnce(
    'community_replies',
    {
      id,
      post_id: post.id,
      community_id: post.community_id,
      parent_id: parent,
      author_id: uid,
      body: body.trim(),
      is_anonymous: anon,
    },
    {
      tells: ['parent_id', 'body', 'is_anonymous'],
      apart: ['is_anonymous'],
      withdraw: deleteCommunityReply,
      back: ['id', 'status', 'crisis_signal'],
    },
  )

/** The words go with it. */
export const deletePost = (id: string) => updateOne('community_posts', id, { deleted_at: new Date().toISOString() })
export const deleteCommunityReply = (id: string) =>
  updateOne('community_replies', id, { deleted_at: new Date().toISOString() })

/** How far the person has read each post that they follow, the thousand newest. */
export async function loadFollows(uid: string): Promise<Answer<Map<string, string>>> {
  const rows = backend
    .from('community_follows')
    .select('post_id, last_read_at')
    .eq('user_id', uid)
    .order('created_at', { ascending: false })
    .limit(1000)
  return mapAnswer(await ask(rows), (found) => new Map(found.map((row) => [row.post_id, row.last_read_at])))
}

export function setFollowing(uid: string, post: string, on: boolean): Promise<Answer<unknown>> {
  const row = { post_id: post, user_id: uid }
  if (!on) return deleteOne('community_follows', row)
  return surely(rowName('community_follows', row), () =>
    ask(backend.from('community_follows').upsert(row, { onConflict: 'post_id,user_id' })),
  )
}

/** Nobody waits for it. */
export const markPostRead = (post: string) => void ask(backend.rpc('mark_post_read', { _post: post }))
