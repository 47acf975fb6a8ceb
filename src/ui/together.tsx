import { type ReactNode, useEffect } from 'react'
import { StyleSheet, View } from 'react-native'
import { useFirstLook } from '@/core/data/first-look'
import { readTogether } from '@/core/data/together'
import { useVisit } from '@/core/use-visit'
import { holdGlides } from './motion/held-glides'
import { SkeletonCard } from './notebook/skeleton-card'

/** So long a page that has its own data waits for that of its cards: on a slow line for one more answer, not for several. */
const LATE_MS = 600

/** A few cards in place of what isn't known yet. */
export const WAITING = [150, 90, 200].map((height) => <SkeletonCard key={height} height={height} />)

type Props = {
  /** Stands there until then. */
  waiting?: ReactNode
  /** The page's own data is there, and only cards may follow. */
  isKnown?: boolean
  children: ReactNode
}

/** Cards that each load their own data: they show together. */
export function Together({ waiting = WAITING, isKnown, children }: Props) {
  const waits = useTogether(isKnown)
  return (
    <>
      {waits && waiting}
      <Unseen when={waits}>{children}</Unseen>
    </>
  )
}

/** For a page that lays itself out: whether it still waits for its cards. Until they are there nothing glides. */
export function useTogether(isKnown = false): boolean {
  const waits = useFirstLook(isKnown ? LATE_MS : undefined)
  useEffect(() => (waits ? holdGlides() : undefined), [waits])
  return waits
}

const apart = () => undefined

/** What the cards of such a page ask at one moment goes out as few requests. It must be there before they load. */
export const useReadTogether = (together = false) => useVisit(together ? readTogether : apart)

/** Takes no room yet, but is there and loads. */
export const Unseen = ({ when, children }: { when: boolean; children: ReactNode }) => (
  <View aria-hidden={when} style={when && styles.unseen}>
    {children}
  </View>
)

const styles = StyleSheet.create({ unseen: { height: 0, overflow: 'hidden', opacity: 0, pointerEvents: 'none' } })
