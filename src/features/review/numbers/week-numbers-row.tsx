import { useLoad } from '@/core/data/use-load'
import { Rule, SwitchRow } from '@/ui/notebook-kit'
import { ErrorLine, useAction } from '@/ui/screen-kit'
import { setWeekNumbersOn, weekNumbersOn } from './week-card-settings'

const ABOUT =
  'A short card on your review day with your own numbers from the week. Worked out on your phone. No AI, nothing sent anywhere.'

/** Asks for the card, among the notification settings. */
export function WeekNumbersRow() {
  const { data, change } = useLoad('week-card-on', weekNumbersOn)
  const action = useAction()
  const put = (on: boolean) => {
    change(() => on)
    return action
      .run('on', () => setWeekNumbersOn(on), { failed: "That didn't save. Try again.", feel: 'tap' })
      .then((saved) => saved || change(() => !on))
  }
  return (
    <>
      <Rule />
      <SwitchRow
        title="Your week card"
        line={ABOUT}
        value={data === true}
        disabled={data === null || action.busy !== null}
        onChange={put}
      />
      <ErrorLine text={action.error} />
    </>
  )
}
