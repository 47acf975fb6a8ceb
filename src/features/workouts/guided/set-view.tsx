import { StyleSheet, useWindowDimensions, View } from 'react-native'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { tap } from '@/ui/haptics'
import { Icon } from '@/ui/icon'
import { PressableScale } from '@/ui/motion/press'
import { appear, Gliding } from '@/ui/motion-kit'
import { LinkText, Soft } from '@/ui/screen-kit'
import { isBodyweight } from '../exercise-names'
import { ExercisePhoto } from '../exercises/exercise-photo'
import { dbFor } from '../exercises/library'
import { MuscleTags } from '../exercises/muscle-tags'
import { useLibrary } from '../exercises/use-library'
import { canBeHeld, liftGear, stepSetCount, stepSetWeight, weightStep } from '../lift-rules'
import type { WorkoutEntry } from '../log/workout-draft'
import type { WorkoutLog } from '../log/workout-log'
import { emptySet, shownValues, type WorkoutSet } from '../set-rules'
import { BigStepper } from './big-stepper'
import { plannedText } from './guided-rules'

type Props = {
  log: WorkoutLog
  entry: WorkoutEntry
  place: number
  onPlates: (kg: number) => void
  onHowTo: (name: string) => void
}

/** So high is what stands around the photo, down to the tick. */
const ALL_ELSE = 520

/** One set: what it asks for, its numbers, and the tick. */
export function SetView({ log, entry, place, onPlates, onHowTo }: Props) {
  const { key, name, sets, ghost, aim } = entry
  const set = sets[place] ?? emptySet()
  const { timed, count, weightKg } = shownValues(set, ghost?.[place])
  const canTick = (count ?? 0) > 0

  const skip = () => {
    // What was only begun isn't stored.
    if (set.reps !== null || set.durationS !== null) log.updateSet(key, place, { reps: null, durationS: null })
    log.skip(key)
  }
  return (
    <Gliding entering={appear()} style={styles.column}>
      <Exercise name={name} onHowTo={onHowTo} />
      <View style={styles.about}>
        <Dots sets={sets} place={place} />
        <SetLine sets={sets} place={place} ghost={ghost?.[place]} />
        {place === 0 && !!aim && <Soft text={aim} style={styles.center} />}
      </View>
      <Numbers name={name} set={set} ghost={ghost?.[place]} onChange={(part) => log.updateSet(key, place, part)} />
      {!timed && !!weightKg && liftGear(name) === 'barbell' && (
        <LinkText label={`Plates for ${weightKg} kg`} onPress={() => onPlates(weightKg)} style={styles.middle} />
      )}
      {canBeHeld(name) && (
        <LinkText
          tone="quiet"
          label={timed ? 'Count reps' : 'Count seconds'}
          onPress={() => log.countIn(key, !timed)}
          style={styles.middle}
        />
      )}
      <Tick label={`Set ${place + 1} done`} disabled={!canTick} onPress={() => log.tick(key, place)} />
      <Soft
        size={13}
        text={
          canTick
            ? 'Tap when the set is done. The rest starts by itself.'
            : `First time: set ${timed ? 'the seconds' : 'your reps'} with + to tick it.`
        }
        style={styles.center}
      />
      <LinkText tone="quiet" label="Skip this exercise" onPress={skip} style={styles.middle} />
    </Gliding>
  )
}

function Exercise({ name, onHowTo }: Pick<Props, 'onHowTo'> & { name: string }) {
  const look = useNotebook()
  const x = dbFor(name, useLibrary())
  // On a low phone the tick stays in view.
  const tall = Math.min(220, Math.max(120, useWindowDimensions().height - ALL_ELSE))
  const photo = <ExercisePhoto id={x?.id} width="100%" height={tall} radius={18} bodyweight={isBodyweight(name)} />
  return (
    <>
      <Text role="heading" aria-level={2} style={face(look, 'bold', 24, { lineHeight: 30, letterSpacing: -0.5 })}>
        {name}
      </Text>
      {x ? (
        <PressableScale
          scaleTo={0.985}
          aria-label={`How to do ${name}`}
          onPress={() => {
            tap()
            onHowTo(name)
          }}
        >
          {photo}
        </PressableScale>
      ) : (
        photo
      )}
      {x && <MuscleTags x={x} max={3} />}
    </>
  )
}

