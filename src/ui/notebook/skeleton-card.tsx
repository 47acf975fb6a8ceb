import { StyleSheet } from 'react-native'
import { Skeleton } from '@/ui/motion/press'
import { Card } from './card'

/** Keeps the place of a card that is still loading, so that what follows doesn't jump. */
export function SkeletonCard({ height }: { height: number }) {
  return (
    <Card style={[styles.card, { height }]}>
      <Skeleton height={13} width="38%" radius={7} />
      <Skeleton height={13} width="62%" radius={7} />
    </Card>
  )
}

const styles = StyleSheet.create({ card: { gap: 12, overflow: 'hidden' } })
