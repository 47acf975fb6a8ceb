import { useEffect, useEffectEvent, useMemo, useState } from 'react'
import type { OutboxItem } from '@/core/data/outbox'
import { loadAllInView } from '@/core/data/pages'
import { useLoad } from '@/core/data/use-load'
import { useOutbox, useWithSent } from '@/core/data/use-outbox'
import { type DayItem, hiddenFilter } from '@/core/day/day-lines'
import { DEFAULT_DAY_SETTINGS } from '@/core/day/day-settings'
import { useNow } from '@/core/day/use-today'
import { shiftDay } from '@/core/days'
import { ONBOARDING_V2, ONBOARDING_V2_SINCE } from '@/core/session/onboarding'
import { useCurrentLines } from '@/features/health/use-show-calories'
import { dayTables, followDayItems, useWithWaiting } from '@/features/journal/day-items'
import { type GonePages, useGonePages } from '@/features/journal/gone-pages'
import { type KeptPage, useKeptPages } from '@/features/journal/kept-pages'
import { aDayAgo, type CheckinRow, withWaiting } from '@/features/moods/checkin-store'
import {
  currentSignal,
  familyOf,
  isHeavy,
  needsSupport,
  newestCheckin,
  suggestionFor,
} from '@/features/moods/mood-signal-rules'
import { pickPrompt } from '@/features/moods/prompt-rules'
import { useThanksNudge } from './hard-day/use-thanks-nudge'
import { onQuickCheckin } from './quick-log/quick-log-host'
import { asksFirst, journalOf, waitingLines } from './today-rules'
import { kept, LoadProblem, stillThere, type TodayJournal } from './today-store'
import { useHeldLines } from './use-held-lines'
import { useTodayData } from './use-today-data'

/** Without the newer welcome no account counts as new for want of its answers. */
const ONBOARDING_SINCE = ONBOARDING_V2 ? ONBOARDING_V2_SINCE : null

