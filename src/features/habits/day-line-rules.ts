import type { DayItem } from '@/core/day/day-lines'
import { isoDay } from '@/core/days'
import { habitEmoji } from './looks'

/** A day of a habit that was kept or set aside. An older server knows neither pauses nor small versions. */
export type DayLog = {
  id: string
  habit_id: string
  status: string
  completed_at: string | null
  kept_small?: boolean
  paused?: boolean
  habits: { name: string; icon: string | null; paused_from?: string | null } | null
}

/** Null for the later days of a pause: it is told once, on its first day. */
export function habitLine(log: DayLog, day: string): DayItem | null {
  const { habits: habit, completed_at: at } = log
  const name = habit?.name ?? 'a habit'
  const line = { id: `habit:${log.id}`, kind: 'habit', href: habit ? `/habit/${log.habit_id}` : null } as const
  if (log.paused) {
    const begins = habit?.paused_from === day
    return begins ? { ...line, at: null, emoji: '⏸️', text: `Paused ${name}`, uncounted: true } : null
  }
  const later = !!at && isoDay(new Date(at)) > day
  const when = { at: later ? null : at }
  if (log.status === 'skipped') {
    return { ...line, ...when, emoji: '💤', text: `Set aside ${name}${later ? ' (later)' : ''}`, uncounted: true }
  }
  const kept = log.kept_small ? 'Kept the small version of' : 'Kept'
  return { ...line, ...when, emoji: habitEmoji(habit?.icon), text: `${kept} ${name}${later ? ' (ticked later)' : ''}` }
}
