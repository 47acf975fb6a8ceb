import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { tap } from '@/ui/haptics'
import { Icon } from '@/ui/icon'
import { Card } from '@/ui/notebook-kit'
import { Pressable } from '@/ui/pressable'
import { Soft } from '@/ui/screen-kit'
import { useCircle } from '../page/use-circle'
import { HabitSheet } from './habit-sheet'

/** For the owner of a circle that has no habit yet. */
export function FirstHabitCard({ circleId }: { circleId: string }) {
  const look = useNotebook()
  const circle = useCircle(circleId).data?.circle
  const [editing, setEditing] = useState(false)
  if (circle?.myRole !== 'owner' || circle.habit) return null
  return (
    <Card>
      <Pressable
        role="button"
        onPress={() => {
          tap()
          setEditing(true)
        }}
        style={({ pressed }) => [styles.row, pressed && styles.pressed]}
      >
        <Icon name="repeat-outline" size={22} color={look.amberText} />
        <View style={styles.fill}>
          <Text style={face(look, 'semibold', 15, { lineHeight: 21 })}>Pick one habit you all do every day</Text>
          <Soft size={13.5} text="Everyone ticks it here. The messages are the easy part." />
        </View>
        <Icon name="chevron-forward" size={16} color={look.inkFaint} />
      </Pressable>
      <HabitSheet circleId={circleId} visible={editing} onClose={() => setEditing(false)} />
    </Card>
  )
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', gap: 12, borderRadius: 8 },
  fill: { flex: 1 },
  pressed: { opacity: 0.7 },
})
