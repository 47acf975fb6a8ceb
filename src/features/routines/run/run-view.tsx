import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import Animated from 'react-native-reanimated'
import { useChanges } from '@/core/data/use-changes'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { CountUp, rise } from '@/ui/motion-kit'
import { Card, QuietButton } from '@/ui/notebook-kit'
import { ErrorLine, LinkText, OtherVersion, Soft, useAction, useLastPress } from '@/ui/screen-kit'
import type { HabitEffect } from '../answer-step'
import { draftKey } from '../draft-keys'
import { clearRunning } from '../notices'
import {
  lighterSteps,
  nextStep,
  onDay,
  progress,
  type Routine,
  type RoutineRunRecord,
  type RoutineStep,
} from '../routine-rules'
import { finishRun, type RunNote, reopenRun, setLighter } from '../runs-store'
import { habitEffectLine, habitRuleLine } from './habit-words'
import { LighterOffer } from './lighter-offer'
import { DoneCard, FinishCard } from './run-end'
import { RunningNoteLine, RunOptions } from './run-options'
import type { RunExtras } from './run-page'
import { StepRow } from './step-row'
import { useKeepAwake } from './use-keep-awake'
import { useRunChoices } from './use-run-choices'
import { useRunningNote } from './use-running-note'
import { useRuns } from './use-runs'
import { useStepTimer } from './use-step-timer'

const NOT_SAVED = "That didn't save. Check your connection and try again."

type Props = {
  uid: string
  day: string
  isToday: boolean
  routine: Routine
  /** The steps that the day asks for. */
  steps: RoutineStep[]
  runs: RoutineRunRecord[]
  readBefore: string | null
  change: (update: (runs: RoutineRunRecord[]) => RoutineRunRecord[]) => void
  /** Null until they are read. */
  extras: RunExtras | null
  onHabit: (effect: HabitEffect) => void
}

