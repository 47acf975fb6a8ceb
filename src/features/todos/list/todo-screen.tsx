import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import Animated from 'react-native-reanimated'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { useSteady } from '@/core/look/use-steady'
import { useUserId } from '@/core/session/session'
import { ListPage } from '@/ui/list-page'
import { SkeletonFeed } from '@/ui/motion/press'
import { rise } from '@/ui/motion-kit'
import { Card, PageHeader } from '@/ui/notebook-kit'
import { LinkText, SectionLabel, Soft } from '@/ui/screen-kit'
import { EditSheet } from '../edit/edit-sheet'
import { AddCard } from '../line/add-card'
import type { Todo } from '../todo-rules'
import { COPY } from '../todo-texts'
import { type Fold, type ListRow, rowsOf } from './list-rules'
import { CardPiece, type TodoActions, TodoRow } from './todo-row'
import { type TodoList, useTodoList } from './use-todo-list'

/** Rows that are there from the start rise one after another; those scrolled to are simply there. */
const RISING = 6

/** The private list of what a person wants to do. */
export default function Todos() {
  const uid = useUserId()
  const list = useTodoList(uid)
  const [open, setOpen] = useState<ReadonlySet<Fold>>(new Set())
  const [allEarlier, setAllEarlier] = useState(false)
  const [editing, setEditing] = useState<Todo | null>(null)
  const { today, now, pins, routines, showsEarlier, missing, load } = list
  const rows = rowsOf(list.todos, { today, now: new Date(now), pins, routines, showsEarlier, open, allEarlier })
  const toggle = (fold: Fold) => {
    const next = new Set(open)
    if (!next.delete(fold)) next.add(fold)
    setOpen(next)
  }
  const actions = useSteady<TodoActions>({
    tick: list.tick,
    open: (todo) => setEditing(todo),
    moveToToday: list.moveToToday,
    letGo: list.letGo,
  })
  // Its answer may come after other presses.
  const { edited } = useSteady({ edited: list.edited })

  return (
    <>
      <ListPage
        header={<PageHeader title={COPY.title} eyebrow={COPY.over} />}
        load={load}
        waiting={<SkeletonFeed count={2} />}
        above={
          missing ? (
            <Card>
              <Soft text={COPY.missing} />
            </Card>
          ) : (
            load.data && <AddCard uid={uid} todos={list.todos} routines={routines ?? null} onAdded={list.written} />
          )
        }
        empty={!missing && { icon: 'checkmark-done-outline', title: COPY.emptyTitle, subtitle: COPY.emptySub }}
        data={rows}
        getItemType={({ kind }) => kind}
        renderItem={({ item, index }) => (
          <Animated.View entering={index < RISING ? rise(index) : undefined}>
            <Row row={item} list={list} actions={actions} onFold={toggle} onOlder={() => setAllEarlier(true)} />
          </Animated.View>
        )}
        ListFooterComponent={load.data && !missing ? <PrivateLine /> : null}
      />
      <EditSheet
        uid={uid}
        todo={editing}
        todos={list.todos}
        routines={routines ?? null}
        onClose={() => setEditing(null)}
        onSaved={edited}
        onDeleted={list.deleted}
        onLetGo={list.letGo}
      />
    </>
  )
}

type RowProps = {
  row: ListRow
  list: TodoList
  actions: TodoActions
  onFold: (fold: Fold) => void
  onOlder: () => void
}

function Row({ row, list: { errorOf, isWriting }, actions, onFold, onOlder }: RowProps) {
  const look = useNotebook()
  if (row.kind === 'todo') {
    const { id } = row.todo
    return <TodoRow line={row} actions={actions} error={errorOf(id)} writing={isWriting(id)} />
  }
  if (row.kind === 'label') {
    const { text, fold, open } = row
    if (!fold) return <SectionLabel text={text} />
    return (
      <View style={fold === 'earlier' && !open && styles.folded}>
        <SectionLabel text={text} right={open ? COPY.hide : COPY.show} open={open} onPress={() => onFold(fold)} />
      </View>
    )
  }
  return (
    <CardPiece first={row.first} last={row.last}>
      {row.kind === 'nothing today' && <Soft text={COPY.emptyToday} style={styles.soft} />}
      {row.kind === 'older' && <LinkText label={COPY.seeOlder} onPress={onOlder} style={styles.older} />}
      {row.kind === 'day' && (
        <View style={[styles.day, !row.first && styles.nextDay, { borderColor: look.line }]}>
          <Text
            role="heading"
            aria-level={3}
            style={face(look, 'semibold', 13, { color: look.inkSoft, lineHeight: 18 })}
          >
            {row.text}
          </Text>
        </View>
      )}
    </CardPiece>
  )
}

function PrivateLine() {
  const look = useNotebook()
  return <Text style={face(look, 'regular', 12.5, { ...styles.private, color: look.inkSoft })}>{COPY.privateLine}</Text>
}

const styles = StyleSheet.create({
  // As below a section's card.
  folded: { marginBottom: 14 },
  soft: { paddingVertical: 4 },
  older: { marginTop: 10, marginBottom: 4 },
  day: { paddingTop: 2, paddingBottom: 6 },
  nextDay: { borderTopWidth: 1, marginTop: 10, paddingTop: 12 },
  private: { lineHeight: 18, textAlign: 'center', marginTop: 8 },
})
