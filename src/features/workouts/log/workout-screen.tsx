import { router } from 'expo-router'
import { useCallback, useState } from 'react'
import { hasPath } from '@/core/paths'
import { useParams } from '@/core/use-params'
import { useVisit } from '@/core/use-visit'
import { Folding } from '@/ui/motion/folding'
import { HeaderAction, PageHeader } from '@/ui/notebook-kit'
import { Page } from '@/ui/page'
import { go } from '@/ui/screen-kit'
import { useRoomFor } from '@/ui/use-room'
import { isBodyweight } from '../exercise-names'
import { AddExerciseSheet } from '../exercises/add-exercise-sheet'
import { ExerciseDetailSheet } from '../exercises/exercise-detail-sheet'
import { dbFor } from '../exercises/library'
import { useLibrary } from '../exercises/use-library'
import { GuidedWorkout } from '../guided/guided-workout'
import { BAR_KG } from '../lift-rules'
import { WorkoutStart } from '../start/workout-start'
import { Begun, Hint } from './begun'
import { ExerciseCard } from './exercise-card'
import { LengthSheet } from './length-sheet'
import { PlatesSheet } from './plates-sheet'
import { RestTimer } from './rest-timer'
import { TotalBar } from './total-bar'
import { useFinish } from './use-finish'
import { useWorkout } from './use-workout'

const PAST = '/workouts'
/** With less above the keyboard, the field being written in comes first. */
const ROOM_TO_REST = 460

/** A workout is logged here set by set, from the ways to begin to its end. */
export default function WorkoutScreen() {
  const [workout, log] = useWorkout()
  const { entries, ready, guided, filling, finishing, notice } = workout
  const finish = useFinish(log)
  const [adding, setAdding] = useState(false)
  const [howTo, setHowTo] = useState<string | null>(null)
  const [plates, setPlates] = useState<number | null>(null)
  const [bar, setBar] = useState(BAR_KG)
  const library = useLibrary()
  useRepeat(ready, log.repeatWorkout)
  const open = entries.length > 0
  const roomy = useRoomFor(ROOM_TO_REST)

  const foot = open && (
    <>
      {!guided && (
        <Folding folded={!roomy}>
          <RestTimer log={log} />
        </Folding>
      )}
      <TotalBar entries={entries} finishing={finishing} onFinish={finish.press} />
    </>
  )
  return (
    <>
      <Page
        header={
          <PageHeader
            title="Workout"
            right={
              <>
                {hasPath(PAST) && <HeaderAction icon="time-outline" label="Your workouts" onPress={() => go(PAST)} />}
                <HeaderAction icon="add" label="Add an exercise" disabled={finishing} onPress={() => setAdding(true)} />
              </>
            }
          />
        }
        foot={foot}
        error={open && guided ? null : notice}
        bare={open && guided}
        keyboardShouldPersistTaps="handled"
      >
        {open && guided ? (
          <GuidedWorkout log={log} workout={workout} onPlates={setPlates} onHowTo={setHowTo} onFinish={finish.press} />
        ) : (
          ready && (
            <>
              <Hint log={log} workout={workout} />
              {open ? (
                <>
                  <Begun log={log} workout={workout} />
                  {entries.map((entry) => (
                    <ExerciseCard key={entry.key} log={log} entry={entry} onHowTo={setHowTo} onPlates={setPlates} />
                  ))}
                </>
              ) : (
                <WorkoutStart
                  uid={log.uid}
                  filling={filling}
                  onRepeat={log.repeatWorkout}
                  onProgram={log.startProgram}
                  onPick={() => setAdding(true)}
                />
              )}
            </>
          )
        )}
      </Page>
      <AddExerciseSheet visible={adding} onClose={() => setAdding(false)} onAdd={log.addExercise} />
      <ExerciseDetailSheet
        name={howTo}
        x={howTo === null ? null : dbFor(howTo, library)}
        bodyweight={howTo !== null && isBodyweight(howTo)}
        onClose={() => setHowTo(null)}
      />
      <PlatesSheet kg={plates} bar={bar} onBar={setBar} onClose={() => setPlates(null)} />
      <LengthSheet
        visible={finish.asking !== null}
        justNow={finish.asking === 'short'}
        onClose={finish.drop}
        onChoose={finish.choose}
      />
    </>
  )
}

/** An earlier workout that a link asks to be done again, once: the address forgets it. */
function useRepeat(ready: boolean, repeat: (sessionId: string) => Promise<unknown>) {
  const { repeat: asked } = useParams<{ repeat?: string }>()
  useVisit(
    useCallback(() => {
      if (!ready || !asked) return
      router.setParams({ repeat: undefined })
      void repeat(asked)
    }, [ready, asked, repeat]),
  )
}
