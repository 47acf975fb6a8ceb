import { type Answer, ask, failed, mapAnswer } from '@/core/data/answer'
import { backend } from '@/core/data/backend'
import { changed } from '@/core/data/changed'
import type { OwnWords } from '@/core/data/failure-words'
import { surely } from '@/core/data/last-press'
import { callOnce } from '@/core/data/unanswered'
import { deleteOne, rowName, updateOne } from '@/core/data/writes'
import { POLL_COLUMNS, type PollRow, pollOf } from './poll-row'
import { ABOUT_PEOPLE, type Poll, type PollResults } from './poll-rules'

const MOST_POLLS = 20

/** A circle's newest polls, of all its channels. */
export async function loadPolls(circleId: string): Promise<Answer<Poll[]>> {
  const newest = backend
    .from('circle_polls')
    .select<string, PollRow>(POLL_COLUMNS)
    .eq('circle_id', circleId)
    .order('created_at', { ascending: false })
    .limit(MOST_POLLS)
  return mapAnswer(await ask(newest), (rows) => rows.map(pollOf))
}

/** Polls whose counts are wanted at this moment: one request asks for all of them. */
let wanted: { ids: Set<string>; answer: ReturnType<typeof askResults> } | null = null

const askResults = (ids: Set<string>) => ask(backend.rpc('results_of_polls', { _polls: [...ids] }))

/** The counts of a poll with so many options, as far as one may know them. */
export async function pollResults(pollId: string, options: number): Promise<Answer<PollResults>> {
  if (!wanted) {
    const ids = new Set<string>()
    const later = new Promise((done) => setTimeout(done, 0))
    const answer = later.then(() => {
      wanted = null
      return askResults(ids)
    })
    wanted = { ids, answer }
  }
  wanted.ids.add(pollId)
  const answer = await wanted.answer
  if (answer.state !== 'ready') return answer
  const rows = answer.value.filter(({ poll_id }) => poll_id === pollId)
  const [first] = rows
  if (!first) return failed('gone')
  const at = Array.from({ length: options }, (_, idx) => rows.find(({ option_idx }) => option_idx === idx))
  return {
    state: 'ready',
    value: {
      isTold: first.total !== null,
      shown: first.shown,
      votes: at.map((row) => row?.votes ?? null),
      voters: at.map((row) => row?.voters ?? null),
      myVote: rows.find(({ mine }) => mine)?.option_idx ?? null,
    },
  }
}

export type NewPoll = {
  /** Kept with its draft until this has answered "ready": there is one poll then, with the newest words. */
  id: string
  circleId: string
  channelId: string | null
  question: string
  options: string[]
  anonymous: boolean
  closesAt: string | null
}

/** Puts a question to a circle. The server tells of it in the chat. */
export async function createPoll(poll: NewPoll): Promise<Answer<string>> {
  const words = {
    _question: poll.question.trim(),
    _options: poll.options.map((option) => option.trim()).filter(Boolean),
    _anonymous: poll.anonymous,
  }
  const place = { _circle: poll.circleId, _channel: poll.channelId, _closes_at: poll.closesAt }
  const made = await callOnce('circle_polls', poll.id, words, (_id) =>
    ask(backend.rpc('create_circle_poll', { ...place, ...words, _id })),
  )
  if (made.state === 'ready') changed('circle_polls', 'circle_messages')
  return made
}

export const POST_WORDS: OwnWords = {
  'poll:about_people': ABOUT_PEOPLE,
  'poll:duplicate_options': 'Two options say the same thing.',
  'poll:options': 'Give the poll between 2 and 10 options.',
  otherwise: "Couldn't post the poll. Check your connection and try again.",
}

/** Votes, changes one's vote, or takes it back with null. */
export async function castVote(uid: string, pollId: string, option: number | null): Promise<Answer<unknown>> {
  const own = { poll_id: pollId, user_id: uid }
  if (option === null) {
    const back = await deleteOne('circle_poll_votes', own)
    return back.state === 'failed' && back.why === 'refused' && !back.code ? failed('gone') : back
  }
  const vote = () =>
    backend
      .from('circle_poll_votes')
      .upsert({ ...own, option_idx: option }, { onConflict: 'poll_id,user_id' })
      .select('poll_id')
  const written = await surely(rowName('circle_poll_votes', own), () => ask(vote()))
  return written.state === 'ready' && written.value.length === 0 ? failed('gone') : written
}

export const VOTE_WORDS: OwnWords = {
  '42501': 'This poll has closed.',
  gone: "That didn't count. The poll may have closed. Try again.",
  otherwise: "Couldn't save your vote. Try again.",
}

export async function closePoll(pollId: string): Promise<Answer<unknown>> {
  const closed = await updateOne('circle_polls', pollId, { closed_at: new Date().toISOString() })
  // It comes to the chat along with its message.
  if (closed.state === 'ready') changed('circle_messages')
  return closed
}

const NOT_CLOSED = "Couldn't close the poll. Try again."
export const CLOSE_WORDS: OwnWords = { gone: NOT_CLOSED, otherwise: NOT_CLOSED }
