import { useEffect, useEffectEvent, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { useToday } from '@/core/day/use-today'
import { dayNear, monthName, shiftDay, shiftMonth } from '@/core/days'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { select } from '@/ui/haptics'
import { Icon, type IconName } from '@/ui/icon'
import { PressDim } from '@/ui/notebook/press-dim'

type ButtonProps = {
  icon: IconName
  /** Says where a press leads: "Day before", "One page more". */
  label: string
  onPress: () => void
  disabled?: boolean
  /** Held down, it goes on by itself: for what may lie many steps away. */
  goesOn?: boolean
}

const GOES_ON_MS = 90

function useHeldDown(step: () => void, disabled: boolean) {
  const [isHeld, setHeld] = useState(false)
  // At its end it hears no more of the finger that lifts.
  if (isHeld && disabled) setHeld(false)
  const goOn = useEffectEvent(step)
  useEffect(() => {
    if (!isHeld) return
    const timer = setInterval(() => goOn(), GOES_ON_MS)
    return () => clearInterval(timer)
  }, [isHeld])
  const begin = () => {
    // A press that was only a little long is one step, too.
    step()
    setHeld(true)
  }
  return { onLongPress: begin, onPressOut: () => setHeld(false) }
}

/** The square button that moves something by one. */
export function StepButton({ icon, label, onPress, disabled = false, goesOn = false }: ButtonProps) {
  const look = useNotebook()
  const held = useHeldDown(onPress, disabled)
  return (
    <PressDim
      scaleTo={0.92}
      shown={disabled ? 0.35 : 1}
      role="button"
      aria-label={label}
      aria-disabled={disabled}
      disabled={disabled}
      hitSlop={6}
      onPress={() => {
        select()
        onPress()
      }}
      {...(goesOn && held)}
      style={[styles.square, { backgroundColor: look.sheet, borderColor: look.lineStrong }]}
    >
      <Icon name={icon} size={18} color={look.ink} />
    </PressDim>
  )
}

type MoverProps = {
  /** What is shown now, between the two buttons. */
  text: string
  back: string
  onBack: () => void
  canBack?: boolean
  forward: string
  onForward: () => void
  canForward?: boolean
  goesOn?: boolean
}

/** "‹ what is shown ›". */
export function Mover({
  text,
  back,
  onBack,
  canBack = true,
  forward,
  onForward,
  canForward = true,
  goesOn,
}: MoverProps) {
  const look = useNotebook()
  return (
    <View style={styles.row}>
      <StepButton icon="chevron-back" label={back} disabled={!canBack} onPress={onBack} goesOn={goesOn} />
      <Text aria-live="polite" style={face(look, 'semibold', 15, styles.text)}>
        {text}
      </Text>
      <StepButton icon="chevron-forward" label={forward} disabled={!canForward} onPress={onForward} goesOn={goesOn} />
    </View>
  )
}

type Range = { value: string; onChange: (value: string) => void; min?: string; max?: string }

/** Days, with their year where it isn't this one. */
export function DayMover({ value, onChange, min = '', max = '9999' }: Range) {
  const today = useToday()
  return (
    <Mover
      text={dayNear(value, today)}
      back="Day before"
      onBack={() => onChange(shiftDay(value, -1))}
      canBack={value > min}
      forward="Day after"
      onForward={() => onChange(shiftDay(value, 1))}
      canForward={value < max}
    />
  )
}

/** Months, "2026-05". */
export const MonthMover = ({ value, onChange, min = '', max = '9999' }: Range) => (
  <Mover
    text={monthName(value)}
    back="Previous month"
    onBack={() => onChange(shiftMonth(value, -1))}
    canBack={value > min}
    forward="Next month"
    onForward={() => onChange(shiftMonth(value, 1))}
    canForward={value < max}
  />
)

type StepperProps = {
  /** The number as it is shown, with its unit where it has one. */
  text: string
  less: string
  onLess: () => void
  canLess?: boolean
  more: string
  onMore: () => void
  canMore?: boolean
}

/** "− number +". */
export function Stepper({ text, less, onLess, canLess = true, more, onMore, canMore = true }: StepperProps) {
  const look = useNotebook()
  return (
    <View style={styles.stepper}>
      <StepButton icon="remove" label={less} disabled={!canLess} onPress={onLess} />
      <Text aria-live="polite" style={face(look, 'bold', 16, styles.number)}>
        {text}
      </Text>
      <StepButton icon="add" label={more} disabled={!canMore} onPress={onMore} />
    </View>
  )
}

const styles = StyleSheet.create({
  square: { width: 38, height: 38, alignItems: 'center', justifyContent: 'center', borderWidth: 1, borderRadius: 12 },
  row: { flexDirection: 'row', alignItems: 'center', gap: 12 },
  text: { flex: 1, lineHeight: 21, textAlign: 'center' },
  stepper: { flexDirection: 'row', alignItems: 'center', gap: 4, maxWidth: '100%' },
  number: { minWidth: 48, flexShrink: 1, lineHeight: 21, textAlign: 'center', fontVariant: ['tabular-nums'] },
})
