import { StyleSheet } from 'react-native'
import { useLoad } from '@/core/data/use-load'
import { Card, CardHead, Chip } from '@/ui/notebook-kit'
import { ChipRow, Soft } from '@/ui/screen-kit'
import { nicheIcon, nicheLabel } from '../shelf-names'
import { loadSharedNiches } from './hint-store'
import { listOf } from './use-library'

const MOST = 4

/** Which of one's shelves several people of one's circles have too; never who. */
export function SharedShelves({ uid }: { uid: string }) {
  const { data } = useLoad(uid && `library-shared:${uid}`, loadSharedNiches)
  const niches = listOf(data).slice(0, MOST)
  if (niches.length === 0) return null
  return (
    <Card style={styles.card}>
      <CardHead title="Circles worth starting" />
      <ChipRow>
        {niches.map((niche) => (
          <Chip key={niche} small icon={nicheIcon(niche)} label={nicheLabel(niche)} />
        ))}
      </ChipRow>
      <Soft size={13} text="Counts only. Wendlow never tells anyone who is into what." />
    </Card>
  )
}

const styles = StyleSheet.create({ card: { gap: 10 } })
