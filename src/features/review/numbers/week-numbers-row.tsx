import { StyleSheet, View } from 'react-native'
import { useLoad } from '@/core/data/use-load'
import { Rule, SwitchRow } from '@/ui/notebook-kit'
import { ErrorLine, useAction } from '@/ui/screen-kit'
import { layReviewReminder } from '../review-reminder'
import { hasReviews } from '../review-store'
import { setWeekNumbersOn, weekNumbersOn } from './week-card-settings'

const ABOUT =
  'A short card on your review day with your own numbers from the week. Worked out on your phone. No AI, nothing sent anywhere.'

/** A server without reviews has no card to ask for. */
async function load(): Promise<boolean | null> {
  const [on, reviews] = await Promise.all([weekNumbersOn(), hasReviews()])
  return reviews ? on : null
}

/** Asks for the card, among the notification settings. */
export function WeekNumbersRow({ uid }: { uid: string }) {
  const { data, loading, change } = useLoad('week-card-on', load)
  const action = useAction()
  const put = async (on: boolean) => {
    change(() => on)
    const saved = await action.run('on', () => setWeekNumbersOn(on), {
      failed: "That didn't save. Try again.",
      feel: 'tap',
    })
    if (!saved) return change(() => !on)
    // The reminder speaks of the numbers while the card is on.
    await layReviewReminder(uid)
  }
  // Its room: nothing below it moves when the server has answered.
  if (data === null) return loading && <View style={styles.waiting} />
  return (
    <>
      <Rule />
      <SwitchRow title="Your week card" line={ABOUT} value={data} disabled={action.busy !== null} onChange={put} />
      <ErrorLine text={action.error} />
    </>
  )
}

const styles = StyleSheet.create({ waiting: { height: 131 } })
