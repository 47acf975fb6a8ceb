import { DAY_MS } from '@/core/days'
import type { CheckinRow } from './checkin-store'
import { type MoodFamily, moodFamily, moodValence } from './mood-rules'
import { isUnpleasant } from './prompt-rules'

/** Opens the small offers for hard days and for thanks. Their words are still to be approved. */
export const MIND_COPY_APPROVED = process.env.EXPO_PUBLIC_MIND_COPY_APPROVED === '1'

/** How long yesterday's page still tells today's mood. */
export const SIGNAL_HOURS = 24
export const THANKS_EVERY_DAYS = 7

/** The mood that counts right now. */
export type MoodSignal = {
  mood: string
  energy: number | null
  at: string | null
  from: 'checkin' | 'page' | 'yesterday'
}

type Checkin = Pick<CheckinRow, 'mood' | 'energy' | 'at'>
export type PageMood = { date: string; mood: string | null; updated_at: string | null }

/** Their instants have one form, so that the later is the greater text. */
export const newestCheckin = <T extends Pick<CheckinRow, 'at'>>(checkins: readonly T[]): T | undefined =>
  checkins.reduce<T | undefined>((newest, row) => (newest && newest.at >= row.at ? newest : row), undefined)

export function currentSignal(known: {
  today: string
  yesterday: string
  checkinsToday: readonly Checkin[]
  pages: readonly PageMood[]
  now?: Date
}): MoodSignal | null {
  const { today, yesterday, checkinsToday, pages, now = new Date() } = known
  const newest = newestCheckin(checkinsToday)
  if (newest) return { mood: newest.mood, energy: newest.energy, at: newest.at, from: 'checkin' }

  const pageOf = (day: string) => pages.find(({ date, mood }) => date === day && mood)
  const page = pageOf(today)
  if (page?.mood) return { mood: page.mood, energy: null, at: page.updated_at, from: 'page' }

  const last = pageOf(yesterday)
  const hours = last?.updated_at ? (now.getTime() - Date.parse(last.updated_at)) / 3_600_000 : Number.NaN
  if (!last?.mood || !(hours <= SIGNAL_HOURS)) return null
  return { mood: last.mood, energy: null, at: last.updated_at, from: 'yesterday' }
}

export const familyOf = (signal: MoodSignal | null): MoodFamily | null =>
  signal && moodFamily(signal.mood, signal.energy)

const HEAVY = ['down', 'overwhelmed', 'frustrated']

/** The newest of at least two heavy check-ins is heavy too. */
export function isHeavy(checkins: readonly Checkin[], family: MoodFamily | null): boolean {
  if (!isUnpleasant(family) || !HEAVY.includes(newestCheckin(checkins)?.mood ?? '')) return false
  return checkins.filter(({ mood }) => HEAVY.includes(mood)).length >= 2
}

/** Two rough check-ins, or three rough pages in a row up to today or yesterday. */
export function needsSupport(
  checkins: readonly Pick<CheckinRow, 'mood'>[],
  pages: readonly Pick<PageMood, 'date' | 'mood'>[],
  today: string,
  shift: (day: string, days: number) => string,
): boolean {
  const isRough = ({ mood }: { mood: string | null }) => moodValence(mood) === 'rough'
  if (checkins.filter(isRough).length >= 2) return true
  const rough = new Set(pages.filter(isRough).map(({ date }) => date))
  return [0, -1].some((last) => [0, -1, -2].every((back) => rough.has(shift(today, last + back))))
}

export type MoodSuggestion = { key: string; text: string; href: string; weekly: boolean }

const idea = (key: string, text: string, href: string, weekly = false): MoodSuggestion => ({ key, text, href, weekly })
const THANKS = idea('thanks', 'Someone made a difference lately? A letter could tell them.', '/letters?compose=1', true)

const SUGGESTIONS: Record<MoodFamily, MoodSuggestion[]> = {
  unpleasant_low: [
    idea('walk', 'A ten minute walk', '/walk'),
    idea('letter', 'Write to someone who matters', '/letters'),
  ],
  unpleasant_high: [
    idea('walk', 'A short walk to clear your head', '/walk'),
    idea('page', 'Put it on the page', '/diary'),
  ],
  pleasant_high: [
    idea('plan', 'Is there a plan this belongs to?', '/plans'),
    idea('letter', 'Send a letter while you feel it', '/letters'),
  ],
  pleasant_low: [idea('page', 'Write down what made it good', '/diary'), ...(MIND_COPY_APPROVED ? [THANKS] : [])],
  neutral: [],
}

/** One small idea for the day, the same until midnight. */
export function suggestionFor(
  family: MoodFamily | null,
  date = new Date(),
  { thanksDue = false } = {},
): MoodSuggestion | null {
  const ideas = family ? SUGGESTIONS[family] : []
  const weekly = thanksDue && ideas.find((one) => one.weekly)
  if (weekly) return weekly
  const daily = ideas.filter((one) => !one.weekly)
  return daily[date.getDate() % daily.length] ?? null
}

export const offersThanks = (family: MoodFamily | null): boolean =>
  family !== null && SUGGESTIONS[family].some(({ weekly }) => weekly)

/** Due all day on the day it is first shown, and then a week later. */
export function thanksNudgeDue(lastDay: string | null, today: string): boolean {
  if (!lastDay || lastDay === today) return true
  const days = Math.abs(Date.parse(today) - Date.parse(lastDay)) / DAY_MS
  return days >= THANKS_EVERY_DAYS
}

/** On a bad day a streak asks for nothing. */
export const streakLine = (family: MoodFamily | null, text: string): string =>
  isUnpleasant(family) ? 'Rest counts too' : text
