import { parseTime, storedTime, timeLabel, WEEKDAYS } from '@/core/days'
import type { IconName } from '@/ui/icon'

// The host lives on the server and writes short posts into a circle's chat. The app only sets up which and when.

/** The author that messages without one are given. */
export const HOST_ID = 'wendlow-host'
export const HOST_NAME = 'Wendlow host'

/** What a post of the host asks about. */
export type HostPayload = {
  source: 'habit' | 'prompt' | null
  date: string | null
  habitId: string | null
  /** The member whose words these are, when they had the circle reminded of something. */
  by: string | null
}

const textOf = (value: unknown): string | null => (typeof value === 'string' ? value : null)

export function hostPayload(stored: unknown): HostPayload {
  const { source, date, habit_id, by } = (stored ?? {}) as Record<string, unknown>
  return {
    source: source === 'habit' || source === 'prompt' ? source : null,
    date: textOf(date),
    habitId: textOf(habit_id),
    by: textOf(by),
  }
}

/** The question who is in, at a time of day ("20:00") on weekdays counted from Sunday, 0. */
export type HostCheckin = { enabled: boolean; time: string; days: number[]; source: 'habit' | 'prompt' }

export const ALL_DAYS = WEEKDAYS.map((_, day) => day)

export const DEFAULT_CHECKIN: HostCheckin = { enabled: false, time: '20:00', days: ALL_DAYS, source: 'habit' }

/** Posts that are only on or off. */
export const HOST_POSTS = [
  { slug: 'welcome', title: 'Welcome new members', line: 'A short hello when someone joins.' },
  {
    slug: 'challenge',
    title: 'Challenge updates',
    line: "One line a day on the circle's challenge. Never who is ahead or behind.",
  },
] as const
export type HostPost = (typeof HOST_POSTS)[number]['slug']

export const TEMPLATE_SLUGS = ['prayer', 'gym', 'study', 'bookclub'] as const
export type TemplateSlug = (typeof TEMPLATE_SLUGS)[number]

/** The day is only the book club's, which posts once a week. */
export type HostTemplate = { enabled: boolean; time: string; day: number }

export type CardWords = { title: string; line: string; icon: IconName }

export const TEMPLATES: Record<TemplateSlug, CardWords & { time: string }> = {
  prayer: {
    title: 'Prayer and Quran',
    line: 'A gentle daily reminder for prayer or a little Quran, for whoever would like it, at the time you pick.',
    icon: 'moon-outline',
    time: '21:00',
  },
  gym: {
    title: 'Gym buddy',
    line: "A friendly daily nudge asking who's moving today, and rest days count too.",
    icon: 'barbell-outline',
    time: '08:00',
  },
  study: {
    title: 'Study room',
    line: "A daily roll call that opens the study room and asks who's studying now.",
    icon: 'school-outline',
    time: '19:00',
  },
  bookclub: {
    title: 'Book club',
    line: 'One question about your book each week, on the day and time you pick.',
    icon: 'book-outline',
    time: '18:00',
  },
}

/** Everything that a circle has set up. */
export type HostSettings = {
  checkin: HostCheckin
  posts: Record<HostPost, boolean>
  templates: Record<TemplateSlug, HostTemplate>
}

export type SettingsRow = { bot_slug: string; enabled: boolean; config: unknown }

export function settingsOf(rows: readonly SettingsRow[]): HostSettings {
  const rowOf = (slug: string) => {
    const row = rows.find(({ bot_slug }) => bot_slug === slug)
    return { enabled: row?.enabled === true, config: (row?.config ?? {}) as Record<string, unknown> }
  }
  const template = (slug: TemplateSlug): HostTemplate => {
    const { enabled, config } = rowOf(slug)
    return { enabled, time: timeIn(config, TEMPLATES[slug].time), day: daysIn([config.day])[0] ?? 0 }
  }
  const { enabled, config } = rowOf('checkin')
  const days = daysIn(config.days)
  return {
    checkin: {
      enabled,
      time: timeIn(config, DEFAULT_CHECKIN.time),
      days: days.length > 0 ? days : ALL_DAYS,
      source: config.source === 'prompt' ? 'prompt' : 'habit',
    },
    posts: { welcome: rowOf('welcome').enabled, challenge: rowOf('challenge').enabled },
    templates: {
      prayer: template('prayer'),
      gym: template('gym'),
      study: template('study'),
      bookclub: template('bookclub'),
    },
  }
}

const timeIn = ({ time }: Record<string, unknown>, otherwise: string): string =>
  typeof time === 'string' && validTime(time) ? time : otherwise

const daysIn = (stored: unknown): number[] =>
  Array.isArray(stored) ? stored.filter((day) => /^[0-6]$/.test(String(day))).map(Number) : []

/** How the server keeps the check in: its days as texts. */
export const checkinConfig = ({ time, days, source }: HostCheckin) => ({
  time,
  days: ALL_DAYS.filter((day) => days.includes(day)).map(String),
  source,
})

export const templateConfig = (slug: TemplateSlug, { time, day }: HostTemplate) =>
  slug === 'bookclub' ? { time, day: String(day) } : { time }

export const validTime = (text: string): boolean => /^([01]\d|2[0-3]):[0-5]\d$/.test(text)

/** "20:00" as "8:00 pm". */
export function timeWords(text: string): string {
  const time = validTime(text) && parseTime(text)
  return time ? timeLabel(time.hour, time.minute) : text
}

/** A quarter of an hour earlier or later, around the clock. */
export function stepTime(text: string, step: 1 | -1): string {
  const { hour, minute } = parseTime(validTime(text) ? text : DEFAULT_CHECKIN.time) ?? { hour: 20, minute: 0 }
  const quarters = (Math.round((hour * 60 + minute) / 15) + step + 96) % 96
  return storedTime(Math.floor(quarters / 4), (quarters % 4) * 15)
}
