import { StyleSheet, View } from 'react-native'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { walkTitle } from '@/features/health/health-rules'
import { tap } from '@/ui/haptics'
import { Icon } from '@/ui/icon'
import { Card, CardHead, Rule } from '@/ui/notebook-kit'
import { Pressable } from '@/ui/pressable'
import { Soft } from '@/ui/screen-kit'
import { estimatedOneRepMax } from '../record-rules'
import { repWords } from '../set-rules'
import { type BestLift, bestLifts, type PastWorkout } from './past-rules'

type Props = {
  workouts: PastWorkout[]
  /** There are earlier ones, which may hold better sets. */
  hasMore: boolean
  today: string
  onLift: (name: string) => void
}

/** The best sets of what somebody does most. */
export function BestSets({ workouts, hasMore, today, onLift }: Props) {
  const lifts = bestLifts(workouts)
  if (lifts.length === 0) return null
  return (
    <Card>
      <CardHead title="Your best sets" right={hasMore ? `Last ${workouts.length} workouts` : undefined} />
      {lifts.map((lift, at) => (
        <View key={lift.name} style={at === 0 && styles.first}>
          {at > 0 && <Rule />}
          <LiftRow lift={lift} today={today} onPress={() => onLift(lift.name)} />
        </View>
      ))}
    </Card>
  )
}

function LiftRow({ lift, today, onPress }: { lift: BestLift; today: string; onPress: () => void }) {
  const look = useNotebook()
  const { name, best, date } = lift
  const once = estimatedOneRepMax(best.weightKg ?? 0, best.reps ?? 0)
  const day = walkTitle({ local_date: date, started_at: null }, today)
  return (
    <Pressable
      role="button"
      onPress={() => {
        tap()
        onPress()
      }}
      style={({ pressed }) => [styles.row, pressed && styles.pressed]}
    >
      <View style={styles.words}>
        <Text style={face(look, 'semibold', 15, { lineHeight: 20 })}>{name}</Text>
        <Soft size={13} text={once ? `${day} · about ${once}kg for one rep` : day} />
      </View>
      <Text style={face(look, 'bold', 15, { lineHeight: 20, fontVariant: ['tabular-nums'] })}>
        {best.weightKg ? `${best.reps} × ${best.weightKg}kg` : repWords(best.reps ?? 0)}
      </Text>
      <Icon name="chevron-forward" size={15} color={look.inkFaint} />
    </Pressable>
  )
}

const styles = StyleSheet.create({
  first: { marginTop: -4 },
  row: { flexDirection: 'row', alignItems: 'center', gap: 10, minHeight: 44, paddingVertical: 4 },
  words: { flex: 1 },
  pressed: { opacity: 0.6 },
})
