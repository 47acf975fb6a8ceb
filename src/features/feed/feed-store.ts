import { type Answer, ask, mapAnswer } from '@/core/data/answer'
import { backend } from '@/core/data/backend'
import { DAY_MS } from '@/core/days'

export type Face = {
  id: string
  username: string
  display_name: string
  avatar_url: string | null
  avatar_mark: string | null
}

type Shared = {
  id: string
  /** When it was shared: the Feed's order, and its age. */
  at: string
  mine: boolean
  /** Null for what somebody else posted as a member. */
  author: Face | null
  my_kinds: string[]
  replies: number
  first_reply: { id: string; name: string; body: string } | null
  /** For its author alone. */
  counts: { felt: number; thanks: number; views: number } | null
}

export type FeedPage = Shared & {
  kind: 'entry'
  opening: string
  mood: string | null
  photo: string | null
  /** Not shared with everybody: its writer opened their diary to a circle. */
  for_circles: boolean
}
export type FeedThought = Shared & { kind: 'thought'; content: string; photo_url: string | null; is_anonymous: boolean }
export type FeedItem = FeedPage | FeedThought

export const WEEK_ITEMS = 60
export const MOST_WEEKS = 4

/** What was shared in a week, the newest first: this one, or so many weeks back. */
export async function loadWeek(back: number, circles: boolean, now = Date.now()): Promise<Answer<FeedItem[]>> {
  // A minute more, for clocks that differ, and so that no moment falls between two weeks asked for one after the other.
  const end = now + 60_000 - back * 7 * DAY_MS
  const answer = await ask(
    backend.rpc('feed', {
      _from: new Date(now - (back + 1) * 7 * DAY_MS).toISOString(),
      _to: new Date(end).toISOString(),
      _circles: circles,
      _limit: WEEK_ITEMS,
    }),
  )
  return mapAnswer(answer, (rows) => rows as never as FeedItem[])
}

/** "1h ago", "3d ago", "2w ago". */
export function feedAge(at: string, now: number): string {
  const hours = Math.max(1, Math.round((now - Date.parse(at)) / 3_600_000))
  const days = Math.floor(hours / 24)
  return `${hours < 24 ? `${hours}h` : days < 7 ? `${days}d` : `${Math.floor(days / 7)}w`} ago`
}
