import { useCallback, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import Animated from 'react-native-reanimated'
import { withValue } from '@/core/data/answer'
import { useLoad } from '@/core/data/use-load'
import type { TodayFacts } from '@/core/places'
import { useVisit } from '@/core/use-visit'
import { rise } from '@/ui/motion-kit'
import { QuietButton, TickBox, TodayCard } from '@/ui/notebook-kit'
import { Pressable } from '@/ui/pressable'
import { opening } from '@/ui/screen/open-path'
import { RowError } from '@/ui/screen-kit'
import { TodoTitle, TodoWords } from './list/todo-row'
import { cardPick, dueWords, type Todo, timeWords } from './todo-rules'
import { COPY } from './todo-texts'
import { loadOpenTodos, openTodosKey } from './todos-store'
import { useTodoReminders } from './use-todo-reminders'
import { useTodoWrites } from './use-todo-writes'

const NONE: ReadonlyMap<string, Todo> = new Map()

/** What is to be done today, or else what comes next. */
export function TodayTodos({ uid, date }: TodayFacts) {
  const open = useLoad(uid ? openTodosKey(uid) : null, () => loadOpenTodos(uid), ['todos'], 'todos-open')
  // What was ticked here keeps its place until the next visit, though it is no longer among the open ones.
  const [ticked, setTicked] = useState(NONE)
  useVisit(useCallback(() => setTicked(NONE), []))
  const stay = (todo: Todo) => setTicked((now) => new Map(now).set(todo.id, todo))
  const todos = open.data?.state === 'ready' ? open.data.value : []
  useTodoReminders(uid, open.fresh ? todos : null)
  const { shown, errorOf, tick } = useTodoWrites(uid, (todo) => {
    // What was ticked on the list may have left the card before the answer.
    const isHere = ticked.has(todo.id) || todos.some(({ id }) => id === todo.id)
    if (todo.status === 'done' && isHere) stay(todo)
    // The next visit may begin before the list was read anew.
    const isOpen = ({ status }: Todo) => status === 'open'
    open.change((now) => withValue(now, (all) => [...all.filter(({ id }) => id !== todo.id), todo].filter(isOpen)))
  })

  const places = new Map([...ticked, ...todos.map((todo) => [todo.id, todo] as const)])
  const pick = cardPick(
    [...places.values()].map((todo) => ({ ...todo, status: 'open' })),
    date,
  )
  if (!pick) return null
  const rows = pick.items.map((todo) => shown(places.get(todo.id) ?? todo))
  const openList = opening('/todo')

  return (
    <Animated.View entering={rise()}>
      <TodayCard
        ruled
        title={pick.mode === 'today' ? COPY.cardToday : COPY.cardComing}
        onPress={openList}
        most={rows.length}
        rows={rows.map((todo) => ({
          key: todo.id,
          row: (
            <>
              <View style={styles.row}>
                <TickBox
                  label={todo.title}
                  state={todo.status === 'done' ? 'done' : 'todo'}
                  onPress={() => {
                    stay(todo)
                    void tick(todo)
                  }}
                />
                <Pressable role="link" disabled={!openList} onPress={openList} style={styles.words}>
                  <TodoTitle todo={todo} lines={2} />
                  <TodoWords
                    todo={todo}
                    words={pick.mode === 'today' ? timeWords(todo.dueTime) : dueWords(todo, date)}
                  />
                </Pressable>
              </View>
              <RowError text={errorOf(todo.id)} />
            </>
          ),
        }))}
      >
        {openList && <QuietButton label={COPY.allTodo} onPress={openList} style={styles.all} />}
      </TodayCard>
    </Animated.View>
  )
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', gap: 12 },
  words: { flex: 1, minHeight: 40, justifyContent: 'center', gap: 1 },
  all: { alignSelf: 'flex-start', marginTop: 6 },
})
