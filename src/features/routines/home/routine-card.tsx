import { StyleSheet, View } from 'react-native'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { tap } from '@/ui/haptics'
import { Icon } from '@/ui/icon'
import { Card, PrintedButton, QuietButton, Rule } from '@/ui/notebook-kit'
import { Pressable } from '@/ui/pressable'
import { type Action, ErrorLine, go, LinkText, Soft, WeekMarks } from '@/ui/screen-kit'
import { awayOn, type RoutineAway } from '../away-rules'
import { RoutineMark } from '../marks'
import { weekMarks } from '../rhythm-rules'
import { type Routine, type RoutineRunRecord, type RunDay, routineSummary, stepsForDay } from '../routine-rules'
import { fadeLine, runStatus } from './home-rules'

type Props = {
  routine: Routine
  /** Today's. */
  run: RoutineRunRecord | null
  runDays: readonly RunDay[]
  aways: readonly RoutineAway[]
  today: string
  /** The one to do next. */
  primary: boolean
  /** Offers to end its reminder. */
  fade: { action: Action; onKeep: () => void; onLet: () => void } | null
}

/** One of today's routines. */
export function RoutineCard({ routine, run, runDays, aways, today, primary, fade }: Props) {
  const look = useNotebook()
  const { id, name, emoji, anchor } = routine
  const { words, button } = runStatus(routine, run, today)
  const marks = weekMarks(
    routine,
    runDays.filter(({ routineId }) => routineId === id),
    today,
    (day) => awayOn(aways, id, day) !== null,
  )
  const open = () => go(`/routine-run?id=${id}`)
  return (
    <Card>
      <Pressable
        role="button"
        aria-label={`Edit ${name}`}
        hitSlop={{ top: 12, bottom: 8, left: 8, right: 8 }}
        onPress={() => {
          tap()
          go(`/routine-edit?id=${id}`)
        }}
        style={({ pressed }) => [styles.head, pressed && styles.pressed]}
      >
        <RoutineMark emoji={emoji} size={18} />
        <Text numberOfLines={2} style={face(look, 'bold', 17, { ...styles.fills, lineHeight: 22 })}>
          {name}
        </Text>
        <Icon name="create-outline" size={17} color={look.inkFaint} />
      </Pressable>
      {anchor && <Soft text={anchor} />}
      <Soft text={routineSummary(stepsForDay(routine.steps, today))} />
      <View style={styles.foot}>
        <View style={styles.week}>
          <WeekMarks marks={marks} />
          {words !== '' && <Soft text={words} style={styles.status} />}
        </View>
        {primary && !run?.finishedAt ? (
          <PrintedButton small label={button} spoken={`${button} ${name}`} onPress={open} />
        ) : (
          <QuietButton label={button} spoken={`${button} ${name}`} onPress={open} />
        )}
      </View>
      {fade && (
        <>
          <Rule />
          <Soft text={fadeLine(anchor ?? '')} />
          <View style={styles.links}>
            <LinkText label="Keep it" disabled={fade.action.busy !== null} onPress={fade.onKeep} />
            <LinkText
              label="Let my moment remind me"
              tone="quiet"
              disabled={fade.action.busy !== null}
              onPress={fade.onLet}
            />
          </View>
          <ErrorLine text={fade.action.errorAt === id ? fade.action.error : null} />
        </>
      )}
    </Card>
  )
}

const styles = StyleSheet.create({
  head: { flexDirection: 'row', alignItems: 'center', gap: 8, marginBottom: 4, borderRadius: 6 },
  pressed: { opacity: 0.7 },
  fills: { flex: 1 },
  foot: { flexDirection: 'row', alignItems: 'center', justifyContent: 'space-between', gap: 12, marginTop: 12 },
  week: { flexShrink: 1, flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', columnGap: 10, rowGap: 4 },
  status: { fontSize: 13, lineHeight: 18 },
  links: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', columnGap: 18, rowGap: 10, marginTop: 8 },
})
