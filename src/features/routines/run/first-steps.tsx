import { within } from '@/core/cut-text'
import { loadAllInView } from '@/core/data/pages'
import { uuidOf } from '@/core/ids'
import { FAITH_ENABLED } from '@/core/switches'
import { Card, QuietButton } from '@/ui/notebook-kit'
import { ErrorLine, Soft, useAction } from '@/ui/screen-kit'
import { draftOf } from '../editor/draft-rules'
import type { Routine } from '../routine-rules'
import { addLostSteps, newStep } from '../save-routine'
import { startingPoints } from '../templates'

/** The starting point of a routine without any step: on a bad line the routine may have arrived alone. */
export const startOf = ({ name, part, steps }: Routine) =>
  steps.length > 0
    ? undefined
    : startingPoints(FAITH_ENABLED).find((start) => start.name === name && start.part === part)

type Props = { uid: string; routine: Routine; start: NonNullable<ReturnType<typeof startOf>> }

/** Says that the steps are missing, and adds them. */
export function FirstSteps({ uid, routine, start }: Props) {
  const action = useAction()
  // The same rows at every try, also for whoever has left meanwhile.
  const steps = start.steps.map((step, place) => newStep({ ...step, id: uuidOf(`${routine.id} ${place}`) }))
  const add = () =>
    action.run('steps', async () => (await addLostSteps(uid, { ...draftOf(routine), steps, knownSteps: [] })).ok, {
      failed: "The steps didn't save. Check your connection and try again.",
      after: loadAllInView,
    })
  return (
    <Card style={{ alignItems: 'flex-start', gap: 14 }}>
      <Soft text={`${within(routine.name)} has no steps: the ones it began with may not have arrived.`} />
      <QuietButton label="Add them again" loading={action.busy !== null} onPress={add} />
      <ErrorLine text={action.error} />
    </Card>
  )
}
