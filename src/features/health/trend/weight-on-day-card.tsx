import { useLoad } from '@/core/data/use-load'
import { Card, SwitchRow } from '@/ui/notebook-kit'
import { ErrorLine, useAction } from '@/ui/screen-kit'
import { loadWeightOnDay, setWeightOnDay } from '../body-store'

/** Whether a day's page lists the weight. Hidden where that can't be told. */
export function WeightOnDayCard({ uid }: { uid: string }) {
  const action = useAction()
  const choice = useLoad(`weight-on-day:${uid}`, async () => ({ on: await loadWeightOnDay(uid) }), ['body_profile'])
  const on = choice.data?.on ?? null
  if (on === null) return null
  return (
    <Card>
      <SwitchRow
        title="Show on the Day page"
        label="Show my weight on the Day page"
        line={on ? 'Your weight is listed with the rest of your day.' : 'Your weight stays here, off the Day page.'}
        value={on}
        disabled={action.busy !== null}
        onChange={(next) =>
          void action.run('switch', () => setWeightOnDay(uid, next), {
            feel: 'tap',
            after: () => choice.change(() => ({ on: next })),
          })
        }
      />
      <ErrorLine text={action.error} />
    </Card>
  )
}
