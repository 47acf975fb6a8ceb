import type { Person } from '@/core/data/people'

export type Rule = { title: string; body: string }

export type Community = {
  id: string
  slug: string
  name: string
  about: string
  /** Read before joining. */
  welcome: string
  /** Stand over every new post. */
  guidelines: string
  rules: Rule[]
  /** "support" is peer support: it opens after a note, and its posts say how one feels. */
  kind: 'topic' | 'support'
  niche: string | null
  require_flair: boolean
  slow_mode_s: number
  hold_first_post: boolean
  min_account_days: number
  /** It rests: everybody reads, nobody posts. */
  archived_at: string | null
}

export type NotifyLevel = 'all' | 'replies' | 'off'

/** The person's own place in a community. */
export type Membership = {
  community_id: string
  role: 'member' | 'moderator' | 'owner'
  notify_level: NotifyLevel
  muted_until: string | null
  timeout_until: string | null
  banned_at: string | null
  /** Is told of posts that wait for an answer. */
  helper: boolean
}

export type Tag = { id: string; name: string; position: number }

/** What posts and replies have in common, as the server tells it to one reader. */
type Words = {
  id: string
  community_id: string
  body: string
  /** Posted "as a member": only its writer and those who look after the community learn who it was. */
  is_anonymous: boolean
  status: 'visible' | 'held' | 'removed'
  /** Why it waits; for its writer and moderators, as the two below. */
  hold_reason: string | null
  crisis_signal: boolean
  removed_reason: string | null
  created_at: string
  author: Person | null
  mine: boolean
  /** Its writer has left Wendlow. */
  has_left: boolean
}

export type CommunityPost = Words & {
  title: string
  flair_id: string | null
  feeling: string | null
  /** Covers the words until somebody chooses to read them. */
  content_note: string | null
  pinned_at: string | null
  locked_at: string | null
  last_activity_at: string
  first_reply_at: string | null
}

export type CommunityReply = Words & { post_id: string; parent_id: string | null }
