import { type ReactNode, useEffect, useEffectEvent, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { useFirstLook } from '@/core/data/first-look'
import { Gliding } from '@/ui/motion/gliding'
import { SkeletonCard } from '@/ui/notebook/skeleton-card'
import { kept } from './today-store'
import type { TodayView } from './use-today-view'

/** On the slowest line: what gave way earlier would move the page twice. */
const LONGEST_MS = 10_000
/** By then what came last has been drawn. */
const DRAWN_MS = 1000
/** Between two cards on Today. */
const GAP = 10

/**
 * The room of the cards that stand above today's page. On a day's first opening the phone has no copy of them yet, and they would
 * push that page away from under the finger: until they have come, each holds the room that it took on the last day.
 */
export function useRooms({ uid, date, data: { begun, rooms, journal } }: TodayView) {
  const waits = useFirstLook(LONGEST_MS)
  const [now] = useState(() => new Map<string, number>())
  const isNewDay = begun && rooms?.day !== date
  const keep = useEffectEvent(() => {
    // Without a network some never came.
    if (isNewDay && !journal.failed) kept(uid, 'rooms', { day: date, heights: Object.fromEntries(now) })
  })
  useEffect(() => {
    if (waits || !begun) return
    const timer = setTimeout(() => keep(), DRAWN_MS)
    return () => clearTimeout(timer)
  }, [waits, begun])

  return {
    heightOf: (name: string) => (waits && isNewDay ? (rooms?.heights[name] ?? 0) : 0),
    note: (name: string, height: number) => void now.set(name, height),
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
