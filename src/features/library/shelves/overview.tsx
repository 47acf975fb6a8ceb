import { StyleSheet, View } from 'react-native'
import { useToday } from '@/core/day/use-today'
import { QuietButton } from '@/ui/notebook-kit'
import { go } from '@/ui/screen-kit'
import { type StatusFilter, StatusFilterRow } from '../status-chips'
import { UpNextRow } from '../up-next/up-next-row'
import { applyUpNext } from '../up-next/up-next-rules'
import { ComfortShelf } from './comfort-shelf'
import { Counts, InTheMiddle } from './counts'
import { Labels } from './labels'
import { Lately } from './lately'
import { thingPath } from './open-thing'
import { finishedInYear, labelsOf, latelyOf, withStatus } from './shelf-rules'
import type { Home } from './use-home'

type AboveProps = {
  uid: string
  home: Home
  filter: StatusFilter
  onFilter: (filter: StatusFilter) => void
  /** Opens a thing's sheet. */
  onHold: (id: string) => void
}

/** What stands above the shelves. */
export function AboveShelves({ uid, home, filter, onFilter, onHold }: AboveProps) {
  const today = useToday()
  const { items, patch } = home.library
  const doing = withStatus(items, 'doing')
  if (items.length === 0 && filter === 'all') return null
  return (
    <>
      {items.length > 0 && (
        <Counts
          all={items.length}
          doing={doing.length}
          finished={finishedInYear(items, home.finished, today)}
          year={today.slice(0, 4)}
        />
      )}
      <InTheMiddle items={doing} onHold={onHold} onAll={() => onFilter('doing')} />
      <UpNextRow
        uid={uid}
        items={items}
        onSaved={(ids) =>
          applyUpNext(items, ids).forEach((item, at) => {
            if (item !== items[at]) patch(item.id, { up_next_pos: item.up_next_pos })
          })
        }
        onOpen={(id) => go(thingPath(id))}
      />
      <View style={styles.filter}>
        <StatusFilterRow items={items} chosen={filter} onChoose={onFilter} />
      </View>
    </>
  )
}

type BelowProps = { home: Home; filter: StatusFilter; onNewShelf: () => void; onLabel: (label: string) => void }

/** What stands below the shelves, or below the things of one status. */
export function BelowShelves({ home, filter, onNewShelf, onLabel }: BelowProps) {
  const { items } = home.library
  return (
    <View style={styles.below}>
      {filter === 'all' &&
        (items.length === 0 ? (
          <QuietButton label="Make a shelf" onPress={onNewShelf} style={styles.make} />
        ) : (
          <ComfortShelf items={items} finishes={home.finished} load={home.finishes} />
        ))}
      <Lately entries={latelyOf(items, home.moves, home.notes)} />
      <Labels labels={labelsOf(items)} onPress={onLabel} />
    </View>
  )
}

const styles = StyleSheet.create({
  filter: { marginBottom: 12 },
  below: { marginTop: 6 },
  // Right below the other way to begin.
  make: { alignSelf: 'center', marginTop: -48, marginBottom: 20 },
})
