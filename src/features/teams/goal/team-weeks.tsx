import { StyleSheet, View } from 'react-native'
import { useToday } from '@/core/day/use-today'
import { face, kicker, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { Card, CardHead } from '@/ui/notebook-kit'
import { Soft } from '@/ui/screen-kit'
import { LoadError } from '@/ui/states'
import type { TeamTask } from '../task-rules'
import { type StripDay, stripDays } from './goal-rules'
import type { TeamDaysLoad } from './use-team-days'

const LETTERS = ['M', 'T', 'W', 'T', 'F', 'S', 'S']

/** On which days of four weeks anybody in the team moved something. */
export function TeamWeeks({ load, tasks }: { load: TeamDaysLoad; tasks: TeamTask[] }) {
  const look = useNotebook()
  const today = useToday()
  if (load.failed && !load.savedAt) {
    return (
      <Card style={styles.card}>
        <CardHead title="The team's weeks" />
        <LoadError compact title="Couldn't load the team's weeks" onRetry={load.reload} />
      </Card>
    )
  }
  if (!load.counts) return null
  const days = stripDays(load.counts, tasks, today)
  const active = days.filter(({ count }) => count).length
  const weeks = [0, 7, 14, 21].map((from) => days.slice(from, from + 7))
  return (
    <Card style={styles.card}>
      <View style={styles.head}>
        <Text role="heading" aria-level={2} style={kicker(look)}>
          The team's weeks
        </Text>
        <Text style={[kicker(look), styles.count]}>{`${active} of the last 28 days`}</Text>
      </View>
      <View
        accessible
        role="img"
        aria-label={`Someone in the team goal moved something on ${active} of the last 28 days`}
        style={styles.grid}
      >
        <View style={styles.week}>
          {LETTERS.map((letter, place) => (
            <Text
              // biome-ignore lint/suspicious/noArrayIndexKey: the weekdays never move
              key={place}
              style={face(look, 'medium', 11.5, { ...styles.letter, color: look.inkSoft })}
            >
              {letter}
            </Text>
          ))}
        </View>
        {weeks.map((week) => (
          <View key={week[0]?.day} style={styles.week}>
            {week.map((day) => (
              <DayCell key={day.day} count={day.count} isToday={day.day === today} />
            ))}
          </View>
        ))}
      </View>
      <Soft size={13} text="A day is inked when anyone moved something. A team total: nobody is counted alone." />
    </Card>
  )
}

const strengthOf = (count: number) => (count >= 4 ? 1 : count >= 2 ? 0.62 : 0.34)

function DayCell({ count, isToday }: { count: StripDay['count']; isToday: boolean }) {
  const look = useNotebook()
  const line = isToday
    ? { borderWidth: 1.5, borderColor: look.ink }
    : { borderWidth: count ? 0 : 1, borderColor: look.line }
  return (
    <View style={[styles.cell, line]}>
      {count !== null && (
        <View
          style={[
            StyleSheet.absoluteFill,
            count === 0 ? { backgroundColor: look.raised } : { backgroundColor: look.ink, opacity: strengthOf(count) },
          ]}
        />
      )}
    </View>
  )
}

const styles = StyleSheet.create({
  card: { gap: 12 },
  // Large letters put one below the other.
  head: { flexDirection: 'row', flexWrap: 'wrap', justifyContent: 'space-between', columnGap: 12, rowGap: 3 },
  count: { letterSpacing: 0.6 },
  grid: { gap: 6 },
  week: { flexDirection: 'row', gap: 6 },
  letter: { flex: 1, textAlign: 'center', lineHeight: 15 },
  cell: { flex: 1, height: 24, borderRadius: 7, overflow: 'hidden' },
})
