import { StyleSheet, View } from 'react-native'
import { withValue } from '@/core/data/answer'
import { useLoad } from '@/core/data/use-load'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import type { TodayFacts } from '@/core/places'
import { useFontScale } from '@/platform/text-size'
import { tap } from '@/ui/haptics'
import { Icon } from '@/ui/icon'
import { Gliding, rise } from '@/ui/motion-kit'
import { Card, CardHead, DidIt, QuietButton } from '@/ui/notebook-kit'
import { Pressable } from '@/ui/pressable'
import { go, LinkText, RowError, Soft } from '@/ui/screen-kit'
import { LoadError } from '@/ui/states'
import { CIRCLE_KIND_META } from '../circle-kinds'
import { circlePath } from '../circle-link'
import { type CircleWaitingRow, loadWaitingToday } from '../circle-today'
import { useHabitTick } from '../use-habit-tick'

const MOST = 3

/** On Today: circles whose habit or question waits for the person. On a hard day they can wait. */
export function WaitingTodayCard({ uid, date, moodKnown, quiet, hasPage }: TodayFacts) {
  // Ticks aren't followed: a row that was ticked here stays, marked as such, until the next load.
  const load = useLoad(
    `circles-waiting:${uid}:${date}`,
    () => loadWaitingToday(date),
    ['circles', 'circle_members', 'circle_habits', 'circle_prompt_answers', 'circle_away'],
    // It stands above most of the screen: on a slow line it would push all of that down.
    `circles-waiting:${date}`,
  )

  const { tick, isDone, errorOf } = useHabitTick(uid, date, (habitId, done) =>
    load.change((now) =>
      withValue(now, (value) => value.map((row) => (row.habitId === habitId ? { ...row, ticked: done } : row))),
    ),
  )
  const loaded = load.data?.state === 'ready' ? load.data.value : []
  const rows = loaded.map((row) =>
    row.habitId ? { ...row, ticked: isDone(row.habitId, !!row.ticked, load.readBefore) } : row,
  )
  if (rows.length === 0 || !moodKnown || quiet) return null
  const shown = rows.slice(0, MOST)
  // Until today's page is begun no button may outshine the one that begins it.
  const primary = hasPage && shown.find(({ what, ticked }) => what === 'habit' && !ticked)

  return (
    <Gliding entering={rise()}>
      <Card style={styles.card}>
        <CardHead title="Circles waiting on you" />
        {/* Without a network Today says once for all cards that they are what the phone kept. */}
        {load.failed && !load.savedAt && <LoadError compact title="Couldn't load your circles" onRetry={load.reload} />}
        {shown.map((row) => (
          <Gliding key={row.circleId}>
            <Row
              row={row}
              isPrimary={row === primary}
              error={row.habitId && errorOf(row.habitId)}
              onTick={() => tick(row.habitId ?? '', !row.ticked)}
            />
          </Gliding>
        ))}
        {rows.length > MOST && <LinkText label="More in Circles ›" onPress={() => go('/circles')} />}
      </Card>
    </Gliding>
  )
}

type RowProps = {
  row: CircleWaitingRow
  isPrimary: boolean
  /** Why the last tick of its habit wasn't saved. */
  error: string | null
  onTick: () => unknown
}

/** With less room for its name, the button goes below it. */
const NARROWEST = 130

function Row({ row, isPrimary, error, onTick }: RowProps) {
  const look = useNotebook()
  const fontScale = useFontScale()
  const { circleId: id, circleName: name, kind, what, habitName, ticked } = row
  const { icon, promptLabel } = CIRCLE_KIND_META[kind]
  return (
    <>
      <View style={styles.row}>
        <Pressable
          role="link"
          onPress={() => {
            tap()
            go(circlePath(id, { name }))
          }}
          style={({ pressed }) => [styles.circle, { minWidth: NARROWEST * fontScale }, pressed && styles.pressed]}
        >
          <Icon name={icon} size={20} color={look.inkSoft} />
          <View style={styles.words}>
            <Text numberOfLines={2} style={face(look, 'semibold', 15, { lineHeight: 20 })}>
              {name}
            </Text>
            <Soft
              size={13}
              text={what === 'habit' ? `Today's habit: ${habitName}` : `${promptLabel} opens when you answer`}
            />
          </View>
        </Pressable>
        {what === 'question' ? (
          <QuietButton
            label="Answer"
            spoken={`Answer in ${name}`}
            onPress={() => go(circlePath(id, { name, answer: '1' }))}
          />
        ) : (
          <DidIt
            main={isPrimary}
            state={ticked ? 'done' : 'todo'}
            words={ticked ? 'Ticked' : 'Tick'}
            label={`${ticked ? 'Ticked' : 'Tick'}: ${habitName}, ${name}`}
            onPress={onTick}
          />
        )}
      </View>
      <RowError text={error} />
    </>
  )
}

const styles = StyleSheet.create({
  card: { gap: 8 },
  row: { minHeight: 40, flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', columnGap: 12, rowGap: 8 },
  circle: { flex: 1, flexDirection: 'row', alignItems: 'center', gap: 12, borderRadius: 8 },
  pressed: { opacity: 0.7 },
  words: { flex: 1, gap: 1 },
})
