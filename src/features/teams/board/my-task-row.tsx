import { StyleSheet, View } from 'react-native'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { Rule, TickBox } from '@/ui/notebook-kit'
import { Pressable } from '@/ui/pressable'
import { RowError } from '@/ui/screen-kit'
import { dueInfo } from '../due-words'
import type { MyPartTask } from '../my-part'
import { openTask } from './open-task'

type Props = {
  task: MyPartTask
  done: boolean
  today: string
  /** No rule above it. */
  first: boolean
  onTick: () => void
  /** Why its last tick failed. */
  error: string | null
}

/** One of the person's team tasks, to tick or open. */
export function MyTaskRow({ task, done, today, first, onTick, error }: Props) {
  const look = useNotebook()
  const { id, title, visionId, visionTitle } = task
  const due = dueInfo(task.dueDate, done ? 'done' : task.status, today)
  const open = openTask(id, visionId)
  return (
    <>
      {!first && <Rule />}
      <View style={styles.row}>
        <Pressable
          role="link"
          disabled={!open}
          aria-label={`${title}, in ${visionTitle}.${due ? ` ${due.text}.` : ''} Opens the task`}
          onPress={open}
          style={styles.words}
        >
          <Text
            numberOfLines={2}
            style={face(look, 'medium', 15, {
              lineHeight: 21,
              color: done ? look.inkSoft : look.ink,
              textDecorationLine: done ? 'line-through' : 'none',
            })}
          >
            {title}
          </Text>
          <Text numberOfLines={1} style={face(look, 'regular', 13, { color: look.inkSoft, lineHeight: 18 })}>
            {due && (
              <Text style={due.overdue && face(look, 'bold', 13, { color: look.danger })}>{`${due.text} · `}</Text>
            )}
            {visionTitle}
          </Text>
        </Pressable>
        <TickBox label={title} state={done ? 'done' : 'todo'} onPress={onTick} />
      </View>
      <RowError text={error} />
    </>
  )
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', gap: 12 },
  words: { flex: 1, minHeight: 44, justifyContent: 'center', gap: 1, borderRadius: 6 },
})
