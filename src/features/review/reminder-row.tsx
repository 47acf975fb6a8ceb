import { StyleSheet, View } from 'react-native'
import { useLoad } from '@/core/data/use-load'
import { Rule, SwitchRow } from '@/ui/notebook-kit'
import { ErrorLine } from '@/ui/screen-kit'
import { hasReviews } from './review-store'
import { useReviewTime } from './use-review-time'

/** Turns the weekly reminder on or off, among the notification settings. */
export function ReviewReminderRow({ uid }: { uid: string }) {
  const reviews = useLoad('has-reviews', hasReviews)
  const { settings, put, error } = useReviewTime(uid)
  if (!reviews.data && !reviews.loading) return null
  // Its room: nothing below it moves when the server has answered.
  if (!reviews.data || !settings) return <View style={styles.waiting} />
  return (
    <>
      <Rule />
      <SwitchRow
        title="Weekly review"
        line="A reminder on your review day to look back at the week."
        value={settings.remind}
        onChange={(remind) => void put({ remind })}
      />
      <ErrorLine text={error} />
    </>
  )
}

const styles = StyleSheet.create({ waiting: { height: 93 } })