/** The exercise's sets: done, now, to come. The line below says the same in words. */
function Dots({ sets, place }: { sets: WorkoutSet[]; place: number }) {
  const look = useNotebook()
  return (
    <View aria-hidden style={styles.dots}>
      {sets.map((set, at) => (
        <View
          // biome-ignore lint/suspicious/noArrayIndexKey: sets are told apart by their places alone
          key={at}
          style={[
            styles.dot,
            set.done
              ? { backgroundColor: look.green, borderColor: look.green }
              : { borderColor: at === place ? look.ink : look.lineStrong },
          ]}
        />
      ))}
    </View>
  )
}

function SetLine({ sets, place, ghost }: { sets: WorkoutSet[]; place: number; ghost?: WorkoutSet }) {
  const look = useNotebook()
  const aim = ghost && plannedText(ghost)
  const parts = [`Set ${place + 1} of ${sets.length}`, sets[place]?.isWarmup && 'warm up', aim && `aim ${aim}`]
  return (
    <Text style={face(look, 'semibold', 15, { ...styles.center, lineHeight: 20 })}>
      {parts.filter(Boolean).join(', ')}
    </Text>
  )
}

type NumbersProps = {
  name: string
  set: WorkoutSet
  ghost?: WorkoutSet
  onChange: (part: Partial<WorkoutSet>) => void
}

/** Values of last time are in a lighter ink until a press makes them the set's own. */
function Numbers({ name, set, ghost, onChange }: NumbersProps) {
  const { timed, count, weightKg } = shownValues(set, ghost)
  const step = weightStep(name)
  const onBody = !weightKg && isBodyweight(name)
  return (
    <View style={styles.numbers}>
      {!timed && (
        <BigStepper
          text={onBody ? 'Body' : String(weightKg ?? 0)}
          unit={onBody ? undefined : 'kg'}
          own={set.weightKg !== null}
          less={`${step} kg less`}
          more={`${step} kg more`}
          onStep={(by) => onChange(stepSetWeight(name, set, ghost, by))}
        />
      )}
      <BigStepper
        text={String(count ?? 0)}
        unit={timed ? 's' : undefined}
        own={(timed ? set.durationS : set.reps) !== null}
        less={timed ? '5 seconds less' : 'One rep less'}
        more={timed ? '5 seconds more' : 'One rep more'}
        onStep={(by) => onChange(stepSetCount(set, ghost, by))}
      />
    </View>
  )
}

function Tick({ label, disabled, onPress }: { label: string; disabled: boolean; onPress: () => void }) {
  const look = useNotebook()
  return (
    <PressableScale
      scaleTo={0.92}
      aria-label={label}
      aria-disabled={disabled}
      disabled={disabled}
      onPress={onPress}
      style={[
        styles.tick,
        disabled
          ? { backgroundColor: look.raised, borderColor: look.lineStrong }
          : { backgroundColor: look.green, borderColor: look.green },
      ]}
    >
      <Icon name="checkmark" size={40} color={disabled ? look.inkFaint : look.page} />
    </PressableScale>
  )
}

const styles = StyleSheet.create({
  column: { gap: 14 },
  about: { alignItems: 'center', gap: 6 },
  center: { textAlign: 'center' },
  middle: { alignSelf: 'center' },
  dots: { flexDirection: 'row', flexWrap: 'wrap', justifyContent: 'center', gap: 7 },
  dot: { width: 11, height: 11, borderRadius: 6, borderWidth: 2 },
  numbers: { flexDirection: 'row', flexWrap: 'wrap', justifyContent: 'center', gap: 12 },
  tick: {
    alignSelf: 'center',
    width: 84,
    height: 84,
    borderWidth: 2,
    borderRadius: 42,
    alignItems: 'center',
    justifyContent: 'center',
  },
})
