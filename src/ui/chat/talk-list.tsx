import { LegendList, type LegendListRef } from '@legendapp/list/react-native'
import { memo, type ReactElement, type ReactNode, type Ref, useImperativeHandle, useRef, useState } from 'react'
import { type LayoutChangeEvent, type NativeScrollEvent, StyleSheet, View } from 'react-native'
import { useNotebook } from '@/core/look/notebook'
import { tap } from '@/ui/haptics'
import { Icon } from '@/ui/icon'
import { PressDim } from '@/ui/notebook/press-dim'
import { RecycledRow } from '@/ui/recycled-row'
import { useIsSeen } from '@/ui/while-seen'
import { around, holds, type Part, partAt, whole } from './part-of-talk'

/** Closer to the end than this, one reads what comes in, and the list follows it. */
const NEAR_END = 120
const OLDER_AHEAD_SCREENS = 3
/** Until rows that only now come into the list stand there. */
const DRAWN_MS = 60
/** The way to what is nearer than this is shown; to what lies further one jumps. */
const WALKED_SCREENS = 3
/** Rows are measured only as one comes by, which moves the place that one goes to: so one goes there until it moves no more. */
const LOOK_AGAIN_MS = 250
const LOOKS = 20
const SETTLED_LOOKS = 2
const SLOWEST_MS = 1500
const ROOM_ABOVE = 12
/** In less than this, as the keyboard may leave it, the way to the end would lie over what stands above the talk. */
const ROOM_FOR_TO_END = 72
/** While the keyboard rises, the list is told of each step, and late of where it stands. */
const STILL_MOVING_MS = 150

export type TalkListRef = {
  toEnd: (animated?: boolean) => void
  /** Brings a row into view, by default to its middle: 0 is the top. */
  toRow: (id: string, place?: number) => void
  /** Whether one reads the newest, and not further up. */
  isNearEnd: () => boolean
  /** How often somebody has scrolled, or was led somewhere. */
  moves: () => number
}

type Props<Row extends { id: string }> = {
  ref?: Ref<TalkListRef>
  /** The oldest first. Another talk is another list: give it a `key`. */
  rows: readonly Row[]
  /** As one scrolls, what was drawn for one row is used for the next: whatever remembers something needs a `key`. */
  renderRow: (row: Row) => ReactNode
  /** The room below each row. */
  gap?: number
  /** Above the oldest row and below the newest. */
  above?: ReactNode
  below?: ReactNode
  empty?: ReactElement | null
  /** Wants the older rows, well before the oldest one comes into view. */
  onOlder?: () => void
  onNearEnd?: (near: boolean) => void
  /** Floats at the list's lower left. */
  floating?: ReactNode
}

/** A talk: it begins at its end and stays there while one reads the newest, and else keeps what one reads where it is. */
export function TalkList<Row extends { id: string }>(props: Props<Row>) {
  return <Talk {...props} isSeen={useIsSeen()} />
}

/** What comes while a page lies over it is drawn once it is seen again. */
const Talk = memo(List, (_, { isSeen }) => !isSeen) as typeof List

