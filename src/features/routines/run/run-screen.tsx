import { useEffect } from 'react'
import { withValue } from '@/core/data/answer'
import { loadAllInView } from '@/core/data/pages'
import { useLoad } from '@/core/data/use-load'
import { dateWords } from '@/core/date-words'
import { useOpenedDay } from '@/core/day/use-opened-day'
import { useToday } from '@/core/day/use-today'
import { parseDay } from '@/core/days'
import { hasPath } from '@/core/paths'
import { useUserId } from '@/core/session/session'
import { useParams } from '@/core/use-params'
import { SkeletonFeed } from '@/ui/motion/press'
import { Card, HeaderAction, PageHeader, QuietButton } from '@/ui/notebook-kit'
import { Page } from '@/ui/page'
import { ErrorLine, go, goBack, LinkText, Note, Soft, useAction, useComeBack } from '@/ui/screen-kit'
import { awayLine, type RoutineAway } from '../away-rules'
import { RoutineMark } from '../marks'
import { partLabel, stepsForDay } from '../routine-rules'
import { endAway } from '../routines-store'
import { FirstSteps, startOf } from './first-steps'
import { holdRun } from './open-runs'
import { loadRunExtras, loadRunPage, withHabit } from './run-page'
import { RunView } from './run-view'

/** One routine on one day, today unless the path names an earlier one. */
export default function RunScreen() {
  const { id = '', date } = useParams<{ id?: string; date?: string }>()
  const uid = useUserId()
  const openedOn = useOpenedDay()
  const named = parseDay(date)
  const day = named && named < openedOn ? named : openedOn
  return <Run key={`${uid} ${id} ${day}`} {...{ uid, day, named }} routineId={id} isToday={day === openedOn} />
}

type Props = { uid: string; routineId: string; day: string; named: string | null; isToday: boolean }

function Run({ uid, routineId, day, named, isToday }: Props) {
  const comeBack = useComeBack()
  // Past midnight a run goes on with its own day, and says which one that is.
  const isNamed = useToday() !== day
  useEffect(
    () => (isToday ? holdRun({ routineId, day: named, comeBack }) : undefined),
    [routineId, named, isToday, comeBack],
  )
  const of = `${uid}:${routineId}:${day}`
  const load = useLoad(
    uid && `routine-run:${of}`,
    () => loadRunPage(routineId, day),
    ['routines', 'routine_steps', 'routine_runs', 'routine_run_steps'],
    `routine-run:${of}`,
  )
  const { data: extras, change: changeExtras } = useLoad(
    uid && `routine-day:${of}`,
    () => loadRunExtras(uid, routineId, day, isToday),
    // Another phone's answers come with the run, and with them the habits that they have ticked.
    ['habits', 'habit_logs', 'routine_run_steps', 'routine_away', 'journal_entries'],
    `routine-day:${of}`,
  )
  const routine = load.data?.state === 'ready' ? load.data.value.routine : null
  const editor = `/routine-edit?id=${routineId}`

  const header = routine ? (
    <PageHeader
      title={routine.name}
      eyebrow={`${routine.anchor ?? partLabel(routine.part)}${isNamed ? ` · ${dateWords(day, 'longDay')}` : ''}`}
      mark={<RoutineMark emoji={routine.emoji} size={22} />}
      onBack={() => goBack()}
      right={
        hasPath(editor) &&
        !routine.archivedAt && <HeaderAction showLabel icon="create-outline" label="Edit" onPress={() => go(editor)} />
      }
    />
  ) : (
    <PageHeader title={load.data ? 'Routine' : ''} onBack={() => goBack()} />
  )

  return (
    <Page
      header={header}
      load={load}
      failed="Couldn't load your routine"
      waiting={<SkeletonFeed count={2} />}
      keyboardShouldPersistTaps="handled"
    >
      {(found) => {
        if (found.state === 'missing')
          return (
            <Card>
              <Soft text="Routines aren't ready on your account yet. They'll appear here soon." />
            </Card>
          )
        const { routine, runs } = found.value
        if (!routine)
          return <Nothing words="This routine isn't here any more." button="Back" onPress={() => goBack()} />
        const steps = stepsForDay(routine.steps, day)
        const start = isToday ? startOf(routine) : undefined
        return (
          <>
            {routine.archivedAt && (
              <Soft
                text="You put this routine away. The days you did it stay in your journal."
                style={{ marginBottom: 14 }}
              />
            )}
            {extras?.away && <Resting away={extras.away} today={day} />}
            {start && <FirstSteps uid={uid} routine={routine} start={start} />}
            {steps.length > 0 ? (
              <RunView
                uid={uid}
                day={day}
                isToday={isToday}
                routine={routine}
                steps={steps}
                runs={runs}
                readBefore={load.readBefore}
                change={(update) =>
                  load.change((now) => withValue(now, (value) => ({ ...value, runs: update(value.runs) })))
                }
                extras={extras}
                onHabit={(effect) => changeExtras((now) => withHabit(now, effect))}
              />
            ) : (
              <Nothing
                words={isToday ? 'No steps for today.' : 'No steps for this day.'}
                button="Add steps"
                onPress={hasPath(editor) ? () => go(editor) : undefined}
              />
            )}
          </>
        )
      }}
    </Page>
  )
}

function Nothing({ words, button, onPress }: { words: string; button: string; onPress: (() => void) | undefined }) {
  return (
    <Card style={{ alignItems: 'flex-start', gap: 14 }}>
      <Soft text={words} />
      {onPress && <QuietButton label={button} onPress={onPress} />}
    </Card>
  )
}

/** The routine is on a break, which can end here. */
function Resting({ away, today }: { away: RoutineAway; today: string }) {
  const action = useAction()
  const back = () =>
    action.run('back', () => endAway(away, today), {
      failed: "That didn't save. Check your connection and try again.",
      after: loadAllInView,
    })
  return (
    <>
      <Note title={awayLine(away)}>
        <Soft text="This routine is resting. Anything you do still counts." />
        <LinkText label="I'm back" disabled={action.busy !== null} onPress={back} />
      </Note>
      <ErrorLine text={action.error} />
    </>
  )
}
