import { StyleSheet, View } from 'react-native'
import { within } from '@/core/cut-text'
import { face, kicker, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { ProgressBar } from '@/ui/notebook-kit'
import { SheetTitle, Soft } from '@/ui/screen-kit'
import { type BuddyView, buddyPct, buddyWeek } from './buddy-rules'
import { WeekStrip } from './week-strip'

type Props = {
  view: BuddyView
  today: string
  /** Shown to who leads the plan, to see what others do. */
  preview?: boolean
}

/** All that a buddy sees of a plan. */
export function BuddyViewCard({ view, today: here, preview = false }: Props) {
  const look = useNotebook()
  const today = view.today ?? here
  const pct = buddyPct(view, today)
  return (
    <View style={styles.card}>
      <View style={styles.head}>
        <Text style={kicker(look)}>{preview ? 'What your buddy sees' : `${within(view.ownerName)}'s plan`}</Text>
        <SheetTitle text={view.title} />
      </View>
      {pct !== null && (
        <View style={styles.progress}>
          <ProgressBar pct={pct} height={8} />
          <Soft text={`${pct}% of the way`} />
        </View>
      )}
      <Text
        style={face(look, view.ifThen ? 'medium' : 'regular', 15, {
          lineHeight: 22,
          color: view.ifThen ? look.ink : look.inkSoft,
        })}
      >
        {view.ifThen ? `“${view.ifThen}”` : 'No when, then line yet.'}
      </Text>
      <View style={styles.week}>
        <Text style={kicker(look)}>The last 7 days</Text>
        <WeekStrip days={buddyWeek(view, today)} />
      </View>
      <Soft
        size={13}
        text="A buddy sees only this: the bar, the when, then line and which days something was done. Never the diary, mood, notes or tasks."
      />
    </View>
  )
}

const styles = StyleSheet.create({
  card: { gap: 18 },
  head: { gap: 6 },
  progress: { gap: 8 },
  week: { gap: 10 },
})
