import type { CommunityReply } from '../types'

/** One line of a thread: a reply, in its conversation. */
export type TalkRow = {
  id: string
  reply: CommunityReply
  /** The reply that began the conversation. */
  top: string
  /** Whom it answers, where that isn't the one that began it. */
  answered: CommunityReply | null
  /** So many answers are folded away below it. */
  folded: number
  isFolded: boolean
  /** Nothing of its conversation comes after it. */
  isLast: boolean
}

/**
 * Replies as conversations of two levels, the oldest first: however deep an answer hangs, it stands below the reply that began it
 * all. One whose parent isn't there, as after it was deleted or reported, begins a conversation of its own.
 */
export function talkRows(replies: readonly CommunityReply[], folded: ReadonlySet<string>): TalkRow[] {
  const byId = new Map(replies.map((reply) => [reply.id, reply]))
  const parentOf = (reply: CommunityReply) => (reply.parent_id ? byId.get(reply.parent_id) : undefined)
  const topOf = (reply: CommunityReply) => {
    const seen = new Set<string>()
    let top = reply
    for (let next = parentOf(top); next && !seen.has(next.id); next = parentOf(next)) {
      seen.add(next.id)
      top = next
    }
    return top.id
  }
  const talks = new Map<string, CommunityReply[]>()
  for (const reply of byId.values()) if (!parentOf(reply)) talks.set(reply.id, [])
  for (const reply of byId.values()) if (parentOf(reply)) talks.get(topOf(reply))?.push(reply)

  const tops = [...talks.keys()].map((id) => byId.get(id) as CommunityReply)
  return tops
    .sort((a, b) => a.created_at.localeCompare(b.created_at))
    .flatMap((top) => {
      const answers = talks.get(top.id) ?? []
      const isFolded = folded.has(top.id)
      const shown = isFolded ? [] : answers
      const row = { top: top.id, isFolded }
      return [
        {
          ...row,
          id: top.id,
          reply: top,
          answered: null,
          folded: isFolded ? answers.length : 0,
          isLast: shown.length === 0,
        },
        ...shown.map((reply, at) => {
          const parent = parentOf(reply)
          const answered = parent && parent.id !== top.id ? parent : null
          return { ...row, id: reply.id, reply, answered, folded: 0, isLast: at === shown.length - 1 }
        }),
      ]
    })
}
