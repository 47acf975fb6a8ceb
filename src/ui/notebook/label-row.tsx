import { StyleSheet, View } from 'react-native'
import { kicker, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { Icon } from '@/ui/icon'

type Props = {
  text: string
  right?: string
  /** Adds the arrow of a row that opens something, or that unfolds what stands below it. */
  opens: boolean | 'below' | 'shut'
}

const ARROW = { below: 'chevron-down', shut: 'chevron-up' } as const

/** What stands in the title row of a card or a section. */
export function LabelRow({ text, right, opens }: Props) {
  const look = useNotebook()
  const small = kicker(look)
  return (
    // With large text, what stands at the right would leave the words before it too little room.
    <View style={[styles.row, !!right && styles.wraps]}>
      {/* A title that is pressed is a button, and can't be both. */}
      <Text {...(!opens && { role: 'heading', 'aria-level': 2 })} style={[small, styles.text]}>
        {text}
      </Text>
      {(!!right || opens) && (
        <View style={styles.end}>
          {!!right && <Text style={[small, styles.right]}>{right}</Text>}
          {opens && <Icon name={opens === true ? 'chevron-forward' : ARROW[opens]} size={13} color={look.inkFaint} />}
        </View>
      )}
    </View>
  )
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', justifyContent: 'space-between', columnGap: 12 },
  wraps: { flexWrap: 'wrap', rowGap: 2 },
  text: { flexShrink: 1 },
  end: { flexDirection: 'row', alignItems: 'center', gap: 3 },
  right: { letterSpacing: 0.6 },
})
