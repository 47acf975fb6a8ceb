import { dateNear } from '@/core/date-words'
import { shiftDay } from '@/core/days'
import type { IconName } from '@/core/icon-name'
import type { Mood } from '@/features/moods/mood-rules'
import { type Niche, ongoingVerb } from './shelf-names'

export const LIBRARY_STATUSES = ['interested', 'planned', 'doing', 'done', 'dropped'] as const
export type LibraryStatus = (typeof LIBRARY_STATUSES)[number]

export const STATUS_META: Record<LibraryStatus, { label: string; icon: IconName; color: string }> = {
  interested: { label: 'Interested', icon: 'bookmark-outline', color: '#8A8073' },
  planned: { label: 'Planned', icon: 'calendar-outline', color: '#6E8ECB' },
  doing: { label: 'Doing', icon: 'play-circle-outline', color: '#C08A3E' },
  done: { label: 'Done', icon: 'checkmark-circle-outline', color: '#4E9A68' },
  dropped: { label: 'Dropped', icon: 'remove-circle-outline', color: '#C0566B' },
}

export const isActive = (status: LibraryStatus): boolean => status === 'doing'

export const FEEL_TAGS = [
  ...['comforting', 'hopeful', 'funny', 'light', 'tense', 'dark'],
  ...['sad', 'reflective', 'adventurous', 'informative', 'slow', 'fast'],
]
export const MAX_FEEL_TAGS = 3
/** A person's own stand beside these. */
export const HEADS_UP_TAGS = ['grief', 'violence', 'illness', 'self harm']
export const MAX_HEADS_UP = 6
export const MAX_LABELS = 12
/** Of a label, and of a heads-up of one's own. */
export const TAG_LENGTH = 24

/** How a thought or a kept line felt. */
export const NOTE_MOODS = [
  ...(['loved', 'happy', 'grateful', 'calm', 'growing', 'motivated', 'thinking'] as const),
  ...(['okay', 'tired', 'anxious', 'down', 'frustrated', 'overwhelmed'] as const),
] satisfies Mood[]
export type NoteMood = (typeof NOTE_MOODS)[number]

export const RATING_WORDS: Record<number, string> = {
  1: 'Not for me',
  2: 'Had its moments',
  3: 'Good',
  4: 'Loved it',
  5: 'One of my favourites',
}

/** One thing on a shelf. Days are "YYYY-MM-DD". */
export type LibraryItem = {
  id: string
  niche: Niche
  title: string
  creator: string | null
  status: LibraryStatus
  note: string | null
  cover_url: string | null
  year: number | null
  /** The catalogue it came from, and its id there. */
  external_source: string | null
  external_id: string | null
  /** 1 to 5: `RATING_WORDS`. */
  rating: number | null
  started_on: string | null
  finished_on: string | null
  labels: string[]
  /** How far in, and how long it is, in the shelf's `progressUnit`. */
  progress: number | null
  progress_total: number | null
  /** Its place in Up next, from 1. */
  up_next_pos: number | null
  comfort_excluded: boolean
  feel_tags: string[]
  heads_up: string[]
  created_at: string
  updated_at: string
}

/** One change of a thing's status; without `from_status` it was added. */
export type LibraryEvent = {
  id: string
  item_id: string
  local_date: string
  from_status: LibraryStatus | null
  to_status: LibraryStatus
  created_at: string
}

type Dates = Pick<LibraryItem, 'started_on' | 'finished_on'>

/** The dates that change with a move. */
export function datePatchForMove(item: Dates, to: LibraryStatus, today: string): Partial<Dates> {
  if (to === 'doing') {
    if (item.finished_on) return { started_on: today, finished_on: null }
    return item.started_on ? {} : { started_on: today }
  }
  if (to !== 'done') return {}
  const startsLater = item.started_on !== null && item.started_on > today
  return startsLater ? { started_on: today, finished_on: today } : { finished_on: today }
}

type Moved = Dates & Pick<LibraryItem, 'progress' | 'progress_total'>

/** So long somebody may find that a thing was marked done by a slip. */
const SLIP_DAYS = 30

/**
 * What changes with a move. Whoever takes up again what they finished on an earlier day is on its first page. Of what they hadn't
 * paged to its end, the page stays for a while: it may be gone on with after a slip.
 */
export function patchForMove(item: Moved, to: LibraryStatus, today: string) {
  const { finished_on, progress, progress_total } = item
  const isAtEnd = progress_total !== null && (progress ?? 0) >= progress_total
  const isOver = finished_on !== null && finished_on < (isAtEnd ? today : shiftDay(today, -SLIP_DAYS))
  const isAnew = to === 'doing' && isOver && progress
  return { status: to, ...datePatchForMove(item, to, today), ...(isAnew && { progress: 0 }) }
}

/** How a thing stood before a move. Pages that the move left alone may have been turned since. */
export const backFrom = (
  { status, started_on, finished_on, progress }: Moved & Pick<LibraryItem, 'status'>,
  patch: Partial<LibraryItem>,
) => ({ status, started_on, finished_on, ...('progress' in patch && { progress }) })

/** A line of a thing's story. */
export function eventSentence(niche: Niche, from: LibraryStatus | null, to: LibraryStatus): string {
  if (from === null) return `Added as ${STATUS_META[to].label.toLowerCase()}`
  const ongoing = ongoingVerb(niche)
  if (to === 'done') return ongoing ? `Finished ${ongoing}` : 'Marked done'
  if (to === 'dropped') return 'Dropped it'
  if (to === 'planned') return 'Planned it'
  if (to === 'interested') return 'Marked interested'
  const isAgain = from === 'done' || from === 'dropped'
  if (ongoing) return `Started ${ongoing}${isAgain ? ' again' : ''}`
  return isAgain ? 'Picked it up again' : 'Got into it'
}

/** "Today", "Yesterday", "3 Mar" or "3 Mar 2023". */
export function friendlyDay(day: string, today: string): string {
  if (day === today) return 'Today'
  return day === shiftDay(today, -1) ? 'Yesterday' : dateNear(day, today)
}

/** "Reading since Yesterday", "Finished 3 Mar", or null. */
export function statusSince(item: Dates & Pick<LibraryItem, 'niche' | 'status'>, today: string): string | null {
  if (item.status === 'doing' && item.started_on) {
    const verb = ongoingVerb(item.niche) ?? 'into it'
    return `${verb.charAt(0).toUpperCase()}${verb.slice(1)} since ${friendlyDay(item.started_on, today)}`
  }
  return item.status === 'done' && item.finished_on ? `Finished ${friendlyDay(item.finished_on, today)}` : null
}

const MOST_PAGES = 99_999
export const progressOf = (pages: number): number => Math.min(MOST_PAGES, Math.max(0, pages))

/** Words that were typed while another phone wrote newer ones: both stay, unless one holds the other already. */
export function belowNewer(newer: string, words: string): string {
  const [above, below] = [newer.trim(), words.trim()]
  if (below.includes(above)) return below
  return above.includes(below) ? above : `${above}\n\n${below}`
}
