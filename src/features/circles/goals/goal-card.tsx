import { StyleSheet, View } from 'react-native'
import { face, type NotebookLook, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { useFontScale } from '@/platform/text-size'
import { Icon, type IconName } from '@/ui/icon'
import { Card, DidIt } from '@/ui/notebook-kit'
import { LinkText, RowError, Soft } from '@/ui/screen-kit'
import { confirmAction } from '@/ui/states'
import type { GoalDay, GoalFigures } from './goal-rules'

type Props = {
  /** `error`: why it wasn't checked in or removed. `isGoing`: it is being removed. */
  goal: GoalFigures & { title: string; action: string; error: string | null; isGoing: boolean }
  onCheck: () => unknown
  onRemove?: () => void
}

export function GoalCard({ goal, onCheck, onRemove }: Props) {
  const look = useNotebook()
  const fontScale = useFontScale()
  const { title, action, iCheckedIn, doneBy, jointStreak, myStreak, week, error, isGoing } = goal
  return (
    <Card style={styles.card}>
      <View style={styles.words}>
        <Text style={face(look, 'semibold', 16, { lineHeight: 22 })}>{title}</Text>
        <Soft text={action} />
        {/* The first check-in says something here. Its line has its room before: quick taps go down the list. */}
        <View style={[styles.figures, { minHeight: 17 * fontScale }]}>
          {doneBy > 0 && <Figure icon="checkmark" text={`${doneBy} done today`} />}
          {jointStreak > 0 && <Figure icon="flame-outline" text={`${jointStreak} together`} />}
          {myStreak > 0 && myStreak !== jointStreak && <Figure icon="person-outline" text={`${myStreak} you`} />}
        </View>
        <View style={styles.foot}>
          <Week week={week} />
          {onRemove && (
            <LinkText
              tone="quiet"
              label="Remove"
              spoken={`Remove ${title}`}
              disabled={isGoing}
              onPress={() =>
                confirmAction(
                  'Remove this goal?',
                  'It goes for everyone in the circle, with the days on which it was done.',
                  'Remove',
                  onRemove,
                )
              }
            />
          )}
        </View>
        <RowError text={error} />
      </View>
      {/* A check-in can't be taken back. */}
      <View style={iCheckedIn && styles.done}>
        <DidIt state={iCheckedIn ? 'done' : 'todo'} label={title} onPress={onCheck} />
      </View>
    </Card>
  )
}

function Figure({ icon, text }: { icon: IconName; text: string }) {
  const look = useNotebook()
  return (
    <View style={styles.figure}>
      <Icon name={icon} size={13} color={look.inkSoft} />
      <Text style={face(look, 'medium', 12.5, { lineHeight: 17, color: look.inkSoft })}>{text}</Text>
    </View>
  )
}

function Week({ week }: { week: GoalDay[] }) {
  const look = useNotebook()
  const full = week.filter(({ everybody }) => everybody).length
  const mine = week.filter((day) => day.mine).length
  return (
    <View
      accessible
      role="img"
      aria-label={`Of the last seven days, you checked in on ${mine} and everyone on ${full}`}
      style={styles.week}
    >
      {week.map((day) => (
        <View key={day.date} style={[styles.day, dayLook(look, day)]} />
      ))}
    </View>
  )
}

/** Full, some, none; one's own days have a rim. */
const dayLook = (look: NotebookLook, { count, mine, everybody }: GoalDay) => ({
  backgroundColor: everybody ? look.amber : count > 0 ? `${look.amber}4D` : look.raised,
  borderWidth: mine ? 1.5 : 0,
  borderColor: look.amber,
})

const styles = StyleSheet.create({
  card: { flexDirection: 'row', gap: 14 },
  words: { flex: 1 },
  figures: { flexDirection: 'row', flexWrap: 'wrap', columnGap: 14, rowGap: 4, marginTop: 8 },
  figure: { flexDirection: 'row', alignItems: 'center', gap: 4 },
  foot: { flexDirection: 'row', alignItems: 'center', justifyContent: 'space-between', marginTop: 10 },
  week: { flexDirection: 'row', gap: 5 },
  day: { width: 14, height: 14, borderRadius: 4 },
  done: { pointerEvents: 'none' },
})
