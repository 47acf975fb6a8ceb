import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { face, kicker, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { Icon } from '@/ui/icon'
import { Card, Chip, DidIt, Seal } from '@/ui/notebook-kit'
import { ErrorLine, Soft } from '@/ui/screen-kit'
import { LoadError } from '@/ui/states'
import { IconButton } from '@/ui/theme-kit'
import { boardSummary, streakLine } from '../run-rules'
import { AutoTickRow } from './auto-tick-row'
import { HabitSheet } from './habit-sheet'
import { MemberChip } from './member-chip'
import { useBoard } from './use-board'

/** In a large group the button below stays in reach. */
const FEW = 12

/** The circle's shared habit: who did it today, and for how long nobody has missed it. */
export function BoardCard({ circleId }: { circleId: string }) {
  const look = useNotebook()
  const { uid, circle, rows, run, runs, isDone, toggle, error, nudges } = useBoard(circleId)
  const [editing, setEditing] = useState(false)
  const [showsAll, setShowsAll] = useState(false)
  if (!circle?.habit) return null
  const { habit, members, myRole } = circle
  const names = new Map(members.map(({ id, displayName }) => [id, displayName]))
  const runLine = streakLine(run)
  return (
    <Card>
      <View style={styles.row}>
        <Icon name="repeat-outline" size={18} color={look.amberText} />
        <View style={styles.fill}>
          <Text style={kicker(look)}>Together</Text>
          <Soft size={13} text="One habit, the whole circle" />
        </View>
        {myRole === 'owner' && (
          <IconButton icon="create-outline" label="Change the habit" onPress={() => setEditing(true)} />
        )}
      </View>
      <Text role="heading" aria-level={2} style={face(look, 'bold', 20, { ...styles.name, letterSpacing: -0.3 })}>
        {habit.name}
      </Text>
      {habit.detail && <Soft text={habit.detail} style={styles.below} />}
      {habit.source && <AutoTickRow circleId={circleId} source={habit.source} />}
      <View style={[styles.row, styles.today, runs.loading && styles.room]}>
        <View style={styles.fill}>
          <Text style={face(look, 'semibold', 15, { lineHeight: 21 })}>{boardSummary(rows, uid)}</Text>
          {runLine && <Soft text={runLine} style={styles.below} />}
          {runs.failed && <LoadError compact title="Couldn't load the days in a row" onRetry={runs.reload} />}
        </View>
        {run > 0 && <Seal value={run} label="in a row" />}
      </View>
      <View style={styles.members}>
        {(showsAll ? rows : rows.slice(0, FEW)).map((row) => {
          const name = row.userId === uid ? 'You' : (names.get(row.userId) ?? 'member')
          const mayNudge = row.userId !== uid && !row.away && !row.doneToday && !nudges.had(row.userId)
          return (
            <MemberChip
              key={row.userId}
              row={row}
              name={name}
              onNudge={mayNudge ? () => nudges.send(row.userId, name) : undefined}
              nudging={nudges.busy}
            />
          )
        })}
        {!showsAll && rows.length > FEW && <Chip label={`Show all ${rows.length}`} onPress={() => setShowsAll(true)} />}
      </View>
      {nudges.said && (
        <View aria-live="polite" style={styles.said}>
          <Soft text={nudges.said} />
        </View>
      )}
      <ErrorLine text={nudges.error} />
      <ErrorLine text={error} />
      <View style={styles.row}>
        <DidIt
          main
          state={isDone ? 'done' : 'todo'}
          words={isDone ? 'Done today' : 'I did it today'}
          onPress={toggle}
        />
      </View>
      <HabitSheet circleId={circleId} visible={editing} onClose={() => setEditing(false)} />
    </Card>
  )
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', gap: 10 },
  fill: { flex: 1 },
  name: { lineHeight: 26, marginTop: 12 },
  below: { marginTop: 2 },
  today: { marginTop: 10, gap: 14 },
  // For the seal.
  room: { minHeight: 66 },
  members: { flexDirection: 'row', flexWrap: 'wrap', gap: 8, marginTop: 12, marginBottom: 16 },
  said: { marginBottom: 12 },
})
