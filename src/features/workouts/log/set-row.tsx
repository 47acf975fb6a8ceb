import { type ComponentRef, useRef } from 'react'
import { StyleSheet, type TextInput } from 'react-native'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { tap } from '@/ui/haptics'
import { Icon, type IconName } from '@/ui/icon'
import { Gliding, toast } from '@/ui/motion-kit'
import { TickBox } from '@/ui/notebook-kit'
import { Pressable } from '@/ui/pressable'
import {
  ghostBehind,
  isFilled,
  isTimedSet,
  MOST_KG,
  MOST_REPS,
  MOST_SECONDS,
  shownValues,
  type WorkoutSet,
} from '../set-rules'
import { NumberField } from './number-field'
import type { WorkoutLog } from './workout-log'

type Props = {
  log: WorkoutLog
  /** The exercise's key in the workout. */
  of: string
  place: number
  set: WorkoutSet
  ghost?: WorkoutSet
  removable: boolean
}

/** One set: what was done, in place of last time's in grey. */
export function SetRow({ log, of, place, set, ghost: found, removable }: Props) {
  const look = useNotebook()
  const ghost = ghostBehind(set, found)
  const { reps, weightKg, durationS, isWarmup, done = false } = set
  const name = `Set ${place + 1}`
  const timed = isTimedSet(set, ghost)
  const count = useRef<ComponentRef<typeof TextInput>>(null)
  const tick = () => {
    // Without a count it wouldn't be stored: that is asked for first.
    if (done || shownValues(set, ghost).count) log.tick(of, place)
    else count.current?.focus()
  }
  const remove = () => {
    const putBack = log.removeSet(of, place, set)
    if (isFilled(set)) toast.show({ text: `${name} removed.`, undo: putBack })
  }
  return (
    <Gliding style={styles.row}>
      <Text style={face(look, 'semibold', 13.5, { ...styles.place, color: done ? look.green : look.inkSoft })}>
        {place + 1}
      </Text>
      {timed ? (
        <NumberField
          key="seconds"
          ref={count}
          label={`${name} seconds`}
          value={durationS}
          placeholder={ghost?.durationS ? `${ghost.durationS} s` : 'sec'}
          most={MOST_SECONDS}
          onChange={(value) => log.updateSet(of, place, { durationS: value })}
        />
      ) : (
        <NumberField
          key="reps"
          ref={count}
          label={`${name} reps`}
          value={reps}
          placeholder={ghost?.reps ? String(ghost.reps) : 'reps'}
          most={MOST_REPS}
          onChange={(value) => log.updateSet(of, place, { reps: value })}
        />
      )}
      <Text aria-hidden style={face(look, 'regular', 13, { color: look.inkSoft })}>
        ×
      </Text>
      <NumberField
        label={`${name} weight in kg`}
        value={weightKg}
        placeholder={ghost?.weightKg ? String(ghost.weightKg) : 'kg'}
        most={MOST_KG}
        decimal
        onChange={(value) => log.updateSet(of, place, { weightKg: value })}
      />
      <SmallSwitch
        icon={isWarmup ? 'flame' : 'flame-outline'}
        color={isWarmup ? look.amber : look.inkFaint}
        label={`${name} is a warm up`}
        on={isWarmup}
        onPress={() => log.updateSet(of, place, { isWarmup: !isWarmup })}
      />
      <TickBox label={`${name} done`} state={done ? 'done' : 'todo'} onPress={tick} />
      {removable && (
        <SmallSwitch
          icon="remove-circle-outline"
          color={look.inkFaint}
          label={`Remove set ${place + 1}`}
          onPress={remove}
        />
      )}
    </Gliding>
  )
}

type SwitchProps = { icon: IconName; color: string; label: string; on?: boolean; onPress: () => void }

const SmallSwitch = ({ icon, color, label, on, onPress }: SwitchProps) => (
  <Pressable
    role={on === undefined ? 'button' : 'switch'}
    aria-label={label}
    aria-checked={on}
    hitSlop={{ top: 12, bottom: 12, left: 5, right: 5 }}
    onPress={() => {
      tap()
      onPress()
    }}
    style={({ pressed }) => pressed && styles.pressed}
  >
    <Icon name={icon} size={20} color={color} />
  </Pressable>
)

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', gap: 8, marginTop: 8 },
  place: { minWidth: 14, textAlign: 'center', fontVariant: ['tabular-nums'] },
  pressed: { opacity: 0.6 },
})
