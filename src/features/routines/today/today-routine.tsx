import { StyleSheet, View } from 'react-native'
import Animated from 'react-native-reanimated'
import { face, kicker, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { hasPath } from '@/core/paths'
import type { TodayFacts } from '@/core/places'
import { Icon } from '@/ui/icon'
import { rise, vanish } from '@/ui/motion-kit'
import { Card, QuietButton, TickBox } from '@/ui/notebook-kit'
import { Pressable } from '@/ui/pressable'
import { opening } from '@/ui/screen/open-path'
import { ErrorLine, go } from '@/ui/screen-kit'
import { RoutineMark, StepIcon } from '../marks'
import { nextStep, progress } from '../routine-rules'
import { hasStepIcon } from '../step-icons'
import { countLabel, whenLabel } from './card-rules'
import { useTodayRoutine } from './use-today-routine'

/** The routine that it is time for, and its next step to tick. */
export function TodayRoutine({ uid, date }: TodayFacts) {
  const look = useNotebook()
  const { due, ticked, usual, habitLine, error, tick, leave } = useTodayRoutine(uid, date)
  if (!due) return null
  const { routine, run, asked, part } = due
  const { answered } = progress(run, asked)
  const begun = answered > 0
  const step = ticked ?? nextStep(run, asked)
  const after = !begun && routine.anchor
  const which = answered - (ticked ? 1 : 0) > 0 ? 'Next' : 'First'
  const path = `/routine-run?id=${routine.id}`
  const open = hasPath(path)
    ? () => {
        leave()
        go(path)
      }
    : undefined
  const openHome = opening('/routine')
  const soft = face(look, 'regular', 13, { color: look.inkSoft, lineHeight: 18 })
  const count = countLabel(run, asked)

  return (
    <Animated.View entering={rise()}>
      <Card style={styles.card}>
        <Pressable role={openHome && 'button'} disabled={!openHome} onPress={openHome} hitSlop={12} style={styles.head}>
          <Text style={[kicker(look), styles.fills]}>{whenLabel(routine.part, part)}</Text>
          <Animated.View key={count} entering={rise()} exiting={vanish()}>
            <Text style={face(look, 'medium', 12.5, { color: look.inkSoft, lineHeight: 16 })}>{count}</Text>
          </Animated.View>
          {openHome && <Icon name="chevron-forward" size={14} color={look.inkFaint} />}
        </Pressable>

        <Pressable
          role="button"
          aria-label={[`${begun ? 'Continue' : 'Start'} ${routine.name}`, after].filter(Boolean).join(', ')}
          disabled={!open}
          onPress={open}
          style={styles.routine}
        >
          <View style={styles.name}>
            <RoutineMark emoji={routine.emoji} />
            <Text numberOfLines={1} style={face(look, 'bold', 18, { ...styles.shrinks, lineHeight: 24 })}>
              {routine.name}
            </Text>
          </View>
          {after && <Text style={soft}>{after}</Text>}
        </Pressable>

        {step && (
          <Animated.View key={step.id} entering={rise()} style={styles.step}>
            <Pressable
              role="button"
              aria-label={`${which}: ${step.title}. Opens ${routine.name}`}
              disabled={!open}
              onPress={open}
              style={styles.next}
            >
              {hasStepIcon(step.title) && (
                <View style={[styles.mark, { borderColor: look.line }]}>
                  <StepIcon title={step.title} color={ticked ? look.inkFaint : look.ink} />
                </View>
              )}
              <Text
                style={face(look, 'medium', 14.5, {
                  ...styles.fills,
                  color: ticked ? look.inkSoft : look.ink,
                  lineHeight: 20,
                })}
              >
                {`${which}: ${step.title}`}
              </Text>
            </Pressable>
            <TickBox label={step.title} state={ticked ? 'done' : 'todo'} onPress={() => tick(step)} />
          </Animated.View>
        )}

        {usual && <Text style={soft}>{`Usually takes you ${usual} min`}</Text>}
        {habitLine && <Text style={soft}>{habitLine}</Text>}
        <ErrorLine text={error} />
        {open && <QuietButton label={begun ? 'Continue' : 'Start'} onPress={open} style={styles.open} />}
      </Card>
    </Animated.View>
  )
}

const styles = StyleSheet.create({
  card: { gap: 4 },
  head: { flexDirection: 'row', alignItems: 'center', gap: 6 },
  fills: { flex: 1 },
  routine: { minHeight: 30, gap: 2, justifyContent: 'center' },
  name: { flexDirection: 'row', alignItems: 'center', gap: 8 },
  shrinks: { flexShrink: 1 },
  step: { flexDirection: 'row', alignItems: 'center', gap: 12 },
  next: { flex: 1, minHeight: 44, flexDirection: 'row', alignItems: 'center', gap: 10 },
  mark: { width: 34, height: 34, alignItems: 'center', justifyContent: 'center', borderWidth: 1, borderRadius: 10 },
  open: { alignSelf: 'flex-start', marginTop: 2 },
})
