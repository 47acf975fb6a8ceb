import { POLL_MAX_OPTIONS, WHERE_MAX, YES_NO_MAYBE } from './poll-rules'

export const POLL_TYPES = [
  { key: 'when', label: 'When shall we meet?' },
  { key: 'yesno', label: 'Yes, no or maybe' },
  { key: 'where', label: 'Where?' },
  { key: 'own', label: 'Write my own' },
] as const
export type PollType = (typeof POLL_TYPES)[number]['key']

/** The question that each type begins with. */
export const POLL_QUESTIONS: Record<PollType, string> = {
  when: 'When shall we meet?',
  yesno: '',
  where: 'Where shall we meet?',
  own: '',
}

export const POLL_CLOSE_CHOICES = [
  { label: 'Stays open', hours: null },
  { label: '1 day', hours: 24 },
  { label: '3 days', hours: 72 },
  { label: '1 week', hours: 168 },
]

/** A poll that isn't sent yet. Each type keeps its own words. */
export type PollDraft = {
  type: PollType
  questions: Record<PollType, string>
  /** As they were picked. */
  days: string[]
  places: string[]
  options: string[]
  anonymous: boolean
  /** After how many hours it closes; null while it stays open. */
  closeHours: number | null
}

export const EMPTY_POLL_DRAFT: PollDraft = {
  type: 'when',
  questions: POLL_QUESTIONS,
  days: [],
  places: ['', ''],
  options: ['', ''],
  anonymous: false,
  closeHours: null,
}

export type OfferedDay = { iso: string; label: string }

/** Whether somebody has put work into it: what is quickly chosen again doesn't count, nor do days that have gone by. */
export const hasContent = ({ questions, days, places, options }: PollDraft, offered: readonly OfferedDay[]): boolean =>
  POLL_TYPES.some(({ key }) => questions[key].trim() !== POLL_QUESTIONS[key].trim()) ||
  offered.some(({ iso }) => days.includes(iso)) ||
  [...places, ...options].some((text) => text.trim() !== '')

/** What it lets people choose from: days in the calendar's order. */
export function optionsOf({ type, days, places, options }: PollDraft, offered: readonly OfferedDay[]): string[] {
  if (type === 'when') return offered.filter(({ iso }) => days.includes(iso)).map(({ label }) => label)
  if (type === 'yesno') return YES_NO_MAYBE
  return (type === 'where' ? places : options).map((text) => text.trim()).filter(Boolean)
}

/** The fields of the two types in which options are written. */
export const WRITTEN = {
  where: { field: 'places', word: 'place', most: WHERE_MAX },
  own: { field: 'options', word: 'option', most: POLL_MAX_OPTIONS },
} as const
