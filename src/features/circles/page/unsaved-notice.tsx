import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { Card, QuietButton } from '@/ui/notebook-kit'
import { Soft } from '@/ui/screen-kit'
import { HabitSheet } from '../board/habit-sheet'
import { type UnsavedPart, unsavedLine } from '../create-circle'
import type { HabitSource } from '../habit-rules'
import type { Circle } from './circle-store'

type Props = {
  circle: Circle
  unsaved: UnsavedPart[]
  /** The habit that didn't save, to be offered again. */
  wanted: { name: string; source: HabitSource | null }
}

/** Says what didn't save when the circle was made, until it has been read. */
export function UnsavedNotice({ circle, unsaved, wanted }: Props) {
  const [read, setRead] = useState(false)
  const [setting, setSetting] = useState(false)
  const line = unsavedLine(unsaved.filter((part) => part !== 'habit' || !circle.habit))
  if (read || !line) return null
  const mayChoose = unsaved.includes('habit') && circle.myRole === 'owner' && !circle.habit
  return (
    <Card style={styles.card}>
      <View role="status" aria-live="polite">
        <Soft text={line} />
      </View>
      <View style={styles.buttons}>
        {mayChoose && <QuietButton label="Set the habit" onPress={() => setSetting(true)} />}
        <QuietButton label="Got it" onPress={() => setRead(true)} />
      </View>
      <HabitSheet circleId={circle.id} visible={setting} onClose={() => setSetting(false)} wanted={wanted} />
    </Card>
  )
}

const styles = StyleSheet.create({
  card: { gap: 12 },
  buttons: { flexDirection: 'row', flexWrap: 'wrap', gap: 10 },
})
