import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { Icon, type IconName } from '@/ui/icon'
import { Rule, TickBox } from '@/ui/notebook-kit'
import { Pressable } from '@/ui/pressable'
import { LinkText, RowError } from '@/ui/screen-kit'
import { routineLine } from '../reminder-rules'
import type { Todo } from '../todo-rules'
import { COPY } from '../todo-texts'
import type { Piece, TodoLine } from './list-rules'

/** A piece of a group's card: whatever lies above and below it draws the rest. */
export function CardPiece({ first, last, children }: Piece & { children: ReactNode }) {
  const look = useNotebook()
  return (
    <View
      style={[
        styles.piece,
        first && styles.first,
        last ? styles.last : styles.goesOn,
        { backgroundColor: look.sheet, borderColor: look.line },
      ]}
    >
      {children}
    </View>
  )
}

export type TodoActions = {
  tick: (todo: Todo) => void
  open: (todo: Todo) => void
  moveToToday: (todo: Todo) => void
  letGo: (todo: Todo) => void
}

type Props = {
  line: TodoLine
  actions: TodoActions
  /** Why its last write failed. */
  error: string | null
  writing: boolean
}

/** A to-do on the list: its box ticks it, its words open it. */
export function TodoRow({ line, actions, error, writing }: Props) {
  const look = useNotebook()
  const { todo, words, covered, ruled, group } = line
  const done = todo.status === 'done'
  return (
    <CardPiece first={line.first} last={line.last}>
      {ruled && <Rule />}
      <View style={styles.row}>
        {/* A recycled row is another to-do's: its box must not seem to be ticked. */}
        <TickBox key={todo.id} label={todo.title} state={done ? 'done' : 'todo'} onPress={() => actions.tick(todo)} />
        <Pressable
          role="button"
          accessibilityHint={COPY.editTitle}
          onPress={() => actions.open(todo)}
          style={({ pressed }) => [styles.words, (pressed || (writing && !done)) && styles.pressed]}
        >
          <TodoTitle todo={todo} lines={3} />
          <TodoWords todo={todo} words={words} note />
          {covered && (
            <Text style={face(look, 'regular', 13, { color: look.inkSoft, lineHeight: 18 })}>
              {routineLine(covered)}
            </Text>
          )}
        </Pressable>
      </View>
      {group === 'earlier' && !done && (
        <View style={styles.links}>
          <LinkText
            label={COPY.moveToday}
            spoken={`${COPY.moveToday}, ${todo.title}`}
            disabled={writing}
            onPress={() => actions.moveToToday(todo)}
          />
          <LinkText
            label={COPY.letGo}
            spoken={`${COPY.letGo}, ${todo.title}`}
            tone="quiet"
            disabled={writing}
            onPress={() => actions.letGo(todo)}
          />
        </View>
      )}
      <RowError key={todo.id} text={error} />
    </CardPiece>
  )
}

export function TodoTitle({ todo, lines }: { todo: Todo; lines: number }) {
  const look = useNotebook()
  const done = todo.status === 'done'
  return (
    <Text
      numberOfLines={lines}
      style={face(look, 'medium', 15, {
        lineHeight: 21,
        color: done ? look.inkFaint : look.ink,
        textDecorationLine: done ? 'line-through' : 'none',
      })}
    >
      {todo.title}
    </Text>
  )
}

/** Its day or time, with a bell where it reminds; nothing where there is nothing to say. */
export function TodoWords({ todo, words, note = false }: { todo: Todo; words: string | null; note?: boolean }) {
  const look = useNotebook()
  const reminds = todo.status !== 'done' && todo.remind && !!todo.dueTime
  const noted = note && !!todo.note
  if (!words && !reminds && !noted) return null
  return (
    <View style={styles.marks}>
      {words && <Text style={face(look, 'regular', 13, { color: look.inkSoft, lineHeight: 18 })}>{words}</Text>}
      {reminds && <Mark icon="notifications-outline" label={COPY.remindsYou} />}
      {noted && <Mark icon="document-text-outline" label={COPY.note} />}
    </View>
  )
}

function Mark({ icon, label }: { icon: IconName; label: string }) {
  const look = useNotebook()
  return (
    <View role="img" aria-label={label}>
      <Icon name={icon} size={13} color={look.inkFaint} />
    </View>
  )
}

const styles = StyleSheet.create({
  piece: { borderLeftWidth: 1, borderRightWidth: 1, paddingHorizontal: 15 },
  first: { borderTopWidth: 1, borderTopLeftRadius: 18, borderTopRightRadius: 18, paddingTop: 11 },
  // Laid under the next piece: where heights end within a point, the page would show between them.
  goesOn: { paddingBottom: 1, marginBottom: -1 },
  last: {
    borderBottomWidth: 1,
    borderBottomLeftRadius: 18,
    borderBottomRightRadius: 18,
    paddingBottom: 11,
    marginBottom: 14,
  },
  row: { flexDirection: 'row', alignItems: 'center', gap: 12 },
  words: { flex: 1, minHeight: 44, justifyContent: 'center', gap: 1 },
  pressed: { opacity: 0.6 },
  marks: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', columnGap: 6 },
  links: { flexDirection: 'row', flexWrap: 'wrap', columnGap: 22, rowGap: 10, marginLeft: 42, marginVertical: 6 },
})
