import { StyleSheet } from 'react-native'
import { Card, CardHead, Chip } from '@/ui/notebook-kit'
import { ChipRow, Soft } from '@/ui/screen-kit'
import { type Niche, nicheIcon, nicheLabel } from '../shelf-names'

const MOST = 4

/** Which of one's shelves several people of one's circles have too; never who. */
export const SharedShelves = ({ niches }: { niches: readonly Niche[] }) =>
  niches.length === 0 ? null : (
    <Card style={styles.card}>
      <CardHead title="Circles worth starting" />
      <ChipRow>
        {niches.slice(0, MOST).map((niche) => (
          <Chip key={niche} small icon={nicheIcon(niche)} label={nicheLabel(niche)} />
        ))}
      </ChipRow>
      <Soft size={13} text="Counts only. Wendlow never tells anyone who is into what." />
    </Card>
  )

const styles = StyleSheet.create({ card: { gap: 10 } })
