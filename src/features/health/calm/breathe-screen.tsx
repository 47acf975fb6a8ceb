/*
 * Runs the breathing and sitting screen. BreatheScreen holds the chosen mode, pattern and minutes,
 * and one useCalm session that it hands to its parts. Circle is there throughout, with Choices
 * below it before a session and Underway during one. The session's seconds drive everything that
 * moves: breathAt turns them into a phase, leftOf into the time remaining.
 */
import { useEffect, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { useUserId } from '@/core/session/session'
import { select } from '@/ui/haptics'
import { Card, CardHead, Chip, PrintedButton, QuietButton } from '@/ui/notebook-kit'
import { ChipRow, ErrorLine, LinkText } from '@/ui/screen-kit'
import { BREATH_PATTERNS, type BreathPattern, breathAt, SIT_MINUTES } from '../breathing-rules'
import { HealthScreen } from '../frame/health-screen'
import { hms } from '../tool-rules'
import { BreathCircle } from './breath-circle'
import { useCalm } from './use-calm'

type Calm = ReturnType<typeof useCalm>
type Mode = 'breathe' | 'sit'

/**
 * Each usual must be among its own minutes, or no chip would show as selected.
 */
const MODES: Record<Mode, { title: string; minutes: number[]; usual: number }> = {
  breathe: { title: 'Breathe', minutes: [1, 3, 5], usual: 3 },
  sit: { title: 'Sit quietly', minutes: SIT_MINUTES, usual: 5 },
}

const FIRST = BREATH_PATTERNS[0] as BreathPattern

/** A few minutes of guided breath, or of nothing at all. */
export default function BreatheScreen() {
  // Called once and passed down, because each call of useCalm makes a session of its own.
  const calm = useCalm(useUserId())
  const [mode, setMode] = useState<Mode>('breathe')
  const [pattern, setPattern] = useState(FIRST)
  const [minutes, setMinutes] = useState(MODES.breathe.usual)
  // Null means sitting, and the parts below tell the two modes apart by it. The pattern itself
  // stays in state, so going back to breathing finds the earlier choice.
  const guide = mode === 'breathe' ? pattern : null

  const choose = (next: Mode) => {
    setMode(next)
    // The lengths differ by mode: 1 minute isn't offered for sitting, nor 20 for breathing, so the
    // old choice can't be carried over.
    setMinutes(MODES[next].usual)
    calm.forgetKept()
    // Calls off a leave that is still waiting for a save, so that the screen doesn't close under
    // somebody who has gone on choosing. New patterns and minutes do the same.
    calm.stay()
  }
  return (
    <HealthScreen title={MODES[mode].title} privacy={null}>
      {!calm.running && (
        <ChipRow>
          {(['breathe', 'sit'] as const).map((one) => (
            <Chip key={one} label={MODES[one].title} selected={one === mode} onPress={() => choose(one)} />
          ))}
        </ChipRow>
      )}
      <Circle calm={calm} guide={guide} />
      {calm.running ? (
        <Underway calm={calm} guide={guide} />
      ) : (
        <Choices
          calm={calm}
          guide={guide}
          onPattern={(next) => {
            setPattern(next)
            calm.stay()
          }}
          choices={MODES[mode].minutes}
          minutes={minutes}
          onMinutes={(next) => {
            setMinutes(next)
            calm.stay()
          }}
        />
      )}
    </HealthScreen>
  )
}

type PartProps = { calm: Calm; guide: BreathPattern | null }

/**
 * Gives 0 when nothing runs. Three minutes are 180 seconds, so after 65 of them 115 are left.
 */
const leftOf = ({ running, seconds }: Calm) => Math.max(0, (running?.total ?? 0) - seconds)

/**
 * All three returns have a BreathCircle at the root, so React keeps the same one mounted and the
 * circle shrinks back from its present size when a session ends.
 */
function Circle({ calm, guide }: PartProps) {
  const look = useNotebook()
  // For slow breathing, 4 in and 6 out, second 13 is 3 into the second cycle: step 2, "Breathe
  // in", 1 left. Second 14 gives step 3, "Breathe out", 6 left.
  const breath = calm.running && guide ? breathAt(guide, calm.seconds) : null
  const step = breath?.step
  // Hangs on the step and not on breath, which is a new object at each render; otherwise it would
  // buzz every second instead of once a phase. It stands above the returns because hooks must run
  // in the same order each time.
  useEffect(() => {
    if (step !== undefined) select()
  }, [step])

  if (breath) {
    return (
      <BreathCircle breath={breath}>
        <Text aria-live="polite" style={face(look, 'semibold', 15, { lineHeight: 20 })}>
          {breath.label}
        </Text>
        <Text aria-hidden style={face(look, 'heavy', 34, styles.digits)}>
          {breath.left}
        </Text>
      </BreathCircle>
    )
  }
  if (calm.running) {
    return (
      <BreathCircle breath={null}>
        <Text style={face(look, 'bold', 23, styles.digits)}>{hms(leftOf(calm))}</Text>
      </BreathCircle>
    )
  }
  const about = guide?.about ?? 'Sit, and let the time pass. A gentle buzz says when it is up.'
  return (
    <BreathCircle
      breath={null}
      below={<Text style={face(look, 'regular', 14, { ...styles.about, color: look.inkSoft })}>{about}</Text>}
    />
  )
}

/**
 * With a pattern the circle counts the phase, so the session's time left is shown here. When
 * sitting the circle already has it. "End" keeps a session of 30 seconds or more and drops a
 * shorter one.
 */
function Underway({ calm, guide }: PartProps) {
  const look = useNotebook()
  return (
    <View style={styles.underway}>
      <Text style={face(look, 'regular', 14, { ...styles.left, color: look.inkSoft })}>
        {guide ? `${hms(leftOf(calm))} left` : 'Breathe as you like'}
      </Text>
      <QuietButton label="End" onPress={calm.end} />
    </View>
  )
}

type ChoiceProps = PartProps & {
  onPattern: (pattern: BreathPattern) => void
  choices: number[]
  minutes: number
  onMinutes: (minutes: number) => void
}

/**
 * Shown only between sessions. "Begin" is refused with a sentence while an ended session is still
 * unsaved; "Save again" and "Let it go" are the ways out, and appear once no save is running.
 */
function Choices({ calm, guide, onPattern, choices, minutes, onMinutes }: ChoiceProps) {
  const look = useNotebook()
  return (
    <Card>
      {guide && (
        <>
          <CardHead title="Pattern" />
          <ChipRow style={styles.chips}>
            {BREATH_PATTERNS.map((one) => (
              <Chip key={one.key} label={one.name} selected={one.key === guide.key} onPress={() => onPattern(one)} />
            ))}
          </ChipRow>
        </>
      )}
      <CardHead title="Minutes" />
      <ChipRow style={styles.chips}>
        {choices.map((one) => (
          <Chip key={one} label={String(one)} selected={one === minutes} onPress={() => onMinutes(one)} />
        ))}
      </ChipRow>
      <PrintedButton
        icon="leaf-outline"
        label="Begin"
        loading={calm.saving}
        onPress={() => calm.begin(guide?.name ?? 'Sat quietly', minutes)}
      />
      {calm.kept && (
        <Text aria-live="polite" style={face(look, 'medium', 13.5, { ...styles.kept, color: look.green })}>
          {calm.kept}
        </Text>
      )}
      {calm.error && (
        <View style={styles.error}>
          <ErrorLine text={calm.error} />
        </View>
      )}
      {calm.waits && (
        <View style={styles.row}>
          <QuietButton label="Save again" onPress={calm.saveAgain} />
          <LinkText tone="quiet" label="Let it go" onPress={calm.letGo} style={styles.middle} />
        </View>
      )}
    </Card>
  )
}

/**
 * Tabular figures are all equally wide, so the counting digits don't shift sideways as they
 * change.
 */
const styles = StyleSheet.create({
  digits: { lineHeight: 42, fontVariant: ['tabular-nums'] },
  about: { lineHeight: 20, textAlign: 'center' },
  underway: { alignItems: 'center', gap: 18 },
  left: { lineHeight: 20, fontVariant: ['tabular-nums'] },
  chips: { marginBottom: 18 },
  kept: { lineHeight: 19, marginTop: 12 },
  error: { marginTop: 8 },
  row: { flexDirection: 'row', alignItems: 'center', gap: 16 },
  middle: { alignSelf: 'center' },
})
