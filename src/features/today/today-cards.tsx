import type { ReactNode } from 'react'
import { shiftDay } from '@/core/days'
import { hasPath } from '@/core/paths'
import { FAITH_ENABLED } from '@/core/switches'
import { UnsavedPages } from '@/features/journal/diary/unsaved-pages'
import { Card } from '@/ui/notebook/card'
import { SkeletonCard } from '@/ui/notebook/skeleton-card'
import { SavedCopyNote, WillSync } from '@/ui/offline-notices'
import { LoadError } from '@/ui/states'
import { CheckinCard } from './checkin-card'
import { HabitsCard } from './habits-card'
import { HardDayCard } from './hard-day/hard-day-card'
import { HowPeopleSeeYou } from './how-people-see-you'
import { PageCard } from './page-card'
import { RecentPages } from './recent-pages'
import { StatTiles } from './stat-tiles'
import { StreakCard } from './streak-card'
import { TodaySoFar } from './today-so-far'
import type { TodayView } from './use-today-view'

export type TodaySlot = {
  name: string
  /** What the day's mood, the person's settings and what is known so far decide. */
  when?: (today: TodayView) => boolean
  /** Today's own. */
  card?: (today: TodayView) => ReactNode
}

const hasJournal = ({ pages }: TodayView) => pages !== null

/**
 * Today from top to bottom. A place without a card is filled by the feature that bears its name in its `joins.ts`:
 *
 *   cards: { today: { birthday: { card: async () => (await import('./birthday-today')).BirthdayToday } } }
 *
 * A card loads its own data, draws nothing while it has nothing to show, and brings its own margin below.
 */
export const FIRST_CARDS: TodaySlot[] = [
  {
    name: 'journal failed',
    when: ({ data, pages }) => data.journal.failed && pages !== null && !data.savedAt,
    card: ({ reload }) => (
      <Card>
        <LoadError compact title="Couldn't load your journal" onRetry={reload} />
      </Card>
    ),
  },
  {
    name: 'saved copy',
    when: ({ data }) => data.savedAt !== null,
    card: ({ data, reload }) => (
      <SavedCopyNote savedAt={data.savedAt ?? ''} onRetry={reload} style={{ marginBottom: 10 }} />
    ),
  },
  { name: 'will sync', card: ({ uid }) => <WillSync uid={uid} style={{ marginBottom: 10 }} /> },
  { name: 'unsaved pages', card: ({ uid }) => <UnsavedPages uid={uid} style={{ marginBottom: 10 }} /> },
  {
    name: 'how people see you',
    when: ({ asksProfile, quiet }) => asksProfile && !quiet && hasPath('/settings'),
    card: ({ uid }) => <HowPeopleSeeYou uid={uid} />,
  },
  { name: 'support', when: ({ support }) => support },
  // These ask at once, and themselves wait for the mood or the settings before they show. Their buttons are plain while
  // there is no page today.
  { name: 'circles waiting' },
  { name: 'month note' },
  { name: 'on this day' },
  { name: 'prayers', when: ({ settings }) => FAITH_ENABLED && !settings.hidden_kinds.includes('faith') },
  { name: 'birthday' },
  { name: 'from your library', when: ({ quiet, moodKnown }) => moodKnown && !quiet },
  { name: 'steps' },
  { name: 'up next', when: ({ moodKnown, family }) => moodKnown && (family ?? 'neutral') === 'neutral' },
  {
    name: 'streak',
    when: ({ data, pages }) => pages !== null || (data.journal.loading && hasPath('/diary')),
    card: ({ data, pages, family, date }) =>
      pages === null ? (
        <SkeletonCard height={106} />
      ) : (
        <StreakCard
          streak={pages.streak}
          best={bestOf(data, pages)}
          count={pages.count}
          family={family}
          openDay={pages.yesterdayOpen ? shiftDay(date, -1) : null}
          week={pages.week}
        />
      ),
  },
  { name: 'page', when: () => hasPath('/diary'), card: (today) => <PageCard today={today} /> },
  {
    name: 'check-in',
    when: ({ moodKnown, data }) => moodKnown || data.moods.waiting,
    card: ({ uid, latest, checkinsToday, onCheckin, onCheckinGone, moodKnown }) =>
      moodKnown ? (
        <CheckinCard uid={uid} latest={latest} checkins={checkinsToday} onSaved={onCheckin} onGone={onCheckinGone} />
      ) : (
        <SkeletonCard height={245} />
      ),
  },
]

/** The server doesn't know of a page that waits on this phone. */
const bestOf = (data: TodayView['data'], { streak }: { streak: number }) =>
  Math.max(data.profile.data?.longest_streak ?? 0, streak)

/** What lies below the first screenful, and comes after it. */
export const LATER_CARDS: TodaySlot[] = [
  { name: 'suggestion', when: ({ suggestion }) => suggestion !== null && hasPath(suggestion.href) },
  {
    name: 'hard day',
    when: ({ moodKnown, settings }) => moodKnown && settings.suggestions,
    card: ({ uid, date, family, heavy, supportNeeded }) => (
      <HardDayCard uid={uid} date={date} family={family} heavy={heavy} support={supportNeeded} />
    ),
  },
  {
    name: 'numbers',
    when: hasJournal,
    card: ({ data, pages }) =>
      pages && <StatTiles thisMonth={pages.thisMonth} best={bestOf(data, pages)} count={pages.count} />,
  },
  {
    name: 'today so far',
    card: ({ items, date, itemsFailed, reload }) => (
      <TodaySoFar items={items} date={date} failed={itemsFailed} onRetry={reload} />
    ),
  },
  { name: 'habits after writing', when: ({ page }) => page !== null },
  { name: 'routine' },
  { name: 'to-dos' },
  { name: 'money' },
  { name: 'habits', card: (today) => <HabitsCard today={today} /> },
  { name: "yesterday's habits" },
  { name: "today's step" },
  { name: 'week in numbers' },
  { name: 'weekly review' },
  { name: 'plan steps' },
  { name: 'team goals' },
  { name: 'challenges' },
  { name: 'still true' },
  {
    name: 'recent pages',
    when: ({ pages }) => !!pages?.recent.length,
    card: ({ pages }) => pages && <RecentPages pages={pages.recent} />,
  },
]
