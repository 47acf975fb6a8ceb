import { useState } from 'react'
import { ActivityIndicator, StyleSheet, View } from 'react-native'
import { useOutbox, useWithSent } from '@/core/data/use-outbox'
import { useToday } from '@/core/day/use-today'
import { useNotebook } from '@/core/look/notebook'
import { hasPath } from '@/core/paths'
import { useUserId } from '@/core/session/session'
import { tap } from '@/ui/haptics'
import { ListPage } from '@/ui/list-page'
import { SkeletonFeed } from '@/ui/motion/press'
import { PrintedButton, QuietButton } from '@/ui/notebook-kit'
import { WillSync } from '@/ui/offline-notices'
import { opening } from '@/ui/screen/open-path'
import { go } from '@/ui/screen-kit'
import { LoadError } from '@/ui/states'
import { UnsavedPages } from '../diary/unsaved-pages'
import { JournalNumbers, JournalTitle } from './journal-head'
import { MonthHeading, PageRow } from './journal-row'
import { rowsOf, streakOf, withWaiting } from './journal-rules'
import { useJournal } from './use-journal'

/** Older days are asked for while there are still so many screens to scroll. */
const SCREENS_AHEAD = 3

type Journal = ReturnType<typeof useJournal>

/** All diary pages, newest first. */
export function Journal() {
  const uid = useUserId()
  const today = useToday()
  const { items: waiting } = useOutbox(uid)
  const journal = useJournal(uid)
  // The first older days are asked for by hand. Whoever wants them wants to scroll on.
  const [scrollsOn, setScrollsOn] = useState(false)

  const { pages, failed, leaveFor } = journal
  const outbox = useWithSent(uid, waiting, pages?.read)
  const rows = rowsOf(pages?.days ?? [], outbox)
  const run = pages && withWaiting(pages, outbox)
  const total = pages && run ? pages.total + run.days.length - pages.days.length : 0
  const none = !pages?.days.length
  const write = opening('/diary')
  const writes = rows.length > 0 && !rows.some((row) => row.kind !== 'month' && row.date === today)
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
    <ListPage
      lead={<JournalTitle />}
      // A page that waits on this phone isn't the whole journal.
      load={{ ...journal, data: failed && none ? (rows.length > 0 ? rows : null) : pages }}
      failed="Couldn't load your journal"
      failedAgain={none ? undefined : "Couldn't refresh your journal"}
      waiting={<SkeletonFeed count={3} />}
      empty={{
        icon: 'book-outline',
        title: 'Your journal starts here',
        subtitle: 'Every day you write lands here. Your first page takes a minute.',
        action: write && { label: 'Write today', onPress: write },
      }}
      above={
        <>
          <WillSync uid={uid} style={styles.above} />
          <UnsavedPages uid={uid} style={styles.above} />
          {writes && write && !failed && (
            <PrintedButton label="Write today" icon="create-outline" onPress={write} style={styles.above} />
          )}
          {total > 0 && <JournalNumbers total={total} streak={run ? streakOf(run, today) : 0} />}
        </>
      }
      data={rows}
      drawDistance={700}
      getItemType={({ kind }) => kind}
      onEndReachedThreshold={SCREENS_AHEAD}
      onEndReached={() => scrollsOn && journal.older === 'idle' && journal.loadMore()}
      ListFooterComponent={<Foot journal={journal} onMore={showMore} />}
      renderItem={({ item }) =>
        item.kind === 'month' ? (
          <MonthHeading month={item.month} />
        ) : (
          <PageRow
            day={item}
            today={today}
            waiting={item.waiting}
            onPage={openPage}
            // A page can be written ahead; its day has yet to come.
            onDay={item.date > today ? undefined : openDay}
          />
        )
      }
    />
  )
}

function Foot({ journal: { hasOlder, older, loadMore }, onMore }: { journal: Journal; onMore: () => void }) {
  const look = useNotebook()
  if (older === 'loading') return <ActivityIndicator color={look.amber} style={styles.foot} />
  if (older === 'failed') {
    return (
      <View style={styles.foot}>
        <LoadError compact title="Couldn't load older days" onRetry={loadMore} />
      </View>
    )
  }
  return hasOlder ? <QuietButton label="Show older days" onPress={onMore} style={styles.foot} /> : null
}

const styles = StyleSheet.create({
  above: { marginBottom: 14 },
  // As high as the button in every state, so that the list's end keeps still.
  foot: { minHeight: 40, justifyContent: 'center', marginTop: 4 },
})
