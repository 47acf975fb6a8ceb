import { StyleSheet, View } from 'react-native'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { hasPath } from '@/core/paths'
import { tap } from '@/ui/haptics'
import { Icon } from '@/ui/icon'
import { Card, CardHead } from '@/ui/notebook-kit'
import { Pressable } from '@/ui/pressable'
import { type Action, go, RowError, useAction } from '@/ui/screen-kit'
import { LoadError } from '@/ui/states'
import { kindLook } from '../exercise-types'
import { dayName, joinWords } from '../frame/words'
import { formatMinutes } from '../health-rules'
import { keepHcWorkout } from '../quick-workout'
import type { HubWorkout } from '../series/types'
import type { CardProps } from './number-cards'
import { Line } from './pieces'

/** The newest workouts. One that only the phone's records know can be taken into the log. */
export function WorkoutsCard({ hub, uid, onRetry }: CardProps & { uid: string }) {
  const action = useAction({ perKey: true })
  const { workouts } = hub
  const walks = hasPath('/walks')
  return (
    <Card>
      <CardHead
        title="Recent workouts"
        right={walks ? 'Walks' : undefined}
        onPress={walks ? () => go('/walks') : undefined}
      />
      {workouts.length === 0 && hub.partial.includes('sessions') && (
        <LoadError compact title="Couldn't load your workouts" onRetry={onRetry} />
      )}
      {workouts.length === 0 && !hub.partial.includes('sessions') && (
        <Line first text="Walks, workouts and anything your watch records show here." />
      )}
      {workouts.length > 0 && (
        <View style={styles.rows}>
          {workouts.map((workout) => (
            <Row key={workout.key} workout={workout} today={hub.today} uid={uid} action={action} reload={onRetry} />
          ))}
        </View>
      )}
    </Card>
  )
}

/** Where an entry of the log can be seen, as far as there is such a page. */
function pathOf({ kind, sessionId, date }: HubWorkout, today: string): string | null {
  if (!sessionId) return null
  const dayPage = date === today ? '/activity' : `/day?date=${date}`
  const path = kind === 'walk' ? `/walks/${sessionId}` : kind === 'gym' ? '/workouts' : dayPage
  return hasPath(path) ? path : null
}

type RowProps = { workout: HubWorkout; today: string; uid: string; action: Action; reload: CardProps['onRetry'] }

function Row({ workout, today, uid, action, reload }: RowProps) {
  const look = useNotebook()
  const { kind, name, date, minutes, distanceM, source } = workout
  const path = pathOf(workout, today)
  const about = joinWords(
    dayName(date, today),
    minutes ? formatMinutes(minutes) : null,
    distanceM ? `${(distanceM / 1000).toFixed(2)} km` : null,
    source === 'health_connect' && 'Health Connect',
  )
  const content = (
    <>
      <View style={[styles.icon, { backgroundColor: look.raised }]}>
        <Icon name={kindLook(kind).icon} size={17} color={look.inkSoft} />
      </View>
      <View style={styles.words}>
        <Text numberOfLines={1} style={face(look, 'semibold', 14.5, { lineHeight: 19 })}>
          {name}
        </Text>
        <Text numberOfLines={3} style={face(look, 'regular', 12.5, { color: look.inkSoft, lineHeight: 17 })}>
          {about}
        </Text>
      </View>
    </>
  )
  if (source === 'health_connect') {
    return (
      <View>
        <View style={styles.row}>
          {content}
          {workout.start !== null && (
            <Keep workout={workout} start={workout.start} uid={uid} action={action} reload={reload} />
          )}
        </View>
        <RowError text={action.errorOf(workout.key)} />
      </View>
    )
  }
  if (!path) return <View style={styles.row}>{content}</View>
  return (
    <Pressable
      role="button"
      onPress={() => {
        tap()
        go(path)
      }}
      style={({ pressed }) => [styles.row, pressed && styles.pressed]}
    >
      {content}
      {kind === 'walk' && <Icon name="chevron-forward" size={15} color={look.inkFaint} />}
    </Pressable>
  )
}

type KeepProps = Omit<RowProps, 'today'> & { start: number }

function Keep({ workout, start, uid, action, reload }: KeepProps) {
  const look = useNotebook()
  const { key, name, kind, date, minutes, distanceM } = workout
  const end = start + (minutes ?? 1) * 60_000
  const isBusy = action.isBusy(key)
  return (
    <Pressable
      role="button"
      aria-label={`Keep ${name} in your log`}
      aria-disabled={isBusy}
      disabled={isBusy}
      hitSlop={12}
      onPress={() =>
        action.run(key, () => keepHcWorkout(uid, { date, start, end, name, kind, distanceM }), { after: reload })
      }
      style={({ pressed }) => [styles.keep, { borderColor: look.lineStrong }, (pressed || isBusy) && styles.pressed]}
    >
      <Text style={face(look, 'semibold', 13, { color: look.amberText, lineHeight: 17 })}>
        {isBusy ? 'Keeping' : 'Keep'}
      </Text>
    </Pressable>
  )
}

const styles = StyleSheet.create({
  rows: { gap: 10, marginTop: -4 },
  row: { flexDirection: 'row', alignItems: 'center', gap: 12, minHeight: 44, paddingVertical: 4 },
  icon: { width: 34, height: 34, borderRadius: 10, alignItems: 'center', justifyContent: 'center' },
  words: { flex: 1 },
  keep: { paddingHorizontal: 12, paddingVertical: 7, borderWidth: 1, borderRadius: 12 },
  pressed: { opacity: 0.6 },
})
