import { useIsFocused } from 'expo-router'
import { type ReactNode, useEffect, useEffectEvent, useRef, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { useFirstLook } from '@/core/data/first-look'
import { onAppState } from '@/platform/app-state'
import { Gliding } from '@/ui/motion/gliding'
import { SkeletonCard } from '@/ui/notebook/skeleton-card'
import { kept, type TodayRooms } from './today-store'
import type { TodayView } from './use-today-view'

/** On the slowest line: what gave way earlier would move the page twice. */
const LONGEST_MS = 10_000
/** By then what came last has been drawn. */
const DRAWN_MS = 1000
/** Between two cards on Today. */
export const GAP = 10

/**
 * The room of the cards that stand above today's page. Each has its copy a moment later, or on a day's first opening none yet, and
 * they would push that page away from under the finger: until they have come, each holds the room that it took before.
 */
export function useRooms({ uid, date, data: { begun, rooms, journal } }: TodayView) {
  const waits = useFirstLook(LONGEST_MS)
  const inView = useIsFocused()
  const [now] = useState(() => new Map<string, number>())
  const saved = useRef<TodayRooms>(undefined)
  const keep = useEffectEvent(() => {
    // Without a network some never came.
    if (journal.failed) return
    const left = Object.fromEntries(now)
    const known = saved.current ?? rooms
    saved.current = kept(uid, 'rooms', { day: date, heights: known?.day === date ? known.heights : left, left })
  })
  useEffect(() => {
    if (waits || !begun || !inView) return
    const timer = setTimeout(() => keep(), DRAWN_MS)
    const stop = onAppState((state) => state === 'background' && keep())
    return () => {
      clearTimeout(timer)
      stop()
    }
  }, [waits, begun, inView])

  const held = rooms?.day === date ? rooms.left : rooms?.heights
  return {
    waits,
    /** With the gap below it. */
    heightOf: (name: string) => held?.[name] ?? 0,
    note: (name: string, height: number) => void now.set(name, height),
    /** Whether it has something to show by now. */
    isThere: (name: string) => (now.get(name) ?? 0) > 0,
  }
}

type Props = { height: number; onHeight: (height: number) => void; children: ReactNode }

export function KeptRoom({ height, onHeight, children }: Props) {
  const [isEmpty, setEmpty] = useState(true)
  const holds = isEmpty && height > GAP
  return (
    <Gliding style={holds && { minHeight: height }}>
      {holds && (
        <View style={StyleSheet.absoluteFill}>
          <SkeletonCard height={height - GAP} />
        </View>
      )}
      <View
        onLayout={({ nativeEvent: { layout } }) => {
          setEmpty(layout.height === 0)
          onHeight(layout.height)
        }}
      >
        {children}
      </View>
    </Gliding>
  )
}
