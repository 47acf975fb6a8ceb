import { LegendList, type LegendListRef } from '@legendapp/list/react-native'
import { memo, type ReactElement, type ReactNode, type Ref, useImperativeHandle, useRef, useState } from 'react'
import { type LayoutChangeEvent, type NativeScrollEvent, StyleSheet, View } from 'react-native'
import { useNotebook } from '@/core/look/notebook'
import { tap } from '@/ui/haptics'
import { Icon } from '@/ui/icon'
import { PressDim } from '@/ui/notebook/press-dim'
import { RecycledRow } from '@/ui/recycled-row'
import { useIsSeen } from '@/ui/while-seen'
import { around, holds, type Part, whole } from './part-of-talk'

/** Closer to the end than this, one reads what comes in, and the list follows it. */
const NEAR_END = 120
const OLDER_AHEAD_SCREENS = 3
/** Until rows that only now come into the list stand there. */
const DRAWN_MS = 60
/** A far row is measured on the way there, so that the first try may end beside it. */
const LOOK_AGAIN_MS = [250, 500, 750]
const WALKED_SCREENS = 3
const LED_MS = 900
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
  /** Until then a row is being led to: that the list still stands at its end says nothing. */
  const leading = useRef(0)
  const [nearEnd, setNearEnd] = useState(true)
  const [isLow, setLow] = useState(false)
  const [part, setPart] = useState<Part>(whole)
  const shown = around(rows, part)

  const tell = (near: boolean) => {
    if (near === nearEnd) return
    setNearEnd(near)
    onNearEnd?.(near)
  }
  const look = (id: string, place: number, animated: boolean) =>
    list.current?.scrollToKey({ key: id, viewPosition: place, animated })
  const toRow = async (id: string, place = 0.5) => {
    tell(false)
    leading.current = Date.now() + LED_MS
    if (!holds(shown, id)) setPart({ at: id })
    // Not before the list knows that it needn't stay at its end.
    await new Promise((done) => setTimeout(done, DRAWN_MS))
    // The way to a far row is long, and its rows are measured only as one passes them.
    void look(id, place, isInView(list.current, id, WALKED_SCREENS))
    for (const wait of LOOK_AGAIN_MS) setTimeout(() => !isInView(list.current, id) && look(id, place, false), wait)
    setTimeout(() => {
      const isAtEnd = !!list.current?.getState().isAtEnd
      if (isAtEnd) setNearEnd(true)
      if (isAtEnd) onNearEnd?.(true)
    }, LED_MS)
  }
  const toEnd = (animated = true) => {
    leading.current = 0
    tell(true)
    if (!shown.hasNewer) return void list.current?.scrollToEnd({ animated })
    setPart(whole)
    setTimeout(() => void list.current?.scrollToEnd({ animated: false }), DRAWN_MS)
  }
  useImperativeHandle(ref, () => ({ toEnd, toRow: (id, place) => void toRow(id, place), isNearEnd: () => nearEnd }))

  const scrolled = ({ contentOffset, contentSize, layoutMeasurement }: NativeScrollEvent) => {
    if (Date.now() - edge.current.moved > STILL_MOVING_MS) edge.current.at = contentOffset.y + layoutMeasurement.height
    if (Date.now() < leading.current) return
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
        onStartReached={() => (shown.older ? setPart(shown.older) : onOlder?.())}
        onEndReachedThreshold={OLDER_AHEAD_SCREENS}
        onEndReached={() => shown.newer && setPart(shown.newer)}
        onScroll={({ nativeEvent }) => scrolled(nativeEvent)}
        onLayout={laidOut}
        ListHeaderComponent={<View style={styles.side}>{above}</View>}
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

/** Whether a row is in view, or no more than so many screens away from it. */
function isInView(list: LegendListRef | null, id: string, screens = 0) {
  const state = list?.getState()
  const at = state?.positionByKey(id)
  if (!state || at === undefined) return false
  const { scroll, scrollLength } = state
  return at >= scroll - 1 - screens * scrollLength && at < scroll + (1 + screens) * scrollLength
}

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
  content: { paddingTop: 12, paddingBottom: 8 },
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
