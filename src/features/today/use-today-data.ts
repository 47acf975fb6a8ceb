import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { type Load, useLoad } from '@/core/data/use-load'
import { knownDaySettings } from '@/core/day/day-settings'
import { useToday } from '@/core/day/use-today'
import type { KeptPage } from '@/features/journal/kept-pages'
import type { CheckinRow } from '@/features/moods/checkin-store'
import { useDeletedCheckins } from '@/features/moods/use-deleted-checkins'
import {
  journalSavedAt,
  kept,
  keptHabits,
  LoadProblem,
  loadHabits,
  loadJournal,
  loadMoods,
  loadProfile,
  newerPages,
  partKey,
  type SavedToday,
  savedToday,
  withHabitDay,
} from './today-store'

/** What the phone kept stands in until the server has answered. Undefined: nothing is known yet. */
const shownOf = <T>(load: Load<T>, saved: T | undefined): T | undefined =>
  load.data ?? (load.loading || load.failed ? saved : undefined) ?? undefined

/** Everything Today shows of its own, each part loaded by itself so that none waits for another. */
export function useTodayData(uid: string) {
  const today = useToday()
  const saved = useSaved(uid)
  const [savedAt, setSavedAt] = useState<string | null>(null)

  const [newer, setNewer] = useState<KeptPage[] | null>(null)
  const lookForNewer = () => newerPages(uid).then(setNewer)

  const journalOrCopy = async () => {
    // On a line on which this hangs, a page that was just saved shows all the same.
    void lookForNewer()
    try {
      const journal = await loadJournal(uid)
      setSavedAt(null)
      return journal
    } catch (problem) {
      const offline = problem instanceof LoadProblem && problem.offline
      setSavedAt(offline ? await journalSavedAt(uid) : null)
      void lookForNewer()
      throw problem
    }
  }
  // What is shown is dated, so it also stands on the next day, until that is loaded or if there is no network at midnight.
  const keyFor = (part: Parameters<typeof partKey>[0]) => (uid ? partKey(part, uid) : null)
  const profile = useLoad(keyFor('profile'), () => loadProfile(uid), ['users', 'journal_entries'])
  const journal = useLoad(keyFor('journal'), journalOrCopy, ['journal_entries'])
  const moods = useLoad(keyFor('moods'), () => loadMoods(uid), ['mood_checkins'])
  const settings = useLoad(keyFor('settings'), () => knownDaySettings(uid), ['day_settings'])
  const habits = useLoad(keyFor('habits'), () => loadHabits(uid, today), ['habits', 'habit_logs'])

  const rest = () => Promise.all([profile, moods, settings, habits].map((part) => part.reload()))
  const reload = () => Promise.all([journal.reload(), rest()])
  useNewDay(today, reload)

  const [early, setEarly] = useState<CheckinRow | null>(null)
  const moodsShown = shownOf(moods, saved?.moods)
  // It stays the same from one answer to the next: sixteen moods that move are drawn with it.
  const { change: changeMoods } = moods
  const checkinSaved = (row: CheckinRow) => {
    setEarly(row)
    changeMoods((data) => kept(uid, 'moods', { ...data, checkins: withCheckin(data.checkins ?? [], row) }))
  }
  const checkinGone = (id: string) => {
    setEarly((row) => (row?.id === id ? null : row))
    changeMoods((data) =>
      kept(uid, 'moods', { ...data, checkins: data.checkins?.filter((row) => row.id !== id) ?? null }),
    )
  }
  useDeletedCheckins(checkinGone)
  return {
    today,
    /** False for the moment in which the phone looks up what it kept. */
    begun: saved !== null,
    /** Nothing of an earlier visit stands in: the first cards come with their answers. */
    isNewPhone: saved !== null && !saved.journal,
    savedAt,
    profile: { ...profile, data: shownOf(profile, saved?.profile), answered: profile.fresh ? profile.data : null },
    journal: { ...journal, data: shownOf(journal, saved?.journal) },
    /** Pages that the phone has kept since the journal was read. */
    newerPages: newer ?? saved?.newer ?? NO_PAGES,
    habits: {
      ...habits,
      data: shownOf(habits, saved?.habits),
      /** Nothing is ticked on what the phone kept, until the server has had its say. */
      live: habits.data !== null || habits.failed,
      /** A day was written: it shows at once, and no rule has a claim on it any more. */
      written: (habitId: string, day: string, status: string | null) =>
        habits.change((now) => keptHabits(uid, withHabitDay(now, habitId, day, status))),
    },
    settings: {
      /** Null while nobody knows what is hidden. */
      known: shownOf(settings, saved?.settings ?? undefined) ?? null,
      failed: settings.failed,
    },
    moods: {
      waiting: moods.loading && !moodsShown,
      /** Of the last day; null while unknown. */
      checkins: moodsShown?.checkins ? withCheckin(moodsShown.checkins, moods.data ? null : early) : null,
      read: moodsShown?.read ?? 0,
    },
    savedLines: saved?.lines,
    rooms: saved?.rooms,
    reload,
    /** All of it, for whoever pulls the screen down. */
    refresh: () => Promise.all([journal.refresh(), rest()]),
    checkinSaved,
    checkinGone,
  }
}

const NO_PAGES: KeptPage[] = []

export type TodayData = ReturnType<typeof useTodayData>

const withCheckin = (checkins: CheckinRow[], row: CheckinRow | null): CheckinRow[] =>
  row ? [row, ...checkins.filter(({ id }) => id !== row.id)] : checkins

/** Null until the phone has looked. */
function useSaved(uid: string): SavedToday | null {
  const [state, setState] = useState<{ uid: string; saved: SavedToday } | null>(null)
  useEffect(() => {
    let live = true
    savedToday(uid).then((saved) => live && setState({ uid, saved }))
    return () => {
      live = false
    }
  }, [uid])
  return state?.uid === uid ? state.saved : null
}

/** A phone that lay open over night loads the new day. */
function useNewDay(today: string, load: () => void) {
  const shown = useRef(today)
  const begin = useEffectEvent(load)
  useEffect(() => {
    if (shown.current === today) return
    shown.current = today
    begin()
  }, [today])
}
