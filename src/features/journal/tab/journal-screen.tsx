import { useState } from 'react'
import { ActivityIndicator, StyleSheet, View } from 'react-native'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import { useOutbox } from '@/core/data/use-outbox'
import { useToday } from '@/core/day/use-today'
import { useNotebook } from '@/core/look/notebook'
import { hasPath } from '@/core/paths'
import { useUserId } from '@/core/session/session'
import { tap } from '@/ui/haptics'
import { SkeletonFeed } from '@/ui/motion/press'
import { PrintedButton, QuietButton } from '@/ui/notebook-kit'
import { SavedCopyNote, WillSync } from '@/ui/offline-notices'
import { RecyclingList } from '@/ui/recycling-list'
import { opening } from '@/ui/screen/open-path'
import { go } from '@/ui/screen-kit'
import { EmptyState, LoadError } from '@/ui/states'
import { JournalNumbers, JournalTitle } from './journal-head'
import { MonthHeading, PageRow } from './journal-row'
import { rowsOf, streakOf } from './journal-rules'
import { useJournal } from './use-journal'

/** Older days are asked for while there are still so many screens to scroll. */
const SCREENS_AHEAD = 3

type Journal = ReturnType<typeof useJournal>

/** All diary pages, newest first. */
export function Journal() {
  const look = useNotebook()
  const { top } = useSafeAreaInsets()
  const uid = useUserId()
  const today = useToday()
  const { items: outbox } = useOutbox(uid)
  const journal = useJournal(uid)
  // The first older days are asked for by hand. Whoever wants them wants to scroll on.
  const [scrollsOn, setScrollsOn] = useState(false)

  const { pages, leaveFor } = journal
  const rows = rowsOf(pages?.days ?? [], outbox)
  const leaving = (path: string) =>
    hasPath(path)
      ? (date: string) => {
          tap()
          leaveFor(date)
          go(`${path}?date=${date}`)
        }
      : undefined
  const [openPage, openDay] = [leaving('/diary'), leaving('/day')]
  const showMore = () => {
    setScrollsOn(true)
    return journal.loadMore()
  }

  return (
    <View style={[styles.screen, { backgroundColor: look.page, paddingTop: top }]}>
      <RecyclingList
        data={rows}
        refreshing={journal.refreshing}
        onRefresh={journal.refresh}
        drawDistance={700}
        getItemType={({ kind }) => kind}
        contentContainerStyle={styles.list}
        onEndReachedThreshold={SCREENS_AHEAD}
        onEndReached={() => scrollsOn && journal.older === 'idle' && journal.loadMore()}
        ListHeaderComponent={
          <Head
            uid={uid}
            journal={journal}
            streak={pages ? streakOf(pages, today) : 0}
            writes={rows.length > 0 && !rows.some((row) => row.kind !== 'month' && row.date === today)}
          />
        }
        ListEmptyComponent={<NoPages journal={journal} />}
        ListFooterComponent={<Foot journal={journal} onMore={showMore} />}
        renderItem={({ item }) =>
          item.kind === 'month' ? (
            <MonthHeading month={item.month} />
          ) : (
            <PageRow day={item} today={today} waiting={item.waiting} onPage={openPage} onDay={openDay} />
          )
        }
      />
    </View>
  )
}

type HeadProps = { uid: string; journal: Journal; streak: number; writes: boolean }

function Head({ uid, journal, streak, writes }: HeadProps) {
  const { pages, savedAt, failed, reload } = journal
  const write = opening('/diary')
  return (
    <View>
      <JournalTitle />
      {savedAt && <SavedCopyNote savedAt={savedAt} onRetry={reload} style={styles.note} />}
      <WillSync uid={uid} style={styles.note} />
      {failed && !!pages?.days.length && (
        <View style={styles.note}>
          <LoadError compact title="Couldn't refresh your journal" onRetry={reload} />
        </View>
      )}
      {writes && write && !failed && (
        <PrintedButton label="Write today" icon="create-outline" onPress={write} style={styles.write} />
      )}
      {!!pages?.total && <JournalNumbers total={pages.total} streak={streak} />}
    </View>
  )
}

function NoPages({ journal: { waiting, failed, pages, reload } }: { journal: Journal }) {
  const write = opening('/diary')
  if (waiting) return <SkeletonFeed count={3} />
  if (failed || !pages) return <LoadError title="Couldn't load your journal" onRetry={reload} />
  return (
    <EmptyState
      icon="book-outline"
      title="Your journal starts here"
      subtitle="Every day you write lands here. Your first page takes a minute."
      action={write && { label: 'Write today', onPress: write }}
    />
  )
}

function Foot({ journal: { pages, older, loadMore }, onMore }: { journal: Journal; onMore: () => void }) {
  const look = useNotebook()
  if (older === 'loading') return <ActivityIndicator color={look.amber} style={styles.foot} />
  if (older === 'failed') {
    return (
      <View style={styles.foot}>
        <LoadError compact title="Couldn't load older days" onRetry={loadMore} />
      </View>
    )
  }
  return pages?.hasMore ? <QuietButton label="Show older days" onPress={onMore} style={styles.foot} /> : null
}

const styles = StyleSheet.create({
  screen: { flex: 1 },
  list: { paddingHorizontal: 18, paddingTop: 12, paddingBottom: 28 },
  note: { marginBottom: 14 },
  write: { marginBottom: 14 },
  // As high as the button in every state, so that the list's end keeps still.
  foot: { minHeight: 40, justifyContent: 'center', marginTop: 4 },
})
