import { StyleSheet } from 'react-native'
import { Skeleton } from '@/ui/motion/press'
import { Card } from '@/ui/notebook/card'

/** Keeps a card's place on a phone that knows nothing yet, so that what follows doesn't jump. */
export function WaitingCard({ height }: { height: number }) {
  return (
    <Card style={[styles.card, { height }]}>
      <Skeleton height={13} width="38%" radius={7} />
      <Skeleton height={13} width="62%" radius={7} />
    </Card>
  )
}

const styles = StyleSheet.create({ card: { gap: 12 } })