/** What Today knows, and what its cards are given: see `today-cards.tsx`. */
export function useTodayView(uid: string) {
  const data = useTodayData(uid)
  const { today, journal, moods, profile, checkinSaved } = data
  const now = useQuarterHour()
  const { items: waiting } = useOutbox(uid)
  const outbox = useWithSent(uid, waiting, journal.data?.read ?? 0)
  const stored = useStored(journal.data, useGonePages(uid), useKeptPages(uid, data.newerPages))
  const pages = usePages(stored, today, profile.data?.streak_days ?? 0, outbox)
  /** Today's page, also where it waits on a phone that knows of no others. */
  const page = pages ? pages.page : (waitingLines(outbox).find(({ date }) => date === today) ?? null)
  const [promptShift, setPromptShift] = useState(0)

  const painted = useFirstPaint(data.begun)

  const settings = data.settings.known ?? DEFAULT_DAY_SETTINGS
  const { hidden_kinds, suggestions, support_card } = settings
  // Asked for together with the rest. Whoever hides some of them on a new phone sees none until that is known.
  const lines = useLoad(
    uid && painted ? `day-lines:${uid}:${today}:${hidden_kinds}` : null,
    async (written) => {
      const read = Date.now()
      const { items, failed } = await followDayItems(uid, today, hidden_kinds, written)
      // After a write, the lines of what couldn't be read would go as if they had been taken back.
      if (failed.length > 0 && (written || items.length === 0)) throw new LoadProblem(false)
      return kept(uid, 'lines', { day: today, items, read })
    },
    dayTables,
  )
  const savedLines = data.savedLines?.day === today ? data.savedLines : null
  const known = lines.data ?? savedLines
  const unlisted = useWithSent(uid, waiting, known?.read)
  const current = useWithWaiting(unlisted, today, useCurrentLines(uid, known?.items ?? NONE))
  const { items, release } = useHeldLines(data.settings.known ? hiddenFilter(current, hidden_kinds) : NONE, today)

  const knownPages = pages ? [...(pages.page ? [pages.page] : []), ...pages.recent] : []
  const unread = useWithSent(uid, waiting, moods.read)
  // The phone's own copy may be older than a day, and doesn't know what was tapped since.
  const checkins = withWaiting(moods.checkins ?? [], unread).filter(({ at }) => at >= aDayAgo(now.getTime()))
  const checkinsToday = checkins.filter(({ local_date }) => local_date === today)
  const family = familyOf(
    currentSignal({ today, yesterday: shiftDay(today, -1), checkinsToday, pages: knownPages, now }),
  )
  const heavy = isHeavy(checkins, family)
  const moodKnown = moods.checkins !== null
  const supportNeeded = moodKnown && needsSupport(checkins, knownPages, today, shiftDay)
  // The check-ins that call for it get too old while somebody reads whom to call.
  const [supportHeld, holdSupport] = useState(false)
  const support = (supportNeeded && support_card) || supportHeld
  const suggests = moodKnown && suggestions && !support
  const thanksDue = useThanksNudge(uid, today, family, suggests)

  const onCheckin = (row: CheckinRow) => {
    checkinSaved(row)
    setPromptShift(0)
  }
  const hear = useEffectEvent(onCheckin)
  useEffect(() => onQuickCheckin((row) => hear(row)), [])

  // The phone's own copy sends nobody away.
  const first = profile.answered && !data.savedAt ? asksFirst(profile.answered, ONBOARDING_SINCE) : null
  return {
    uid,
    date: today,
    now,
    data,
    /** True once the first cards are on the screen. */
    painted,
    pages,
    page,
    family,
    heavy,
    support,
    holdSupport,
    /** As `support`, whatever the person's settings say. */
    supportNeeded,
    /** On a hard day the rest of the screen keeps low. */
    quiet: heavy || support,
    moodKnown,
    checkinsToday,
    latest: newestCheckin(checkinsToday) ?? null,
    prompt: pickPrompt(family, now, promptShift, heavy),
    anotherPrompt: () => setPromptShift(promptShift + 1),
    settings,
    suggestion: suggests ? suggestionFor(family, now, { thanksDue }) : null,
    items,
    /** Not where the whole screen says that it is what the phone kept, and that was an empty day. */
    itemsFailed: (lines.failed || data.settings.failed) && items.length === 0 && !(data.savedAt && savedLines),
    isNew: first === 'onboarding',
    asksProfile: first === 'profile',
    onCheckin,
    onCheckinGone: data.checkinGone,
    /** What was written down in a sheet above this screen shows as soon as that is closed. */
    showAdded: release,
    refresh: () => {
      release()
      return Promise.all([data.refresh(), lines.reload()])
    },
    /** Everything once more, for "Try again". What is written is followed by itself. */
    reload: () => Promise.all([data.reload(), lines.reload(), loadAllInView()]),
  }
}

const NONE: DayItem[] = []

/** Every time zone changes its hour at one of these. */
const QUARTER_HOUR = 900_000

// Hooks of their own, so that both stay the same from one drawing to the next, and the cards that show them too.
function useQuarterHour(): Date {
  const now = useNow(QUARTER_HOUR)
  return new Date(now)
}
const useStored = (journal: TodayJournal | null | undefined, gone: GonePages, newer: readonly KeptPage[]) =>
  useMemo(() => journal && stillThere(journal, gone, newer), [journal, gone, newer])
const usePages = (journal: TodayJournal | null | undefined, today: string, run: number, outbox: OutboxItem[]) =>
  useMemo(() => (journal ? journalOf(journal, today, run, outbox) : null), [journal, today, run, outbox])

/** True once what was drawn when `begun` turned true is on the screen. */
function useFirstPaint(begun: boolean): boolean {
  const [painted, setPainted] = useState(false)
  useEffect(() => {
    if (!begun) return
    const frame = requestAnimationFrame(() => setTimeout(() => setPainted(true), 0))
    return () => cancelAnimationFrame(frame)
  }, [begun])
  return painted
}

export type TodayView = ReturnType<typeof useTodayView>
