import { useState } from 'react'
import { useLoad } from '@/core/data/use-load'
import { tap } from '@/ui/haptics'
import { Gliding, rise } from '@/ui/motion-kit'
import { Card, CardHead, PrintedButton, SwitchRow } from '@/ui/notebook-kit'
import { ErrorLine, Soft, useAction } from '@/ui/screen-kit'
import { askToShare } from '../ask-to-share'
import { keepCarriedShares, loadCarriedShares, readsOn, type SharedCircle, saveDiaryShare } from '../diary-shares'

const NOT_SAVED = "That didn't save. Try again."

/** Shows once which circles still read a person's private pages, because of the old switch for all of them. */
export function DiaryShareNotice({ uid }: { uid: string }) {
  const { data: circles, change } = useLoad(`carried-shares:${uid}`, async () => (await loadCarriedShares(uid)) ?? [])
  const [off, setOff] = useState<ReadonlySet<string>>(new Set())
  const action = useAction()
  if (!circles?.length) return null

  const show = (circleId: string, on: boolean) =>
    setOff((ids) => new Set(on ? [...ids].filter((id) => id !== circleId) : [...ids, circleId]))
  const save = ({ circleId, name }: SharedCircle, on: boolean) =>
    void action.run(
      circleId,
      async () => {
        show(circleId, on)
        const saved = await saveDiaryShare(uid, circleId, on)
        if (!saved.ok) show(circleId, saved.actual ?? !on)
        return saved.ok || on ? saved : { ...saved, message: readsOn(name) }
      },
      { feel: 'none' },
    )
  const flip = (circle: SharedCircle, on: boolean) => {
    tap()
    if (on) askToShare(circle.name, () => save(circle, true))
    else save(circle, false)
  }
  const done = () =>
    action.run('done', () => keepCarriedShares(uid), { failed: NOT_SAVED, after: () => change(() => []) })
  return (
    <Gliding entering={rise()}>
      <Card style={{ gap: 10 }}>
        <CardHead title="Who can read your private entries" />
        <Soft text="Sharing with your circles now works one circle at a time. These circles can still read the entries you keep private. Circles you join later can't, unless you turn it on there." />
        {circles.map((circle) => (
          <SwitchRow
            key={circle.circleId}
            title={circle.name}
            label={`Share my private entries with ${circle.name}`}
            value={!off.has(circle.circleId)}
            disabled={action.busy !== null}
            onChange={(on) => flip(circle, on)}
          />
        ))}
        <ErrorLine text={action.error} />
        <PrintedButton
          label="Done"
          loading={action.busy === 'done'}
          disabled={action.busy !== null}
          onPress={() => void done()}
        />
      </Card>
    </Gliding>
  )
}
