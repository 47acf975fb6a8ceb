import { StyleSheet, View } from 'react-native'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { walkTitle } from '@/features/health/health-rules'
import { tap } from '@/ui/haptics'
import { Card, InkAction } from '@/ui/notebook-kit'
import { WillSyncTag } from '@/ui/offline-notices'
import { Pressable } from '@/ui/pressable'
import { LinkText, Soft } from '@/ui/screen-kit'
import { FeelChips } from '../feel-chips'
import { describeSets } from '../set-rules'
import { isAutoLabel } from '../typed-workout'
import { type PastWorkout, workoutDetail } from './past-rules'

type Props = {
  workout: PastWorkout
  today: string
  /** Where a workout can be logged. */
  onRepeat?: (workout: PastWorkout) => void
  onName: (workout: PastWorkout) => void
  onLift: (name: string) => void
}

export function WorkoutCard({ workout, today, onRepeat, onName, onLift }: Props) {
  const look = useNotebook()
  const { id, exercises, note, label, intensity, local_date, isWaiting, isComing } = workout
  const detail = workoutDetail(workout, today)
  const hasSets = exercises.length > 0
  const title = walkTitle(workout, today)
  const isNamed = !isAutoLabel(label)
  const names = isNamed ? 'Rename' : 'Name this workout'
  const which = isNamed ? `${label?.trim()}, ${title}` : title
  return (
    <Card style={styles.card}>
      <View style={styles.head}>
        <View style={styles.words}>
          <Text role="heading" aria-level={2} style={face(look, 'bold', 16, { lineHeight: 21 })}>
            {title}
          </Text>
          {!!detail && <Soft size={13.5} text={detail} />}
        </View>
        {isWaiting && <WillSyncTag />}
        {hasSets && !isWaiting && onRepeat && (
          <InkAction
            label="Repeat"
            spoken={`Do this workout again: ${which}`}
            disabled={isComing}
            onPress={() => onRepeat(workout)}
          />
        )}
      </View>
      {hasSets ? (
        <View>
          {exercises.map((exercise) => (
            <Pressable
              key={exercise.id}
              role="button"
              onPress={() => {
                tap()
                onLift(exercise.name)
              }}
              style={({ pressed }) => [styles.exercise, pressed && styles.pressed]}
            >
              <Text style={face(look, 'medium', 14.5, { ...styles.name, lineHeight: 20 })}>{exercise.name}</Text>
              <Soft size={13.5} text={describeSets(exercise.sets)} style={styles.sets} />
            </Pressable>
          ))}
        </View>
      ) : (
        <Soft size={13.5} text="No sets were saved with this one." />
      )}
      {!!note && (
        <Text numberOfLines={3} style={face(look, 'regular', 14, { color: look.inkSoft, lineHeight: 20 })}>
          {note}
        </Text>
      )}
      {hasSets && !isWaiting && (
        <LinkText
          tone="quiet"
          label={names}
          spoken={`${names}: ${which}`}
          disabled={isComing}
          onPress={() => onName(workout)}
        />
      )}
      {local_date === today && !isWaiting && (
        <FeelChips key={id} sessionId={id} initial={intensity} disabled={isComing} />
      )}
    </Card>
  )
}

const styles = StyleSheet.create({
  card: { gap: 10 },
  head: { flexDirection: 'row', alignItems: 'flex-start', gap: 12 },
  words: { flex: 1, gap: 1 },
  // The sets go below a name that leaves them no room.
  exercise: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignItems: 'center',
    alignContent: 'center',
    columnGap: 12,
    minHeight: 44,
    paddingVertical: 3,
  },
  name: { flexGrow: 1 },
  sets: { flexShrink: 1, fontVariant: ['tabular-nums'] },
  pressed: { opacity: 0.6 },
})
