import { backend } from '@/core/data/backend'
import { isOffline, keepCopy, readCopy } from '@/core/data/copies'
import { forgetShown, justLoaded } from '@/core/data/loads'
import { isMissing } from '@/core/data/missing'
import { type OutboxItem, outboxOf } from '@/core/data/outbox'
import { readOwnRow } from '@/core/data/people'
import type { DayItem } from '@/core/day/day-lines'
import { type DaySettings, keptDaySettings } from '@/core/day/day-settings'
import { htmlToPreview } from '@/core/day/diary-text'
import { type Habit, localToday } from '@/features/habit-rows/habits-store'
import { type HabitLog, withStatus } from '@/features/habit-rows/streak-rules'
import { type Stretch, toDays, toStretches } from '@/features/habit-rows/stretches'
import type { MadeTick } from '@/features/habits/rule-tick-rules'
import { loadRuleTicks } from '@/features/habits/rule-ticks'
import { daysToSave } from '@/features/journal/diary/unsaved-days'
import { type GonePages, noteListed, readGonePages, withoutGone } from '@/features/journal/gone-pages'
import { type KeptPage, pagesKeptSince, withKept } from '@/features/journal/kept-pages'
import { previewOf } from '@/features/journal/tab/journal-rules'
import { aDayAgo, type CheckinRow, checkinsSince, waitingCheckins } from '@/features/moods/checkin-store'
import { type Growth, loadGrowth } from '@/features/plan-rows/habits-and-plans'
import type { Plan } from '@/features/plan-rows/plans-store'
import { journalOf, type PageLine } from './today-rules'

// What Today shows, in parts that load side by side. Each keeps what it loaded on the phone, to be there at once next time.

export type TodayProfile = {
  display_name: string
  username: string
  avatar_url: string | null
  avatar_mark?: string | null
  /** The run of pages up to today, however long it is. */
  streak_days?: number | null
  longest_streak: number | null
  created_at: string
  journey_types: string[] | null
}

/** `read`: when it was asked for. */
export type TodayJournal = { pages: PageLine[]; count: number; read?: number }

export type TodayMoods = {
  /** Of the last 24 hours. Null: the server has no check-ins. */
  checkins: CheckinRow[] | null
  read?: number
}

export type TodayHabits = {
  habits: Habit[]
  plans: Plan[]
  plansLoaded: boolean
  planLinkReady: boolean
  /** Today's ticks that a rule made, by habit. Null: unknown. */
  ruleTicks: Record<string, MadeTick> | null
}

/** What a day has collected. */
export type TodayLines = { day: string; items: DayItem[]; read?: number }

/** How high other features' cards were on a day's first opening, and when that day was last left. */
export type TodayRooms = { day: string; heights: Record<string, number>; left?: Record<string, number> }

export type TodayParts = {
  profile: TodayProfile
  journal: TodayJournal
  moods: TodayMoods
  habits: TodayHabits
  lines: TodayLines
  rooms: TodayRooms
}
type Part = keyof TodayParts

const MOST_PAGES = 90
const PREVIEWS = 5
const PREVIEW_LENGTH = 280

/** Under which Today loads a part. */
export const partKey = (part: Part | 'settings', uid: string) => `today-${part}:${uid}`

const copyName = (part: Part) => `today:${part}`

export class LoadProblem extends Error {
  readonly offline: boolean
  constructor(offline: boolean) {
    super('Today could not be loaded')
    this.offline = offline
  }
}

type Answer = Parameters<typeof isOffline>[0]

/** The first answer that failed, thrown. */
function mustHave(...answers: Answer[]) {
  const failed = answers.find((answer) => answer?.error)
  if (failed) throw new LoadProblem(answers.some(isOffline))
}

/** Keeps a part on the phone, as loaded or as changed since. */
export function kept<P extends Part>(uid: string, part: P, value: TodayParts[P]): TodayParts[P] {
  void keepCopy(uid, copyName(part), value)
  return value
}

/** Kept habits are long rows of equal days: the phone needn't hold each of them. */
export function keptHabits(uid: string, value: TodayHabits): TodayHabits {
  const habits = value.habits.map((habit) => ({ ...habit, logs: toStretches(habit.logs) }))
  void keepCopy(uid, copyName('habits'), { ...value, habits })
  return value
}

/** Copies of earlier versions hold the days themselves. */
const withDays = (copy: TodayHabits): TodayHabits => ({
  ...copy,
  habits: copy.habits.map((habit) => ({
    ...habit,
    logs: habit.logs.flatMap((log: HabitLog | Stretch) => (Array.isArray(log) ? toDays([log]) : [log])),
  })),
})

export type SavedToday = { [P in Part]?: TodayParts[P] } & { settings: DaySettings | null; newer: KeptPage[] }

/** What the phone kept of each part. */
export async function savedToday(uid: string): Promise<SavedToday> {
  const read = async <P extends Part>(part: P) => (await readCopy<TodayParts[P]>(uid, copyName(part)))?.value
  const keptJournal = read('journal')
  const [settings, profile, journal, moods, habits, lines, rooms, newer] = await Promise.all([
    keptDaySettings(uid),
    read('profile'),
    keptJournal,
    read('moods'),
    read('habits'),
    read('lines'),
    read('rooms'),
    keptJournal.then((kept) => pagesKeptSince(uid, kept?.read)),
    readGonePages(uid),
    // What they find stands with the first cards, and pushes nothing away later.
    daysToSave(uid),
  ])
  return { settings, profile, journal, moods, habits: habits && withDays(habits), lines, rooms, newer }
}

/** The pages that were saved or opened here since the phone last read the journal. */
export const newerPages = async (uid: string): Promise<KeptPage[]> =>
  pagesKeptSince(uid, (await readCopy<TodayJournal>(uid, copyName('journal')))?.value.read)

