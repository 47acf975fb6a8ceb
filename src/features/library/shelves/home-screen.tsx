import { useDeferredValue, useRef, useState } from 'react'
import { StyleSheet } from 'react-native'
import { useLoad } from '@/core/data/use-load'
import { ListPage } from '@/ui/list-page'
import { SkeletonFeed } from '@/ui/motion/press'
import { HeaderAction, PageHeader } from '@/ui/notebook-kit'
import type { RecyclingListRef } from '@/ui/recycling-list'
import { LinkText, SearchField, Soft } from '@/ui/screen-kit'
import { LoadError } from '@/ui/states'
import { AddSheet } from '../catalogue/add-sheet'
import { STATUS_META } from '../item-rules'
import { loadMyQuotes } from '../lines/quotes-store'
import type { StatusFilter } from '../status-chips'
import { type HomeRow, HomeRowView, shelfRows, thingRows } from './home-rows'
import { ItemSheet } from './item-sheet'
import { NewShelfSheet } from './new-shelf-sheet'
import { NotReady } from './not-ready'
import { AboveShelves, BelowShelves } from './overview'
import { searchRows } from './search-rules'
import { SharedShelves } from './shared-shelves'
import { FROM_ITS_TOP, PRIVATE, shelvesOf, withStatus } from './shelf-rules'
import { useHome } from './use-home'
import { listOf } from './use-library'

/** So few are seen at a glance. */
const FEW = 3
/** One letter is nothing to look for in a catalogue or among kept lines. */
const SHORTEST = 2

/** All shelves, what one is in the middle of, and what was finished and thought lately. */
export function HomeScreen({ uid }: { uid: string }) {
  const home = useHome(uid)
  const { load, items, patch, remove } = home.library
  const list = useRef<RecyclingListRef<HomeRow>>(null)
  const [text, setText] = useState('')
  const query = useDeferredValue(text).trim()
  const kept = useLoad(uid && `library-kept:${uid}`, () => loadMyQuotes(uid), ['library_quotes'], 'library-kept')
  const [filter, setFilter] = useState<StatusFilter>('all')
  const [openId, setOpenId] = useState<string | null>(null)
  const [isNaming, setNaming] = useState(false)
  /** What the sheet that adds things opens with. */
  const [adding, setAdding] = useState<string | null>(null)

  const isReady = load.data?.state === 'ready'
  const isSearching = query !== ''
  const isLong = query.length >= SHORTEST
  const isReading = isLong && kept.loading
  const shelves = shelvesOf(items)

  const rows = (): HomeRow[] => {
    if (!isReady) return []
    if (isSearching) return searchRows(query, items, listOf(kept.data))
    if (filter !== 'all') return thingRows(withStatus(items, filter))
    return shelves.length > 0 ? shelfRows(shelves) : []
  }
  const data = rows()

  const lookFor = (label: string) => {
    setText(label)
    list.current?.scrollToOffset({ offset: 0, animated: false })
  }

  const above = isReady && (
    <>
      <Soft size={13} text={PRIVATE} style={styles.says} />
      <SharedShelves niches={home.shared} />
      {(items.length > FEW || text !== '') && (
        <SearchField
          placeholder="Search everything you have"
          value={text}
          onChangeText={setText}
          busy={isReading}
          style={styles.search}
        />
      )}
      {!isSearching && <AboveShelves uid={uid} home={home} filter={filter} onFilter={setFilter} onHold={setOpenId} />}
      {isLong && kept.failed && !kept.data && (
        <LoadError compact title="Couldn't search your kept lines" onRetry={kept.reload} />
      )}
    </>
  )
  const below = isSearching ? (
    <LinkText
      icon="search"
      label={`Find ${query} in books, anime, films and more`}
      onPress={() => setAdding(query)}
      style={styles.find}
    />
  ) : (
    <BelowShelves home={home} filter={filter} onNewShelf={() => setNaming(true)} onLabel={lookFor} />
  )

  return (
    <>
      <ListPage
        ref={list}
        header={
          <PageHeader
            title="Library"
            right={isReady && <HeaderAction showLabel icon="add" label="Add" onPress={() => setAdding('')} />}
          />
        }
        together
        load={load}
        failed="Couldn't load your library"
        waiting={<SkeletonFeed count={3} />}
        data={data}
        maintainVisibleContentPosition={FROM_ITS_TOP}
        getItemType={({ kind }) => kind}
        renderItem={({ item: row, index }) => (
          <HomeRowView row={row} place={index} onNewShelf={() => setNaming(true)} onOpen={setOpenId} />
        )}
        empty={
          isReady &&
          !isReading &&
          (isSearching ? nothingFound(isLong && (() => setAdding(query))) : nothingHere(filter, setAdding))
        }
        above={load.data?.state === 'missing' ? <NotReady /> : above}
        ListFooterComponent={isReady && (!isSearching || (isLong && data.length > 0)) ? below : null}
      />
      <AddSheet uid={uid} items={items} find={adding} onClose={() => setAdding(null)} />
      <NewShelfSheet visible={isNaming} shelves={shelves.map(({ niche }) => niche)} onClose={() => setNaming(false)} />
      <ItemSheet
        uid={uid}
        item={items.find(({ id }) => id === openId) ?? null}
        onClose={(id) => setOpenId((now) => (now === id ? null : now))}
        onChange={patch}
        onRemoved={remove}
      />
    </>
  )
}

const nothingFound = (onFind: false | (() => void)) =>
  ({
    icon: 'search-outline',
    title: 'Nothing matches',
    subtitle: 'Nothing on your shelves has that in its title, its creator, your labels or your thoughts.',
    action: onFind ? { label: 'Find it to add', onPress: onFind } : undefined,
  }) as const

function nothingHere(filter: StatusFilter, onAdd: (title: string) => void) {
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
    action: { label: 'Add a book, show or anything', onPress: () => onAdd('') },
  } as const
}

const styles = StyleSheet.create({
  says: { marginBottom: 14 },
  search: { marginBottom: 14 },
  find: { marginTop: 8, paddingVertical: 8 },
})
