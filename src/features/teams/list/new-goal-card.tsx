import { useRef } from 'react'
import { type LayoutChangeEvent, StyleSheet, View } from 'react-native'
import Animated from 'react-native-reanimated'
import { useNotebook } from '@/core/look/notebook'
import { tap } from '@/ui/haptics'
import { Icon } from '@/ui/icon'
import { rise } from '@/ui/motion-kit'
import { Card, CardHead, Chip, PrintedButton, SwitchRow } from '@/ui/notebook-kit'
import { ChipRow, ErrorLine, TextBox } from '@/ui/screen-kit'
import { categoryLook, VISION_CATEGORIES } from '../categories'
import type { NewGoalForm } from './use-new-goal'

type Props = {
  form: NewGoalForm
  /** Where it has come to stand on its page. */
  onPlace: (top: number) => void
}

/** Begins a team goal. */
export function NewGoalCard({ form, onPlace }: Props) {
  const look = useNotebook()
  const categories = categoryLook(useNotebook())
  const { value, change, create, canCreate, creating, error } = form
  const placed = useRef(false)
  const place = ({ nativeEvent }: LayoutChangeEvent) => {
    if (!placed.current) onPlace(nativeEvent.layout.y)
    placed.current = true
  }
  return (
    <Animated.View entering={rise()} onLayout={place}>
      <Card style={styles.card}>
        <CardHead title="Start a new team goal" />
        <TextBox
          autoFocus
          value={value.title}
          onChangeText={(title) => change({ title })}
          placeholder="e.g. Ship our MVP in 90 days"
          aria-label="Title"
          maxLength={100}
          editable={!creating}
        />
        <TextBox
          multiline
          value={value.description}
          onChangeText={(description) => change({ description })}
          placeholder="What are we building and why? (optional)"
          aria-label="Description"
          maxLength={5000}
          editable={!creating}
        />
        <ChipRow>
          {VISION_CATEGORIES.map((category) => (
            <Chip
              key={category}
              label={categories[category].label}
              icon={categories[category].icon}
              selected={category === value.category}
              disabled={creating}
              onPress={() => change({ category })}
            />
          ))}
        </ChipRow>
        <View style={styles.access}>
          <Icon name={value.isPublic ? 'globe-outline' : 'lock-closed-outline'} size={18} color={look.inkSoft} />
          <View style={styles.switch}>
            <SwitchRow
              title={value.isPublic ? 'Public. Anyone can discover and join.' : 'Private. Only members can open it.'}
              label="Public"
              value={value.isPublic}
              disabled={creating}
              onChange={(isPublic) => {
                tap()
                change({ isPublic })
              }}
            />
          </View>
        </View>
        <PrintedButton wide label="Create team goal" disabled={!canCreate} loading={creating} onPress={create} />
        <ErrorLine text={error} />
      </Card>
    </Animated.View>
  )
}

const styles = StyleSheet.create({
  card: { gap: 14 },
  access: { flexDirection: 'row', alignItems: 'center', gap: 10 },
  switch: { flex: 1 },
})
