import { useDeferredValue, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { useLoad } from '@/core/data/use-load'
import { useToday } from '@/core/day/use-today'
import { ListPage } from '@/ui/list-page'
import { SkeletonFeed } from '@/ui/motion/press'
import { HeaderAction, PageHeader, QuietButton } from '@/ui/notebook-kit'
import { go, LinkText, SearchField, Soft } from '@/ui/screen-kit'
import { LoadError } from '@/ui/states'
import { AddSheet } from '../catalogue/add-sheet'
import { STATUS_META } from '../item-rules'
import { loadMyNotes } from '../lines/notes-store'
import { loadMyQuotes } from '../lines/quotes-store'
import { loadFinishes, loadMoves } from '../moves-store'
import { type StatusFilter, StatusFilterRow } from '../status-chips'
import { UpNextRow } from '../up-next/up-next-row'
import { applyUpNext } from '../up-next/up-next-rules'
import { ComfortShelf } from './comfort-shelf'
import { Counts, InTheMiddle } from './counts'
import { HomeRowView, shelfRows, thingRows } from './home-rows'
import { ItemSheet } from './item-sheet'
import { Labels } from './labels'
import { Lately } from './lately'
import { NewShelfSheet } from './new-shelf-sheet'
import { thingPath } from './open-thing'
import { searchRows } from './search-rules'
import { SharedShelves } from './shared-shelves'
import { finishedInYear, labelsOf, latelyOf, PRIVATE, shelvesOf, withStatus } from './shelf-rules'
import { listOf, useLibrary } from './use-library'

/** So few are seen at a glance. */
const FEW = 3
/** One letter is nothing to look for in a catalogue or among kept lines. */
const SHORTEST = 2

/** All shelves, what one is in the middle of, and what was finished and thought lately. */
export function HomeScreen({ uid }: { uid: string }) {
  const today = useToday()
  const { load, items, change, patch, remove } = useLibrary(uid)
  const finishes = useLoad(uid && `library-finishes:${uid}`, () => loadFinishes(uid), ['library_events'])
  const moves = useLoad(uid && `library-moves:${uid}`, () => loadMoves(uid), ['library_events'])
  const notes = useLoad(uid && `library-thoughts:${uid}`, () => loadMyNotes(uid), ['library_notes'])

  const [text, setText] = useState('')
  const query = useDeferredValue(text).trim()
  const kept = useLoad(text ? `library-kept:${uid}` : null, () => loadMyQuotes(uid), ['library_quotes'])
  const [filter, setFilter] = useState<StatusFilter>('all')
  const [openId, setOpenId] = useState<string | null>(null)
  const [isNaming, setNaming] = useState(false)
  const [adding, setAdding] = useState<string | null>(null)

  const isSearching = query !== ''
  const isLong = query.length >= SHORTEST
  const isReady = load.data?.state === 'ready'
  const shelves = shelvesOf(items)
  const finished = listOf(finishes.data)

  const rows = () => {
    if (isSearching) return searchRows(query, items, listOf(kept.data))
    if (filter !== 'all') return thingRows(withStatus(items, filter))
    return shelves.length > 0 ? shelfRows(shelves) : []
  }
  const empty = () => {
    if (isSearching) {
      return {
        icon: 'search-outline',
        title: 'Nothing matches',
        subtitle: 'Nothing on your shelves has that in its title, its creator, your labels or your thoughts.',
        action: isLong ? { label: 'Find it to add', onPress: () => setAdding(query) } : undefined,
      } as const
    }
    if (filter !== 'all') {
      const { icon, label } = STATUS_META[filter]
      const subtitle = `Things you mark ${label.toLowerCase()} on any shelf show up here.`
      return { icon, title: 'Nothing here yet', subtitle }
    }
    return {
      icon: 'library-outline',
      title: 'No shelves yet',
      subtitle:
        'A shelf is one thing you are into. Music, anime, boxing, philosophy. Make one, open it, and search inside it.',
      action: { label: 'Add a book, show or anything', onPress: () => setAdding('') },
    } as const
  }
  const data = isReady ? rows() : []

  return (
    <>
      <ListPage
        header={
          <PageHeader
            title="Library"
            right={isReady && <HeaderAction showLabel icon="add" label="Add" onPress={() => setAdding('')} />}
          />
        }
        load={load}
        failed="Couldn't load your library"
        waiting={<SkeletonFeed count={3} />}
        data={data}
        getItemType={({ kind }) => kind}
        renderItem={({ item: row }) => <HomeRowView row={row} onNewShelf={() => setNaming(true)} onOpen={setOpenId} />}
        empty={isReady && empty()}
        above={
          isReady && (
            <>
              <Soft size={13} text={PRIVATE} style={styles.says} />
              <SharedShelves uid={uid} />
              {(items.length > FEW || text !== '') && (
                <SearchField
                  placeholder="Search everything you have"
                  value={text}
                  onChangeText={setText}
                  style={styles.search}
                />
              )}
              {isSearching ? (
                kept.failed &&
                isLong && <LoadError compact title="Couldn't search your kept lines" onRetry={kept.reload} />
              ) : (
                <>
                  {items.length > 0 && (
                    <Counts
                      all={items.length}
                      doing={withStatus(items, 'doing').length}
                      finished={finishedInYear(items, finished, today)}
                      year={today.slice(0, 4)}
                    />
                  )}
                  <InTheMiddle items={withStatus(items, 'doing')} onHold={setOpenId} onAll={() => setFilter('doing')} />
                  <UpNextRow
                    uid={uid}
                    items={items}
                    onSaved={(ids) => change((all) => applyUpNext(all, ids))}
                    onOpen={(id) => go(thingPath(id))}
                  />
                  {(items.length > 0 || filter !== 'all') && (
                    <View style={styles.filter}>
                      <StatusFilterRow items={items} chosen={filter} onChoose={setFilter} />
                    </View>
                  )}
                </>
              )}
            </>
          )
        }
        ListFooterComponent={
          !isReady ? null : isSearching ? (
            isLong && data.length > 0 ? (
              <LinkText
                icon="search"
                label={`Find ${query} in books, anime, films and more`}
                onPress={() => setAdding(query)}
                style={styles.find}
              />
            ) : null
          ) : (
            <View style={styles.below}>
              {filter === 'all' && items.length === 0 && (
                <QuietButton label="Make a shelf" onPress={() => setNaming(true)} style={styles.make} />
              )}
              {filter === 'all' && items.length > 0 && (
                <ComfortShelf items={items} finishes={finished} load={finishes} />
              )}
              <Lately entries={latelyOf(items, listOf(moves.data), listOf(notes.data))} />
              <Labels labels={labelsOf(items)} onPress={setText} />
            </View>
          )
        }
      />
      <AddSheet uid={uid} items={items} find={adding} onClose={() => setAdding(null)} />
      <NewShelfSheet visible={isNaming} shelves={shelves.map(({ niche }) => niche)} onClose={() => setNaming(false)} />
      <ItemSheet
        uid={uid}
        item={items.find(({ id }) => id === openId) ?? null}
        onClose={() => setOpenId(null)}
        onChange={patch}
        onRemoved={remove}
      />
    </>
  )
}

const styles = StyleSheet.create({
  says: { marginBottom: 14 },
  search: { marginBottom: 14 },
  filter: { marginBottom: 12 },
  below: { marginTop: 6 },
  find: { marginTop: 8, paddingVertical: 8 },
  // Right below the other way to begin.
  make: { alignSelf: 'center', marginTop: -48, marginBottom: 20 },
})
