/*
 * Loads the progress numbers, adds the pages that still wait in the outbox, and lays the result
 * out as cards. The merge happens on each render and not in the load, so the screen follows the
 * outbox without asking the server again. One set of statistics then feeds all the cards built
 * here, which keeps their numbers in agreement.
 */
import { StyleSheet, View } from 'react-native'
import { useLoad } from '@/core/data/use-load'
import { useOutbox } from '@/core/data/use-outbox'
import { useToday } from '@/core/day/use-today'
import { face, kicker, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { grouped } from '@/core/numbers'
import { useUserId } from '@/core/session/session'
import { Icon } from '@/ui/icon'
import { CountUp } from '@/ui/motion-kit'
import { Card, CardHead, PageHeader, Seal, StatRow, StatTile } from '@/ui/notebook-kit'
import { Page } from '@/ui/page'
import { PlacedCards } from '@/ui/placed-cards'
import { EmptyState } from '@/ui/states'
import { MoodBars } from './mood-bars'
import { type ProgressStats, statsOf, withWaitingPages } from './progress-rules'
import { loadProgress } from './progress-store'
import { RecentMoods } from './recent-moods'

const CARDS = ['week compare', 'patterns']

/** The diary in numbers: how often, how long, and in which moods. */
export default function Progress() {
  const uid = useUserId()
  const today = useToday()
  const { items: outbox } = useOutbox(uid)
  // There is no key until the user is known. The day is part of it because streaks and the month
  // depend on it, so numbers loaded yesterday do not pass for those of today.
  const load = useLoad(
    uid ? `progress:${uid}:${today}` : null,
    () => loadProgress(uid, today),
    ['journal_entries', 'users'],
    'progress',
  )
  return (
    <Page
      header={<PageHeader eyebrow="Your journal" title="Progress" />}
      together
      load={load}
      failed="Couldn't load your progress"
    >
      {(known) => {
        // This comes before the check for zero pages: someone whose first page is still waiting on
        // the phone sees numbers, not the empty state.
        const pages = withWaitingPages(known, outbox)
        if (pages.count === 0) {
          return (
            <EmptyState
              icon="stats-chart-outline"
              title="No progress yet"
              subtitle="Write your first page and this screen will quietly fill with streaks, moods, and word counts."
            />
          )
        }
        // The count is handed on beside the statistics, since it covers all pages while the word
        // and mood totals cover only the loaded ones.
        const stats = statsOf(pages, today)
        return (
          <>
            <Summary count={pages.count} stats={stats} />
            <Tiles count={pages.count} stats={stats} />
            <MoodBars stats={stats} />
            <PlacedCards place="progress" facts={{ uid }} order={CARDS} />
            <Writing stats={stats} />
            <RecentMoods pages={stats.recent} />
          </>
        )
      }}
    </Page>
  )
}

type Props = { count: number; stats: ProgressStats }

/**
 * Only exactly 1 takes the singular, so zero reads "0 days". A word whose plural is not made with
 * an "s" needs the third argument.
 */
const counted = (n: number, one: string, more = `${one}s`) => (n === 1 ? one : more)

/**
 * The big number counts all pages, the sentence below it only the words of the last year, which is
 * why it names that span. With a streak of 3 and 9 words it reads "3 days in your current streak.
 * 9 words written in the last year." Without a streak that part falls away, and a book badge
 * stands where the seal would be.
 */
function Summary({ count, stats: { current, totalWords } }: Props) {
  const look = useNotebook()
  const words = `${grouped(totalWords)} ${counted(totalWords, 'word')} written in the last year`
  return (
    <Card style={styles.summary}>
      <View style={styles.words}>
        <Text role="heading" aria-level={2} style={kicker(look)}>
          All time
        </Text>
        <View style={styles.count}>
          <CountUp
            value={count}
            format={grouped}
            style={face(look, 'bold', 40, { lineHeight: 48, letterSpacing: -1 })}
          />
          <Text style={face(look, 'semibold', 16, { lineHeight: 22 })}>{counted(count, 'page')}</Text>
        </View>
        <Text style={face(look, 'regular', 14, { lineHeight: 20, color: look.inkSoft })}>
          {current > 0 ? `${current} ${counted(current, 'day')} in your current streak. ${words}.` : words}
        </Text>
      </View>
      {current > 0 ? (
        <Seal value={current} label="in a row" />
      ) : (
        <View style={[styles.badge, { backgroundColor: look.amber }]}>
          <Icon name="book" size={22} color={look.amberInk} />
        </View>
      )}
    </Card>
  )
}

/**
 * The longest streak can't be shown lower than the current one, because the statistics take the
 * greater of the two.
 */
function Tiles({ count, stats: { current, longest, thisMonth } }: Props) {
  return (
    <>
      <StatRow>
        <StatTile label="Current streak" value={current} mark="🔥" sub={counted(current, 'day')} />
        <StatTile label="Longest streak" value={longest} mark="🏆" sub={counted(longest, 'day')} />
      </StatRow>
      <StatRow>
        <StatTile label="Total pages" value={count} mark="📖" />
        <StatTile label="This month" value={thisMonth} mark="🗓️" />
      </StatRow>
    </>
  )
}

/**
 * The average leaves out pages without words, so the total divided by it can give fewer pages than
 * were written: 11 words on two of five pages show as 6.
 */
function Writing({ stats: { totalWords, avgWords } }: Pick<Props, 'stats'>) {
  const look = useNotebook()
  const boxes = [
    { value: totalWords, label: 'words written' },
    { value: avgWords, label: 'avg per page' },
  ]
  return (
    <Card>
      <CardHead title="Writing" />
      <View style={styles.row}>
        {boxes.map(({ value, label }) => (
          <View key={label} style={[styles.box, { backgroundColor: look.raised }]}>
            <CountUp value={value} format={grouped} style={face(look, 'bold', 22, { lineHeight: 28 })} />
            <Text style={face(look, 'regular', 12.5, { lineHeight: 17, color: look.inkSoft })}>{label}</Text>
          </View>
        ))}
      </View>
    </Card>
  )
}

/**
 * The number and its unit may wrap, so a long count in large text moves the word below it instead
 * of running out of the card. The two writing boxes share the width evenly.
 */
const styles = StyleSheet.create({
  summary: { flexDirection: 'row', alignItems: 'center', gap: 14 },
  words: { flex: 1 },
  count: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'baseline', columnGap: 8 },
  badge: { width: 48, height: 48, borderRadius: 24, alignItems: 'center', justifyContent: 'center' },
  row: { flexDirection: 'row', gap: 10 },
  box: { flex: 1, padding: 12, borderRadius: 14 },
})
