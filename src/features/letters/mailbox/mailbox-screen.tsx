/*
 * Puts the whole mailbox on one page: tabs, rows, empty states, footer, and the sheet in which a
 * letter is read. The mailbox hook supplies the letters, the sealed letters to oneself, the drafts
 * and the current time; the rules sort them into piles on each render, and the chosen tab picks
 * the rows. The parent owns the tab and the desk for writing, while the filter of the read tab
 * lives here. Incoming links are routed from here too, to a tab, the desk or the reader.
 */
import { type ReactNode, useState } from 'react'
import { StyleSheet, useWindowDimensions, View } from 'react-native'
import { useFirstWait } from '@/core/data/use-first-wait'
import { useUserId } from '@/core/session/session'
import { useFontScale } from '@/platform/text-size'
import { ListPage } from '@/ui/list-page'
import { SkeletonFeed } from '@/ui/motion/press'
import { Card, Chip, HeaderAction, PageHeader } from '@/ui/notebook-kit'
import { ChipRow, ScrollRow, SectionLabel, Soft } from '@/ui/screen-kit'
import type { FutureLetter } from '../future/future-store'
import { ReaderSheet } from '../reader/reader-sheet'
import { useReader } from '../reader/use-reader'
import type { Write } from '../reader/write'
import { LinkEntry } from './link-entry'
import { MailRowView, rowsOf } from './mail-rows'
import { correspondents, FILTERS, type Filter, sorted, TABS, type Tab } from './mailbox-rules'
import { type LettersLink, useLettersLink } from './use-letters-link'
import { useMailbox } from './use-mailbox'

/**
 * Keyed by tab, so a new tab needs a name here, a count below and an empty state.
 */
const NAMES = { inbox: 'For you', transit: 'On the way', read: 'Opened', drafts: 'Drafts' }

/**
 * The read tab has no entry under its own name; it is looked up by filter, so the keys mix tabs
 * and filters.
 */
const EMPTY = {
  inbox: {
    title: 'No letters waiting',
    subtitle: 'When someone posts you a letter, it lands here after it has travelled.',
  },
  transit: {
    title: 'Nothing in transit',
    subtitle: 'Letters you post go out with the next post, at 8am, 2pm and 8pm.',
  },
  all: {
    title: 'Nothing read yet',
    subtitle: 'Letters you have read, and letters of yours that have landed, are kept here.',
  },
  sent: { title: 'Nothing of yours has landed yet', subtitle: 'Letters you post show here once they arrive.' },
  received: { title: 'Nothing received yet', subtitle: 'Letters you open are kept here.' },
  drafts: {
    title: 'No drafts',
    subtitle: 'Anything you start writing is kept here until it is posted, even if you close the app.',
  },
}

/** What the mailbox opens that others draw. */
export type Desk = {
  /** Something of it lies over the mailbox. */
  isOpen: boolean
  /**
   * Called bare by the buttons, with the draft from a draft's card, and with a start when a link
   * asks for writing.
   */
  write: Write
  writeToFuture: () => void
  /** In the header: the way to one's pen friends. */
  people?: ReactNode
  /** Nobody knows yet who asks to be pen friends. */
  isWaiting?: boolean
  /** Above what has come: who asks to be pen friends. */
  requests?: ReactNode
  /** Sealed letters to oneself, and whether the newest load of them failed. */
  future?: (letters: FutureLetter[], failed: boolean, onGone: (id: string) => void) => ReactNode
}

type Props = {
  link: LettersLink
  tab: Tab
  onTab: (tab: Tab) => void
  desk: Desk
}