function List<Row extends { id: string }>({
  ref,
  rows,
  renderRow,
  gap = 8,
  above,
  below,
  empty,
  onOlder,
  onNearEnd,
  floating,
}: Props<Row> & { isSeen: boolean }) {
  const list = useRef<LegendListRef>(null)
  /** How far down the talk the list's lower end lies, and when it last moved without anybody scrolling. */
  const edge = useRef({ at: 0, moved: 0 })
  /** The way on which the list is led to a place. Meanwhile it says nothing where it stands. */
  const way = useRef<object | null>(null)
  const moves = useRef(0)
  const headHeight = useRef(0)
  const [nearEnd, setNearEnd] = useState(true)
  const [isLow, setLow] = useState(false)
  const [part, setPart] = useState<Part>(whole)
  const shown = around(rows, part)

  const tell = (near: boolean) => {
    if (near === nearEnd) return
    setNearEnd(near)
    onNearEnd?.(near)
  }
  /**
   * Goes to a place, and again until the list stays there or somebody scrolls; null: it isn't there yet. `offset` is where it lies, for the way to be shown:
   * while the list itself glides, it counts what it hasn't measured anew, and ends beside the place.
   */
  const lead = async (go: () => Promise<void> | null | undefined, offset: ((now: State) => number) | null) => {
    const own = {}
    way.current = own
    moves.current += 1
    // Not before the list knows whether it is to stay at its end.
    await wait(DRAWN_MS)
    if (way.current !== own || !list.current) return
    if (offset) list.current.getNativeScrollRef().scrollTo({ y: offset(list.current.getState()), animated: true })
    else await Promise.race([go(), wait(SLOWEST_MS)])
    let last = Number.NaN
    for (let looks = 0, settled = 0; looks < LOOKS && settled < SETTLED_LOOKS; looks++) {
      await wait(LOOK_AGAIN_MS)
      if (way.current !== own || !list.current) return
      const { scroll } = list.current.getState()
      const isGliding = offset && scroll !== last
      last = scroll
      if (isGliding) continue
      // Asked once more before it has gone, the list would begin to wait anew.
      const went = go()
      await Promise.race([went, wait(SLOWEST_MS)])
      if (way.current !== own || !list.current) return
      last = list.current.getState().scroll
      settled = went && last === scroll ? settled + 1 : 0
    }
    way.current = null
    const near = !!list.current && list.current.getState().distanceFromEnd < NEAR_END
    setNearEnd(near)
    onNearEnd?.(near)
  }
  const toRow = (id: string, place = 0.5) => {
    tell(false)
    if (!holds(shown, id)) setPart(partAt(rows, id))
    const offset = (now: State) => {
      const room = now.scrollLength - (now.sizes.get(id) ?? 0)
      return Math.max(0, ROOM_ABOVE + headHeight.current + (now.positionByKey(id) ?? 0) - place * room)
    }
    const now = list.current?.getState()
    const at = now?.positionByKey(id)
    const isNear = !!now && at !== undefined && Math.abs(at - now.scroll) < WALKED_SCREENS * now.scrollLength
    const go = () =>
      list.current?.getState().positionByKey(id) === undefined
        ? null
        : list.current.scrollToKey({ key: id, viewPosition: place, animated: false })
    void lead(go, isNear ? offset : null)
  }
  const toEnd = (animated = true) => {
    const now = list.current?.getState()
    const isNear = !!now && !shown.hasNewer && now.distanceFromEnd < WALKED_SCREENS * now.scrollLength
    tell(true)
    setPart(whole)
    const offset = ({ contentLength, scrollLength }: State) => contentLength - scrollLength
    const go = () => list.current?.scrollToEnd({ animated: false })
    void lead(go, animated && isNear ? offset : null)
  }
  /** On the way to a row its part stays: the next one may not hold it. */
  const goOn = (next: Part | null) => !way.current && next && setPart(next)
  useImperativeHandle(ref, () => ({ toEnd, toRow, isNearEnd: () => nearEnd, moves: () => moves.current }))

  const scrolled = ({ contentOffset, contentSize, layoutMeasurement }: NativeScrollEvent) => {
    // Of somebody who comes from its end to its beginning in one jump the list itself says nothing.
    if (!shown.older && contentOffset.y < OLDER_AHEAD_SCREENS * layoutMeasurement.height) onOlder?.()
    if (Date.now() - edge.current.moved > STILL_MOVING_MS) edge.current.at = contentOffset.y + layoutMeasurement.height
    if (way.current) return
    const below = contentSize.height - contentOffset.y - layoutMeasurement.height
    // Rows that are measured only now push the end away, and the list follows it.
    tell(!shown.hasNewer && (below < NEAR_END || !!list.current?.getState().isAtEnd))
  }
  /** The keyboard and what one writes take room from below: the rows that were in view go up with them. */
  const laidOut = ({ nativeEvent }: LayoutChangeEvent) => {
    setLow(nativeEvent.layout.height < ROOM_FOR_TO_END)
    if (nearEnd || edge.current.at === 0) return
    edge.current.moved = Date.now()
    const offset = Math.max(0, edge.current.at - nativeEvent.layout.height)
    void list.current?.scrollToOffset({ offset, animated: false })
  }
  return (
    <View style={styles.room}>
      <LegendList
        ref={list}
        data={shown.rows}
        // Rows that are there are drawn anew only when this changes.
        extraData={renderRow}
        keyExtractor={({ id }) => id}
        renderItem={({ item }) => (
          <RecycledRow value={item.id}>
            <View style={[styles.side, { paddingBottom: gap }]}>{renderRow(item)}</View>
          </RecycledRow>
        )}
        estimatedItemSize={72}
        recycleItems
        alignItemsAtEnd
        initialScrollAtEnd
        maintainScrollAtEnd={nearEnd && !shown.hasNewer}
        maintainScrollAtEndThreshold={0.2}
        maintainVisibleContentPosition
        onStartReachedThreshold={OLDER_AHEAD_SCREENS}
        onStartReached={() => (shown.older ? goOn(shown.older) : onOlder?.())}
        onEndReachedThreshold={OLDER_AHEAD_SCREENS}
        onEndReached={() => goOn(shown.newer)}
        onScroll={({ nativeEvent }) => scrolled(nativeEvent)}
        onUserScroll={() => {
          way.current = null
          moves.current += 1
        }}
        onLayout={laidOut}
        ListHeaderComponent={
          <View
            onLayout={({ nativeEvent }) => {
              headHeight.current = nativeEvent.layout.height
            }}
            style={styles.side}
          >
            {above}
          </View>
        }
        ListFooterComponent={<View style={styles.side}>{below}</View>}
        ListEmptyComponent={empty}
        keyboardShouldPersistTaps="handled"
        showsVerticalScrollIndicator={false}
        style={styles.list}
        contentContainerStyle={styles.content}
      />
      {floating && <View style={styles.floating}>{floating}</View>}
      {!nearEnd && !isLow && rows.length > 0 && <ToEnd onPress={() => toEnd()} />}
    </View>
  )
}

type State = ReturnType<LegendListRef['getState']>

const wait = (ms: number) => new Promise((done) => setTimeout(done, ms))

function ToEnd({ onPress }: { onPress: () => void }) {
  const look = useNotebook()
  return (
    <PressDim
      scaleTo={0.92}
      role="button"
      aria-label="To the newest message"
      onPress={() => {
        tap()
        onPress()
      }}
      style={[styles.toEnd, { backgroundColor: look.sheet, borderColor: look.lineStrong }]}
    >
      <Icon name="arrow-down" size={20} color={look.ink} />
    </PressDim>
  )
}

const styles = StyleSheet.create({
  room: { flex: 1 },
  list: { flex: 1 },
  content: { paddingTop: ROOM_ABOVE, paddingBottom: 8 },
  // The list lays its rows out itself, as wide as it is.
  side: { paddingHorizontal: 12 },
  floating: { position: 'absolute', left: 16, bottom: 12 },
  toEnd: {
    position: 'absolute',
    right: 16,
    bottom: 12,
    width: 44,
    height: 44,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: 22,
    borderWidth: 1,
  },
})
