import { excerpt, within } from '@/core/cut-text'
import type { DayItem } from '@/core/day/day-lines'
import type { DaySource } from '@/core/day/day-source'
import { dayWindow } from '@/core/days'

type Written = { id: string; created_at: string; status: string; communities: { name: string } | null }
type Rows = {
  community_posts?: (Written & { title: string })[]
  community_replies?: (Written & { post_id: string; body: string })[]
}

const standing = (day: string): [string, string, string | null][] => {
  const { from, to } = dayWindow(day)
  return [
    ['created_at', 'gte', from],
    ['created_at', 'lt', to],
    ['deleted_at', 'is', null],
    ['status', 'neq', 'removed'],
  ]
}

const line = ({ created_at, communities }: Written, words: string, post: string) => ({
  kind: 'circle',
  at: created_at,
  text: `${words} ${communities?.name ?? 'a community'}`,
  href: `/community/post/${post}`,
  // A day counts check ins with circles.
  uncounted: true as const,
})

/** What somebody wrote in communities on a day. */
export default {
  key: 'community',
  kind: 'circle',
  page: '/communities',
  rows: {
    community_posts: {
      owner: 'author_id',
      columns: 'id, title, status, created_at, communities(name)',
      where: standing,
      order: 'created_at',
    },
    community_replies: {
      owner: 'author_id',
      columns: 'id, post_id, body, status, created_at, communities(name)',
      where: standing,
      order: 'created_at',
    },
  },
  lines: ({ community_posts = [], community_replies = [] }: Rows): DayItem[] => [
    ...community_posts.map((post) => ({
      ...line(post, 'Posted in', post.id),
      id: `community_post:${post.id}`,
      emoji: '🗒️',
      detail: post.status === 'held' ? `${within(post.title)} (waiting for a check)` : post.title,
    })),
    ...community_replies.map((reply) => ({
      ...line(reply, 'Replied in', reply.post_id),
      id: `community_reply:${reply.id}`,
      emoji: '💬',
      detail: excerpt(reply.body),
    })),
  ],
} satisfies DaySource