/** A person's letters: what came, what travels, what was read, and what isn't posted yet. */
export function MailboxScreen({ link, tab, onTab, desk }: Props) {
  const uid = useUserId()
  const { load, mailbox, sealed, future, drafts, now, opened, gone } = useMailbox(uid)
  const reader = useReader(uid, mailbox.letters, now)
  // Kept here and not in the filter row, which is unmounted on other tabs, so the choice survives
  // a visit to another tab.
  const [filter, setFilter] = useState<Filter>('all')
  // Beside the way to one's pen friends, the title and the button's words want this much.
  const isWide = useWindowDimensions().width / useFontScale() > 380
  // Without data the page waits unless the load has failed. With data it goes on waiting only
  // while the load is fresh and the desk still doesn't know who asks to be pen friends, so that
  // requests don't push the letters down after they appear.
  const isWaiting = useFirstWait(load.data === null ? !load.failed : load.fresh && !!desk.isWaiting)
  const futureWaits = useFirstWait(future.loading)
  // Ready is stricter than loaded: it gates the footer, the row above the read letters and the
  // opening of links.
  const isReady = load.data?.state === 'ready' && !isWaiting
  const isMissing = load.data?.state === 'missing'
  const { write } = desk

  useLettersLink(link, {
    uid,
    isWriting: desk.isOpen,
    showTab: onTab,
    write: (start) => {
      // The reader is closed before the desk opens, here and for a letter to one's future self, so
      // that the two don't lie over each other.
      reader.close()
      write(start)
    },
    writeToFuture:
      sealed &&
      (() => {
        reader.close()
        desk.writeToFuture()
      }),
    openLink: isReady ? reader.openLink : null,
  })

  const piles = sorted(mailbox.letters, uid, now)
  const written = drafts.data ?? []
  // Sealed letters to oneself are drawn in the footer and not as rows, so they are added by hand:
  // two travelling and one sealed make 3. The read count ignores the filter.
  const counts = {
    inbox: piles.inbox.length,
    transit: piles.transit.length + (sealed?.length ?? 0),
    read: piles.read.length,
    drafts: written.length,
  }
  const rows = rowsOf(tab, { piles, mailbox, drafts: written, filter, uid })
  const isDrafts = tab === 'drafts'
  // An empty pile gets the general words, whatever the filter. With three received letters and the
  // filter on sent, the pile isn't empty but the list is, so the words for sent are shown.
  const nothing = tab === 'read' ? EMPTY[piles.read.length === 0 ? 'all' : filter] : EMPTY[tab]
  // A letter that was just posted may be missing from what was read before.
  const isUnsure = futureWaits || (load.failed && !load.savedAt)
  // On the transit tab, empty rows don't prove that nothing travels. The words are held back while
  // sealed letters are loading, after a failed load with no saved copy, or when the footer has
  // sealed letters to show.
  const showsEmpty = !isMissing && (tab !== 'transit' || !(isUnsure || sealed?.length))
  // Without a connection the page says once that it shows what was saved.
  const futureFailed = future.data === null ? !futureWaits : future.failed && !future.savedAt

  // Drafts have a load of their own, so their tab can list them while the letters are still
  // waiting. For the other tabs a wait is passed on as a load without data, which keeps half known
  // content from showing. When the mailbox is missing, rows are withheld on every tab, drafts
  // included. The reader sheet stands beside the list and not inside it, so changing tabs doesn't
  // unmount it.
  return (
    <>
      <ListPage
        header={
          <PageHeader
            title="Letters"
            right={
              !isMissing && (
                <>
                  {desk.people}
                  <HeaderAction
                    showLabel={isWide}
                    icon="create-outline"
                    label="Write a letter"
                    onPress={() => write()}
                  />
                </>
              )
            }
          />
        }
        load={isDrafts ? drafts : isWaiting ? { ...load, data: null } : load}
        failed={isDrafts ? "Couldn't load your drafts" : "Couldn't load your letters"}
        failedAgain="Could not refresh your letters. Pull down to try again."
        waiting={<SkeletonFeed count={3} />}
        above={
          isMissing ? (
            <Card>
              <Soft text="Letters are not ready yet. Check back soon." />
            </Card>
          ) : (
            <View style={styles.above}>
              <ScrollRow edge={18} chosen={TABS.indexOf(tab)} label="Letters">
                {TABS.map((key) => (
                  <Chip
                    key={key}
                    label={NAMES[key]}
                    count={counts[key] || undefined}
                    selected={tab === key}
                    onPress={() => onTab(key)}
                  />
                ))}
              </ScrollRow>
              {tab === 'inbox' && !isWaiting && desk.requests}
              {tab === 'read' && isReady && (
                <AboveRead
                  uid={uid}
                  letters={piles.read.length}
                  mailbox={mailbox}
                  filter={filter}
                  onFilter={setFilter}
                  onPerson={reader.openPerson}
                />
              )}
            </View>
          )
        }
        data={isMissing || (isWaiting && !isDrafts) ? [] : rows}
        getItemType={({ kind }) => kind}
        ItemSeparatorComponent={Gap}
        renderItem={({ item }) => <MailRowView row={item} uid={uid} now={now} reader={reader} write={write} />}
        empty={
          showsEmpty && {
            icon: isDrafts ? 'document-text-outline' : 'mail-outline',
            ...nothing,
            action: tab === 'inbox' ? { label: 'Write a letter', onPress: () => write() } : undefined,
          }
        }
        ListFooterComponent={
          isReady ? (
            <View style={styles.below}>
              {tab === 'inbox' && (
                <>
                  <LinkEntry onOpen={reader.openLink} />
                  {sealed && <Chip icon="hourglass-outline" label="Write to future you" onPress={desk.writeToFuture} />}
                </>
              )}
              {tab === 'transit' && (sealed || futureFailed) && desk.future?.(sealed ?? [], futureFailed, gone)}
            </View>
          ) : null
        }
      />
      <ReaderSheet
        uid={uid}
        now={now}
        mailbox={mailbox}
        reader={reader}
        write={write}
        // A letter whose link answers late waits until whoever began to write meanwhile is done.
        waits={desk.isOpen}
        onOpened={opened}
        onReported={() => void load.reload()}
      />
    </>
  )
}

