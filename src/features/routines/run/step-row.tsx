/*
 * Draws one step of a routine's run: its icon or its number, the title with its details, a box to
 * tick, and for the step that is next a timer or a "Not today" link. The row keeps no state of its
 * own: status, timer and error come in as props, and answers go out through `onAnswer`. A `timer`
 * that isn't null also marks the step as next, even where the step has no minutes to time.
 */
import { StyleSheet, View } from 'react-native'
import { face, kicker, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { Icon } from '@/ui/icon'
import { TickBox } from '@/ui/notebook-kit'
import { LinkText, RowError } from '@/ui/screen-kit'
import { StepIcon } from '../marks'
import type { RoutineStep, StepStatus } from '../routine-rules'
import { hasStepIcon } from '../step-icons'
import { StepTimerFace } from './step-timer'
import { tickTarget } from './use-runs'
import type { StepTimer } from './use-step-timer'

type Props = {
  step: RoutineStep
  /** Its place, from 1. */
  place: number
  status: StepStatus | undefined
  /** The product that a skincare routine uses for it. */
  product: string | null
  /** What is said of the habit that it is linked with. */
  habitLine: string | null
  /** Given to the step that is next. */
  timer: StepTimer | null
  /** Why its last answer wasn't saved. */
  error: string | null
  /**
   * Null takes the answer back, which a tap on a done step asks for. A tap on a skipped one gives
   * 'done'.
   */
  onAnswer: (status: StepStatus | null) => void
}

export function StepRow({ step, place, status, product, habitLine, timer, error, onAnswer }: Props) {
  const look = useNotebook()
  const isNext = timer !== null
  const faint = face(look, 'regular', 12.5, { color: look.inkSoft, lineHeight: 17 })
  // The note is shown once: here, or behind the habit's line where there is one. Empty parts drop
  // out with their dots, so 5 minutes, no product and the note "slowly" give "5 min · slowly", and
  // with a habit's line just "5 min".
  const plain = [step.minutes && `${step.minutes} min`, product, !habitLine && step.note].filter(Boolean).join(' · ')
  return (
    <View style={[styles.step, isNext && { backgroundColor: look.raised, borderColor: look.line }]}>
      <View style={styles.row}>
        <View style={[styles.mark, { borderColor: look.line }]}>
          {hasStepIcon(step.title) ? (
            <StepIcon title={step.title} color={status ? look.inkFaint : look.ink} />
          ) : (
            <Text
              maxFontSizeMultiplier={1.2}
              style={face(look, 'semibold', 14, { color: status ? look.inkFaint : look.ink })}
            >
              {place}
            </Text>
          )}
        </View>
        <View style={styles.words}>
          {isNext && <Text style={kicker(look)}>Now</Text>}
          <Text style={face(look, 'semibold', 15, { color: status ? look.inkSoft : look.ink, lineHeight: 20 })}>
            {step.title}
          </Text>
          {plain !== '' && <Text style={faint}>{plain}</Text>}
          {habitLine && (
            <View style={styles.habit}>
              <Icon name="repeat-outline" size={13} color={look.inkFaint} style={styles.repeat} />
              <Text style={[faint, styles.shrinks]}>{[habitLine, step.note].filter(Boolean).join(' · ')}</Text>
            </View>
          )}
        </View>
        <TickBox
          state={status ?? 'todo'}
          label={step.title}
          onPress={() => onAnswer(tickTarget(status))}
          onLongPress={() => status !== 'skipped' && onAnswer('skipped')}
        />
      </View>
      <RowError text={error} />
      {timer && step.minutes ? (
        <StepTimerFace minutes={step.minutes} timer={timer} onNotToday={() => onAnswer('skipped')} />
      ) : (
        isNext && <LinkText tone="quiet" label="Not today" onPress={() => onAnswer('skipped')} style={styles.skip} />
      )}
    </View>
  )
}

/**
 * The transparent border takes the same room as the coloured one, so nothing shifts when a step
 * becomes the next. The skip link's margin of 46 is the mark's 34 and the gap of 12, which puts it
 * under the words.
 */
const styles = StyleSheet.create({
  step: { marginHorizontal: -8, padding: 8, borderWidth: 1, borderColor: 'transparent', borderRadius: 14 },
  row: { flexDirection: 'row', alignItems: 'center', gap: 12 },
  mark: { width: 34, height: 34, alignItems: 'center', justifyContent: 'center', borderWidth: 1, borderRadius: 10 },
  words: { flex: 1, gap: 1 },
  habit: { flexDirection: 'row', gap: 4 },
  repeat: { marginTop: 2 },
  shrinks: { flexShrink: 1 },
  skip: { marginLeft: 46, marginTop: 8, marginBottom: 4 },
})