/** A day's steps, to be answered one after another. */
export function RunView({ uid, day, isToday, routine, steps, runs: stored, extras, ...told }: Props) {
  const look = useNotebook()
  const action = useAction()
  const runs = useRuns(uid, { day, isToday, runs: stored, ...told })
  const choices = useRunChoices()
  /** Which steps a run asks for. */
  const versions = useLastPress<boolean>('lighter runs', { failed: NOT_SAVED })
  const version = `${routine.id} ${day}`
  /** What was chosen before there is a run: its first answer makes that, and tells it then. */
  const [wanted, setWanted] = useState<boolean | null>(null)
  const [dismissed, setDismissed] = useState(false)

  const run = runs.shown(routine)
  const noteKey = draftKey.runNote(uid, `${routine.id}:${day}`)
  const finishing = useAction({ form: noteKey })
  const note = useChanges(noteKey, { note: run?.note ?? '' })
  const fewer = lighterSteps(steps)
  const isLighter = versions.shown(version, wanted ?? run?.lighter ?? false)
  const shown = isLighter && fewer ? fewer : steps
  const { done, skipped, total, answered, complete } = progress(run, shown)
  const finished = Boolean(run?.finishedAt)
  const isNoted = Object.keys(note.changes).length === 0
  /** Whoever deletes their line to write another has nothing to save for a moment. */
  const [isWriting, setWriting] = useState(false)
  if (finished && !isNoted && !isWriting) setWriting(true)
  const hasLine = finished && (!isNoted || (isWriting && !run?.note))
  const next = finished ? null : nextStep(run, shown)
  const isOpenToday = isToday && !finished
  const timed = shown.some(({ minutes }) => minutes)

  const hard = isToday && extras?.mood.hard === true
  const until = extras?.lighterUntil && extras.lighterUntil >= day ? extras.lighterUntil : null
  const offersLighter = (hard || until !== null) && !finished && answered === 0 && !isLighter && !dismissed

  const timer = useStepTimer({ routine, step: next, chime: choices.chime && timed && isOpenToday })
  useKeepAwake(choices.keepOn && isOpenToday)
  const title = routine.emoji ? `${routine.emoji} ${routine.name}` : routine.name
  const line = next && `Step ${shown.indexOf(next) + 1} of ${total}: ${next.title}`
  const running = useRunningNote(isToday && line ? { routineId: routine.id, title, body: line } : null)

  function switchLighter(on: boolean) {
    const hasRun = runs.stored(routine.id) !== null || runs.isBusy()
    setWanted(hasRun ? null : on)
    if (hasRun) void versions.press(version, !on, on, (next) => runs.write(routine.id, (now) => setLighter(now, next)))
  }

  const finish = () => {
    const write = (changes: Partial<RunNote>, seen: Partial<RunNote>[]) =>
      runs.write(routine.id, (now) => finishRun(now, changes, seen), isLighter)
    return finishing.run('finish', () => note.save(write, true), {
      failed: 'Not saved. Try again.',
      after: () => {
        setWriting(false)
        void clearRunning()
      },
    })
  }

  const reopen = () =>
    action.run('reopen', () => runs.write(routine.id, reopenRun), { failed: "Couldn't reopen it. Try again." })

  /** Its habit is kept right after the answer is stored: until then there is nothing to say of that. */
  const habitLine = ({ id, habitId, habitName }: RoutineStep, isDone: boolean) => {
    const saved = stored.find((one) => one.routineId === routine.id && one.localDate === day)
    const isStored = saved?.steps[id]?.status === 'done' && !runs.isAnswering(id)
    const status = habitId && extras?.habits?.[habitId]?.status
    return habitId ? habitRuleLine({ name: habitName, status }, isDone && isStored, isToday) : null
  }
  const { effect } = runs

  return (
    <>
      {!onDay(routine.days, day) && (
        <Soft style={styles.line} text="Not one of this routine's days. You can still do it." />
      )}
      {offersLighter && fewer && (
        <Animated.View entering={rise()}>
          <LighterOffer
            mood={extras?.mood.mood ?? null}
            hard={hard}
            until={until}
            steps={fewer.length}
            onLighter={() => switchLighter(true)}
            onAll={() => setDismissed(true)}
          />
        </Animated.View>
      )}
      {hard && !fewer && !finished && <Soft style={styles.line} text="Any step you do counts today." />}
      {isLighter && fewer && (
        <View style={styles.lighter}>
          <Soft text="Just the steps you kept for hard days." />
          <LinkText label="Show all steps" onPress={() => switchLighter(false)} />
        </View>
      )}
      <ErrorLine text={versions.errorOf(version)} />

      <Animated.View entering={rise(1)}>
        <Card style={styles.steps}>
          <Text style={face(look, 'medium', 13, { ...styles.count, color: look.inkSoft, lineHeight: 18 })}>
            <CountUp value={done} from={done} style={face(look, 'bold', 13)} />
            {` of ${total} done${skipped > 0 ? ` · ${skipped} set aside` : ''}`}
          </Text>
          {shown.map((step, place) => {
            const status = run?.steps[step.id]?.status
            return (
              <StepRow
                key={step.id}
                step={step}
                place={place + 1}
                status={status}
                product={routine.kind === 'skincare' ? (step.product?.name ?? null) : null}
                habitLine={habitLine(step, status === 'done')}
                timer={step === next ? timer : null}
                error={runs.errorOf(step.id)}
                onAnswer={(to) => void runs.answer(routine, step, to, isLighter)}
              />
            )
          })}
        </Card>
      </Animated.View>
      {effect && (
        <Soft
          style={styles.line}
          text={habitEffectLine(effect, extras?.habits?.[effect.habitId]?.name ?? null, isToday)}
        />
      )}

      {isOpenToday && <RunOptions choices={choices} timed={timed} nextTimed={Boolean(next?.minutes)} />}
      {(finished ? hasLine : complete) && (
        <Animated.View entering={rise()}>
          <FinishCard finishedAt={run?.finishedAt ?? null} note={note} action={finishing} onFinish={finish} />
        </Animated.View>
      )}
      {!finished && !complete && answered > 0 && (
        <View style={styles.early}>
          <OtherVersion form={note} action={finishing} says={{ note: true }} />
          <ErrorLine text={finishing.error} />
          <QuietButton label="Finish for today" loading={finishing.busy !== null} onPress={finish} />
        </View>
      )}
      {isOpenToday && <RunningNoteLine note={running} />}
      {finished && !hasLine && run && (
        <Animated.View entering={rise()}>
          <DoneCard
            routine={routine}
            run={run}
            isToday={isToday}
            error={action.error}
            busy={action.busy !== null}
            onReopen={reopen}
          />
        </Animated.View>
      )}
    </>
  )
}

const styles = StyleSheet.create({
  line: { marginBottom: 14 },
  lighter: { flexDirection: 'row', flexWrap: 'wrap', columnGap: 10, rowGap: 4, marginBottom: 14 },
  steps: { gap: 4 },
  count: { marginBottom: 6 },
  early: { alignItems: 'flex-start', marginBottom: 18 },
})
