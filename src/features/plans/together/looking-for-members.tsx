import { useState } from 'react'
import { withValue } from '@/core/data/answer'
import { useLoad } from '@/core/data/use-load'
import type { Places } from '@/core/places'
import { loadLookingForMembers, setLookingForMembers } from '@/features/cohorts/cohorts'
import { tap } from '@/ui/haptics'
import { Card, CardHead, SwitchRow } from '@/ui/notebook-kit'
import { ErrorLine, useAction } from '@/ui/screen-kit'
import { LoadError } from '@/ui/states'

/** For who leads a public team goal: whether Discover marks it as open to new people. */
export function LookingForMembers({ goalId }: Places['goal people']) {
  const { data, failed, reload, change } = useLoad(
    `looking-for-members:${goalId}`,
    () => loadLookingForMembers(goalId),
    ['team_visions'],
  )
  const action = useAction({ form: `looking for members ${goalId}` })
  const [isGone, setGone] = useState(false)
  // Until it was there once, a failure says nothing about this switch.
  const [wasSeen, setSeen] = useState(false)
  if (data && !wasSeen) setSeen(true)

  if (!data && failed && wasSeen) {
    return (
      <Card>
        <CardHead title="Looking for members" />
        <LoadError compact onRetry={reload} />
      </Card>
    )
  }
  if (data?.state !== 'ready' || isGone) return null
  const isOn = data.value
  const show = (value: boolean) => change((now) => withValue(now, () => value))

  const turn = async (wanted: boolean) => {
    if (action.busy) return
    tap()
    show(wanted)
    const save = async () => {
      const saved = await setLookingForMembers(goalId, wanted)
      if (saved.ok) return null
      if (saved.message === null) setGone(true)
      return saved.message ?? ''
    }
    if (!(await action.run('turn', save))) show(!wanted)
  }
  return (
    <Card>
      <SwitchRow
        title="Looking for members"
        line={
          isOn
            ? 'Discover marks this team goal as open to new people.'
            : 'Turn on to mark this team goal in Discover as open to new people.'
        }
        value={isOn}
        disabled={action.busy !== null}
        onChange={(on) => void turn(on)}
      />
      <ErrorLine text={action.error} />
    </Card>
  )
}
