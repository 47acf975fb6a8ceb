import type { Mood } from '@/features/moods/mood-rules'

/** What every widget is drawn from. */
export type WidgetSnapshot =
  | { state: 'signedOut' | 'unavailable' }
  | {
      state: 'ok'
      /** The local day it tells of. */
      day: string
      pageWritten: boolean
      /** Days in a row with a page. */
      streak: number
      /** The first few of those due today. */
      habits: { id: string; name: string; done: boolean }[]
      /** How many habits are due today, and how many of them are done. */
      due: number
      done: number
      mood: string | null
      /** Names and moods stay off the home screen. */
      hidden: boolean
    }
export type DaySnapshot = Extract<WidgetSnapshot, { state: 'ok' }>

/** A tap on a widget that writes. `day` is the one that was drawn: the phone may show a drawing for hours. */
export type WidgetTap = { day: string } & ({ habitId: string; done: boolean } | { mood: Mood })

/** What a tap area of a drawing asks for. The phone itself opens the app and links. */
export type WidgetClick =
  | { clickAction: 'OPEN_APP' }
  | { clickAction: 'OPEN_URI'; clickActionData: { uri: string } }
  | { clickAction: 'TICK'; clickActionData: { day: string; habitId: string; done: boolean } }
  | { clickAction: 'MOOD'; clickActionData: { day: string; mood: Mood } }

/** The snapshot as it will be once a tap is written. */
export function withTap(snapshot: DaySnapshot, tap: WidgetTap): DaySnapshot {
  if ('mood' in tap) return { ...snapshot, mood: tap.mood }
  const { habitId, done } = tap
  // Read again since the tap, it may know of it.
  if (snapshot.habits.some((habit) => habit.id === habitId && habit.done === done)) return snapshot
  return {
    ...snapshot,
    habits: snapshot.habits.map((habit) => (habit.id === habitId ? { ...habit, done } : habit)),
    done: Math.min(snapshot.due, Math.max(0, snapshot.done + (done ? 1 : -1))),
  }
}
