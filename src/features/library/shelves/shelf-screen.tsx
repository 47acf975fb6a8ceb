import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { useKeptText } from '@/core/data/use-kept-text'
import { useNotebook } from '@/core/look/notebook'
import { Icon } from '@/ui/icon'
import { ListPage } from '@/ui/list-page'
import { SkeletonFeed } from '@/ui/motion/press'
import { HeaderAction, PageHeader } from '@/ui/notebook-kit'
import { goBack, Soft } from '@/ui/screen-kit'
import { AddSheet } from '../catalogue/add-sheet'
import { ShelfSearch } from '../catalogue/shelf-search'
import { type LibraryItem, STATUS_META } from '../item-rules'
import { type Niche, nicheIcon, nicheLabel } from '../shelf-names'
import { type StatusFilter, StatusFilterRow } from '../status-chips'
import { ItemSheet } from './item-sheet'
import { NotReady } from './not-ready'
import { ShelfCard } from './shelf-card'
import { FROM_ITS_TOP, inRows, PRIVATE, withStatus } from './shelf-rules'
import { ACROSS, ThingRow } from './thing-row'
import { useLibrary } from './use-library'
import { useMoves } from './use-moves'

/** One choice for all shelves, whoever uses the phone. */
const VIEW_KEY = 'wendlow:library:shelfView'

const CARDS = 'Tap anything to add a label or a thought. Its full page is one more tap from there.'
const COVERS = 'Tap a cover for its page. Hold it to add a label or a thought here.'

const statusOf = ({ status }: LibraryItem) => ({
  line: STATUS_META[status].label,
  lineColor: STATUS_META[status].color,
})

/** One shelf, as cards or as covers. */
export function ShelfScreen({ uid, niche }: { uid: string; niche: Niche }) {
  const look = useNotebook()
  const library = useLibrary(uid)
  const { load } = library
  const { move, isMoving } = useMoves(uid)
  const [view, setView] = useKeptText(VIEW_KEY)
  const [filter, setFilter] = useState<StatusFilter>('all')
  const [openId, setOpenId] = useState<string | null>(null)
  const [isAdding, setAdding] = useState(false)

  const isReady = load.data?.state === 'ready'
  const onShelf = library.items.filter((item) => item.niche === niche)
  const items = withStatus(onShelf, filter)
  const isGrid = view === 'grid'
  const count = onShelf.length

  return (
    <>
      <ListPage
        header={
          <PageHeader
            title={nicheLabel(niche)}
            eyebrow={isReady ? `${count} ${count === 1 ? 'thing' : 'things'}` : 'Library'}
            mark={<Icon name={nicheIcon(niche)} size={22} color={look.inkSoft} />}
            onBack={() => goBack('/library')}
            right={
              isReady && (
                <>
                  {count > 0 && (
                    <HeaderAction
                      icon={isGrid ? 'list-outline' : 'grid-outline'}
                      label={isGrid ? 'Show as a list' : 'Show as covers'}
                      onPress={() => setView(isGrid ? 'list' : 'grid')}
                    />
                  )}
                  <HeaderAction showLabel icon="add" label="Add" onPress={() => setAdding(true)} />
                </>
              )
            }
          />
        }
        load={load}
        failed="Couldn't load your library"
        waiting={<SkeletonFeed count={3} />}
        data={inRows(isReady ? items : [], isGrid ? ACROSS : 1)}
        maintainVisibleContentPosition={FROM_ITS_TOP}
        getItemType={() => (isGrid ? 'covers' : 'card')}
        renderItem={({ item: row, index }) =>
          isGrid ? (
            <ThingRow place={index} items={row.items} lineOf={statusOf} onHold={setOpenId} />
          ) : (
            <View>
              {row.items.map((item) => (
                <ShelfCard key="card" item={item} isMoving={isMoving(item.id)} onOpen={setOpenId} onMove={move} />
              ))}
            </View>
          )
        }
        empty={isReady && emptyShelf(count, filter)}
        above={
          load.data?.state === 'missing' ? (
            <NotReady />
          ) : (
            isReady && (
              <>
                <ShelfSearch uid={uid} niche={niche} items={library.items} onMove={move} />
                <View style={styles.filter}>
                  <StatusFilterRow items={onShelf} chosen={filter} onChoose={setFilter} />
                </View>
              </>
            )
          )
        }
        ListFooterComponent={
          isReady ? (
            <View style={styles.below}>
              {items.length > 0 && <Soft size={13} text={isGrid ? COVERS : CARDS} />}
              <Soft size={13} text={PRIVATE} />
            </View>
          ) : null
        }
      />
      <AddSheet
        uid={uid}
        shelf={niche}
        items={library.items}
        find={isAdding ? '' : null}
        onClose={() => setAdding(false)}
      />
      <ItemSheet
        uid={uid}
        item={library.items.find(({ id }) => id === openId) ?? null}
        onClose={(id) => setOpenId((now) => (now === id ? null : now))}
        onChange={library.patch}
        onRemoved={library.remove}
      />
    </>
  )
}

function emptyShelf(count: number, filter: StatusFilter) {
  if (count === 0 || filter === 'all') {
    const subtitle = 'Search above and tap anything to put it here.'
    return { icon: 'library-outline', title: 'This shelf is empty', subtitle } as const
  }
  const subtitle = 'Tap All to see everything on this shelf.'
  return { icon: STATUS_META[filter].icon, title: 'Nothing here with that status', subtitle }
}

const styles = StyleSheet.create({
  filter: { marginBottom: 12 },
  below: { gap: 10, marginTop: 4 },
})