type AboveReadProps = {
  uid: string
  /**
   * The size of the read pile before filtering. A filtered count could reach zero and take the
   * chips away, leaving no way back to the other filters.
   */
  letters: number
  /**
   * Asks for no more than the letters, in whatever type the counting rule accepts.
   */
  mailbox: { letters: Parameters<typeof correspondents>[0] }
  filter: Filter
  onFilter: (filter: Filter) => void
  onPerson: (id: string) => void
}

/** With whom one writes, and whose letters are listed. */
function AboveRead({ uid, letters, mailbox, filter, onFilter, onPerson }: AboveReadProps) {
  // Counts all letters exchanged with somebody, also sealed and travelling ones. The people can
  // therefore appear while the read pile is empty and the filters are hidden, and choosing a
  // filter changes none of the numbers.
  const people = correspondents(mailbox.letters, uid)
  return (
    <>
      {people.length > 0 && (
        <View>
          <SectionLabel text="Letters with" />
          <ScrollRow edge={18}>
            {people.map(({ id, name, count }) => (
              <Chip
                key={id}
                person={name}
                label={name}
                count={count}
                spoken={`${count === 1 ? '1 letter' : `${count} letters`} with ${name}`}
                onPress={() => onPerson(id)}
              />
            ))}
          </ScrollRow>
        </View>
      )}
      {letters > 0 && (
        <ChipRow>
          {FILTERS.map(({ key, label }) => (
            <Chip small key={key} label={label} selected={filter === key} onPress={() => onFilter(key)} />
          ))}
        </ChipRow>
      )}
    </>
  )
}

/**
 * Defined outside the screen so that it stays the same component between renders; one made inside
 * would be remounted each time.
 */
const Gap = () => <View style={styles.gap} />

/**
 * The label row takes back 10 of these 12 points with a negative margin, so a change to the gap
 * has to be matched there.
 */
const styles = StyleSheet.create({
  above: { gap: 14, marginBottom: 14 },
  below: { flexDirection: 'row', flexWrap: 'wrap', gap: 10, marginTop: 18 },
  gap: { height: 12 },
})
