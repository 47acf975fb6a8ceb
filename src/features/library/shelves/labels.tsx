import { StyleSheet, View } from 'react-native'
import { within } from '@/core/cut-text'
import { Chip } from '@/ui/notebook-kit'
import { ChipRow, SectionLabel } from '@/ui/screen-kit'
import type { LabelCount } from './shelf-rules'

const MOST = 18

/** A person's own labels; a press looks for what has one. */
export const Labels = ({ labels, onPress }: { labels: LabelCount[]; onPress: (label: string) => void }) =>
  labels.length === 0 ? null : (
    <View style={styles.block}>
      <SectionLabel text="Your labels" />
      <ChipRow>
        {labels.slice(0, MOST).map(({ label, count }) => (
          <Chip key={label} label={`${within(label)}  ${count}`} onPress={() => onPress(label)} />
        ))}
      </ChipRow>
    </View>
  )

const styles = StyleSheet.create({ block: { marginBottom: 14 } })