/** When the journal was last loaded on this phone. */
export const journalSavedAt = async (uid: string): Promise<string | null> =>
  (await readCopy(uid, copyName('journal')))?.savedAt ?? null

/** An account whose profile isn't there yet is asked for a name. */
const NOBODY_YET: TodayProfile = {
  display_name: '',
  username: '',
  avatar_url: null,
  longest_streak: null,
  created_at: '',
  journey_types: null,
}

const PROFILE = 'display_name, username, avatar_url, streak_days, longest_streak, created_at, journey_types'

export async function loadProfile(uid: string): Promise<TodayProfile> {
  const answer = await readOwnRow(uid, PROFILE)
  mustHave(answer)
  return kept(uid, 'profile', answer.data ?? NOBODY_YET)
}

/** As the phone kept it. */
export const keptProfile = async (uid: string): Promise<TodayProfile | null> =>
  (await readCopy<TodayProfile>(uid, copyName('profile')))?.value ?? null

/** Today would begin with what it saw last, which was somebody without a name. */
export async function greetAs(uid: string, saved: Partial<TodayProfile>) {
  kept(uid, 'profile', { ...NOBODY_YET, ...(await keptProfile(uid)), ...saved })
  forgetShown()
}

/** Without the pages that were deleted on this phone after they had been read, and with the `newer` ones. */
export function stillThere(journal: TodayJournal, gone: GonePages, newer: readonly KeptPage[]): TodayJournal {
  const { read, count } = journal
  const left = withoutGone(gone, journal.pages, read)
  const list = { pages: left, hasMore: count > journal.pages.length, read }
  const pages = withKept(list, newer, gone, ({ date, page: { mood, updated_at, content } }) => {
    return { date, mood, updated_at, preview: previewOf(content) }
  })
  return { ...journal, pages, count: count - journal.pages.length + pages.length }
}

/**
 * The days in a row with a page, and whether today has one, from what the phone kept: `run` is the server's count. What waits here to
 * be sent counts.
 */
export async function keptRun(uid: string, today: string, run: number, outbox: readonly OutboxItem[]) {
  const [journal, gone, newer] = await Promise.all([
    readCopy<TodayJournal>(uid, copyName('journal')),
    readGonePages(uid),
    newerPages(uid),
  ])
  const pages = stillThere(journal?.value ?? { pages: [], count: 0 }, gone, newer)
  const { streak, page } = journalOf(pages, today, run, outbox)
  return { days: streak, isWritten: page !== null }
}

/** For others who show it, such as the menu: as Today has just loaded it. */
export const knownProfile = (uid: string): Promise<TodayProfile> =>
  justLoaded(partKey('profile', uid), () => loadProfile(uid))

/** The days of the newest pages, and of a few of them the words. Null: there is no journal yet. */
export async function loadJournal(uid: string): Promise<TodayJournal | null> {
  const mine = <Page>(columns: string, limit: number, counted?: { count: 'exact' }) =>
    backend
      .from('journal_entries')
      .select(columns, counted)
      .eq('user_id', uid)
      .order('date', { ascending: false })
      .limit(limit)
      .returns<Page[]>()
  const read = Date.now()
  const [days, words] = await Promise.all([
    mine<Omit<PageLine, 'preview'>>('date, mood, updated_at', MOST_PAGES, { count: 'exact' }),
    mine<{ date: string; content: string | null }>('date, content:opening', PREVIEWS),
  ])
  if (isMissing(days.error)) return null
  mustHave(days, words)
  const previews = new Map(words.data?.map((page) => [page.date, htmlToPreview(page.content)]))
  const pages = (days.data ?? []).map((page) => ({
    ...page,
    preview: (previews.get(page.date) ?? '').slice(0, PREVIEW_LENGTH),
  }))
  const count = days.count ?? pages.length
  void noteListed(uid, 'today', { pages, hasMore: count > pages.length, read })
  return kept(uid, 'journal', { pages, count, read })
}

export async function loadMoods(uid: string, now = Date.now()): Promise<TodayMoods> {
  const since = aDayAgo(now)
  const read = Date.now()
  const [list, outbox] = await Promise.all([checkinsSince(uid, since), outboxOf(uid)])
  if (list.error) throw new LoadProblem(false)
  if (!list.available) return kept(uid, 'moods', { checkins: null })
  const waiting = waitingCheckins(outbox).filter(({ at, id }) => at >= since && !list.rows.some((row) => row.id === id))
  return kept(uid, 'moods', { checkins: [...waiting, ...list.rows], read })
}

export async function loadHabits(uid: string, today: string): Promise<TodayHabits> {
  const [growth, ruleTicks] = await Promise.all([loadGrowth(uid), loadRuleTicks(uid, today)])
  if (!growth?.habitsLoaded) throw new LoadProblem(false)
  return keptHabits(uid, { ...shownOf(growth), ruleTicks })
}

/** Today's habits with one day written by hand. */
export function withHabitDay(now: TodayHabits, habitId: string, day: string, status: string | null): TodayHabits {
  const others = Object.entries(now.ruleTicks ?? {}).filter(([id]) => id !== habitId)
  return {
    ...now,
    habits: now.habits.map((habit) =>
      habit.id === habitId ? { ...habit, logs: withStatus(habit.logs, day, status) } : habit,
    ),
    ruleTicks: now.ruleTicks && day === localToday() ? Object.fromEntries(others) : now.ruleTicks,
  }
}

const shownOf = ({ habits, plans, plansLoaded, planLinkReady }: Growth) => ({
  habits,
  plans,
  plansLoaded,
  planLinkReady,
})
