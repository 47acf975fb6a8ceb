import type { Poll } from './poll-rules'

/** A poll as it is read, by itself or along with its message. Of the votes one only gets one's own. */
export const POLL_COLUMNS =
  'id, message_id, creator_id, question, anonymous, closes_at, closed_at, circle_poll_options(idx, label), circle_poll_votes(option_idx)'

export type PollRow = {
  id: string
  message_id: string
  creator_id: string
  question: string
  anonymous: boolean
  closes_at: string | null
  closed_at: string | null
  circle_poll_options: { idx: number; label: string }[]
  circle_poll_votes: { option_idx: number }[]
}

export const pollOf = (row: PollRow): Poll => ({
  id: row.id,
  messageId: row.message_id,
  creatorId: row.creator_id,
  question: row.question,
  anonymous: row.anonymous,
  closesAt: row.closes_at,
  closedAt: row.closed_at,
  options: [...row.circle_poll_options].sort((a, b) => a.idx - b.idx).map(({ label }) => label),
  myVote: row.circle_poll_votes[0]?.option_idx ?? null,
})
