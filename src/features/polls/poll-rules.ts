/** A poll of a circle's chat, as one person has it. */
export type Poll = {
  id: string
  /** The message that tells of it. */
  messageId: string
  creatorId: string
  question: string
  anonymous: boolean
  closesAt: string | null
  closedAt: string | null
  options: string[]
  /** The option that one has picked, by its place. */
  myVote: number | null
}

export type PollResults = {
  /** One has voted, or it is closed: only then does the server say anything. */
  isTold: boolean
  /** Otherwise no counts may be drawn. */
  shown: boolean
  /** By the options' places; null where the server said nothing of one. */
  votes: (number | null)[]
  voters: (string[] | null)[]
  myVote: number | null
}

/** From how many votes on an anonymous poll shows its counts. */
export const POLL_ANON_FLOOR = 3
export const POLL_MAX_OPTIONS = 10
export const WHERE_MAX = 4
export const YES_NO_MAYBE = ['Yes', 'No', 'Maybe']

export const ABOUT_PEOPLE = 'Polls here are about plans and choices, not about people.'
export const COUNTS_LATER = `Counts show from ${POLL_ANON_FLOOR} votes.`

/** Closed by hand, or by itself. An end that can't be read has come. */
export const isOpen = ({ closedAt, closesAt }: Pick<Poll, 'closedAt' | 'closesAt'>, now = Date.now()): boolean =>
  !closedAt && (!closesAt || Date.parse(closesAt) > now)

/** The places of the options with the most votes, all of them where several have as many. None without a vote. */
export function mostPicked(votes: readonly (number | null)[]): number[] {
  const most = Math.max(0, ...votes.map((count) => count ?? 0))
  return most === 0 ? [] : votes.flatMap((count, at) => (count === most ? at : []))
}

const WHO = words("who|whom|whose|who's|which of us|which one of us|which of you|anyone here|someone here")
const RANKING = words(
  'most|least|best|worst|prettiest|hottest|ugliest|cutest|funniest|smartest|dumbest|stupidest|fattest|thinnest|sexiest|' +
    'nicest|meanest|weirdest|laziest|loudest|annoying|attractive|rate|rating|rank|ranking|smash or pass|smash|hot or not|' +
    'good looking|better looking|best looking|would you date|marry|top',
)

function words(any: string): RegExp {
  return new RegExp(`\\b(?:${any})\\b`)
}

/** Whether a question asks to compare people: it speaks of them, by "who" or by a member's first name, and it ranks. */
export function ranksPeople(question: string, memberNames: readonly string[]): boolean {
  const asked = ` ${question
    .toLowerCase()
    .replace(/[^\p{L}\p{N}\s']/gu, ' ')
    .replace(/\s+/g, ' ')} `
  if (!RANKING.test(asked)) return false
  const firstNames = memberNames.map((name) => name.trim().split(/\s/)[0]?.toLowerCase() ?? '')
  return WHO.test(asked) || firstNames.some((name) => name.length >= 3 && asked.includes(` ${name} `))
}
