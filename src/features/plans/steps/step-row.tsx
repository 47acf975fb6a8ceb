import { StyleSheet, View } from 'react-native'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import type { WeekStep } from '@/features/week-steps/step-rules'
import { plannedWord } from '@/features/week-steps/week-words'
import { tap } from '@/ui/haptics'
import { Icon } from '@/ui/icon'
import { DoneLine } from '@/ui/motion-kit'
import { TickMark } from '@/ui/notebook/tick-mark'
import { TickBox } from '@/ui/notebook-kit'
import { Pressable } from '@/ui/pressable'
import { RowError } from '@/ui/screen-kit'
import { useOnceStill } from '@/ui/use-once-still'
import { TaskOffer } from './task-offer'
import type { useStepTicks } from './use-week-steps'

type Props = {
  step: WeekStep
  today: string
  /** What it goes toward, where steps of several plans stand together. */
  toward?: string
  /** Whether that is over. Taken back by mistake, a step would be gone from the list at once. */
  isOver?: boolean
  ticks: ReturnType<typeof useStepTicks>
  onRemind?: () => void
}

const stateOf = ({ doneOn, doneSmall, plannedDay }: WeekStep, today: string) => {
  if (doneOn) return doneSmall ? 'Done, the smaller version' : 'Done'
  return plannedWord(plannedDay, today)
}

/** A week's step with its day and its tick, and below it what is offered for its task. */
export function StepRow({ step, today, toward, isOver, ticks, onRemind }: Props) {
  const look = useNotebook()
  const done = step.doneOn !== null
  return (
    <>
      <View style={styles.row}>
        <View style={styles.words}>
          <Text
            numberOfLines={3}
            style={face(look, 'medium', 15, {
              lineHeight: 21,
              color: done ? look.inkFaint : look.ink,
              textDecorationLine: done ? 'line-through' : 'none',
            })}
          >
            {step.body}
          </Text>
          <Text style={face(look, 'regular', 13, { color: look.inkSoft, lineHeight: 18 })}>
            {[stateOf(step, today), toward && `toward ${toward}`].filter(Boolean).join(' · ')}
          </Text>
        </View>
        {onRemind && !done && (
          <Pressable
            role="button"
            aria-label={`Remind me about ${step.body} at a time`}
            hitSlop={10}
            onPress={() => {
              tap()
              onRemind()
            }}
            style={({ pressed }) => pressed && styles.pressed}
          >
            <Icon name="alarm-outline" size={20} color={look.inkSoft} />
          </Pressable>
        )}
        {isOver ? (
          <TickMark state="done" />
        ) : (
          <TickBox label={step.body} state={done ? 'done' : 'todo'} onPress={() => ticks.tick(step)} />
        )}
      </View>
      <RowError text={ticks.errorOf(step.id)} />
      <TaskOffer offers={ticks.offer} stepId={step.id} />
    </>
  )
}

/** Below a week's steps once all are done. More to tick may stand below it, so it comes once nobody presses. */
export function StepsDone({ steps, text }: { steps: readonly WeekStep[]; text: string }) {
  return <DoneLine shown={useOnceStill(steps.length > 0 && steps.every(({ doneOn }) => doneOn))} text={text} />
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', gap: 12, minHeight: 52, paddingVertical: 6 },
  words: { flex: 1, gap: 1 },
  pressed: { opacity: 0.6 },
})
