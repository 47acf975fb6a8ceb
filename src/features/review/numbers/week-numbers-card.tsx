import { StyleSheet, View } from 'react-native'
import { ask } from '@/core/data/answer'
import { backend } from '@/core/data/backend'
import { useLoad } from '@/core/data/use-load'
import { useNow } from '@/core/day/use-today'
import { weekdayOf } from '@/core/days'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { hasPath } from '@/core/paths'
import { Card, CardHead, QuietButton } from '@/ui/notebook-kit'
import { go } from '@/ui/screen-kit'
import { reviewedWeek, weekLabel } from '../review-weeks'
import { dismissWeekNumbers, loadCardSettings } from './week-card-settings'
import { loadWeekNumbers, WEEK_FOLLOWS } from './week-numbers'

type Props = { uid: string; date: string }

/** The week in a few numbers, on the day and from the hour of the review, for whoever asked for it. */
export function WeekNumbersCard({ uid, date }: Props) {
  const hour = new Date(useNow()).getHours()
  const { data, change } = useLoad(`week-card:${uid}`, loadCardSettings)
  const week = reviewedWeek(date)
  if (!data?.on || weekdayOf(date) !== data.weekday || hour < data.hour || data.doneWeek === week) return null
  const close = () => {
    change((now) => ({ ...now, doneWeek: week }))
    void dismissWeekNumbers(week)
  }
  return <DueCard uid={uid} date={date} week={week} onDone={close} />
}

/** Once the week is reviewed, or when that can't be told, there is no card. */
async function loadDue(uid: string, week: string, today: string) {
  const [reviews, numbers] = await Promise.all([
    ask(backend.from('weekly_reviews').select('id').match({ user_id: uid, week_start: week })),
    loadWeekNumbers(uid, week, today),
  ])
  return reviews.state === 'ready' && reviews.value.length === 0 ? numbers : null
}

function DueCard({ uid, date, week, onDone }: Props & { week: string; onDone: () => void }) {
  const look = useNotebook()
  const { data } = useLoad(`week-due:${uid}:${date}`, () => loadDue(uid, week, date), [
    ...WEEK_FOLLOWS,
    'weekly_reviews',
  ])
  if (!data) return null
  return (
    <Card style={styles.card}>
      <CardHead title="Your week" right={weekLabel(week)} />
      <View style={styles.lines}>
        {data.lines.map((line) => (
          <Text key={line} style={face(look, 'regular', 15, { lineHeight: 21 })}>
            {line}
          </Text>
        ))}
      </View>
      <View style={styles.buttons}>
        {!data.soft && hasPath('/review') && <QuietButton label="Open my review" onPress={() => go('/review')} />}
        <QuietButton label="Done" onPress={onDone} />
      </View>
    </Card>
  )
}

const styles = StyleSheet.create({
  card: { gap: 12 },
  lines: { gap: 6 },
  buttons: { flexDirection: 'row', flexWrap: 'wrap', gap: 10 },
})
