import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import Animated from 'react-native-reanimated'
import { useToday } from '@/core/day/use-today'
import { rise } from '@/ui/motion-kit'
import { Card, CardHead } from '@/ui/notebook-kit'
import { LinkText } from '@/ui/screen-kit'
import { LoadError } from '@/ui/states'
import { MyTaskRow } from '../board/my-task-row'
import { useMyTasks } from '../board/use-my-tasks'

const AT_FIRST = 5

/** The person's open tasks in all their team goals. */
export function MyPart({ uid }: { uid: string }) {
  const today = useToday()
  const { tasks, isDone, tick, errorOf, failed, reload } = useMyTasks(uid)
  const [all, setAll] = useState(false)
  if (!failed && tasks.length === 0) return null
  const open = tasks.filter(({ id }) => !isDone(id)).length
  return (
    <Animated.View entering={rise()}>
      <Card>
        <CardHead title="My part" right={tasks.length > 0 ? `${open} open` : undefined} />
        <View>
          {failed && (
            <View style={tasks.length > 0 && styles.notice}>
              <LoadError compact title="Couldn't load your tasks" onRetry={reload} />
            </View>
          )}
          {tasks.slice(0, all ? undefined : AT_FIRST).map((task, place) => (
            <MyTaskRow
              key={task.id}
              task={task}
              today={today}
              done={isDone(task.id)}
              first={place === 0}
              onTick={() => void tick(task)}
              error={errorOf(task.id)}
            />
          ))}
        </View>
        {!all && tasks.length > AT_FIRST && (
          <LinkText label={`Show all ${tasks.length}`} onPress={() => setAll(true)} style={styles.more} />
        )}
      </Card>
    </Animated.View>
  )
}

const styles = StyleSheet.create({ notice: { marginBottom: 10 }, more: { marginTop: 12 } })
