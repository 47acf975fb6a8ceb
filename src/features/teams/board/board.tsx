import { StyleSheet, View } from 'react-native'
import { within } from '@/core/cut-text'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { useFontScale } from '@/platform/text-size'
import { FormRoom } from '@/ui/fields-shut'
import { select } from '@/ui/haptics'
import { Gliding } from '@/ui/motion-kit'
import { Chip, InkAction, PrintedButton } from '@/ui/notebook-kit'
import { Pressable } from '@/ui/pressable'
import { ChipRow, ErrorLine, LinkText, Soft, TextBox } from '@/ui/screen-kit'
import { MAX_TITLE, STATUS_LABEL, STATUSES, type TeamTask } from '../task-rules'
import { StatusBox } from './status-box'
import { StatusSheet } from './status-sheet'
import { TaskCard } from './task-card'
import type { Board } from './use-board'

/** The board's columns, its filter, and the head of the one that is open. */
export function BoardAbove({ board }: { board: Board }) {
  const look = useNotebook()
  const { status, week, canAdd, adding, column } = board
  const title = STATUS_LABEL[status]
  return (
    <>
      <Tabs board={board} />
      {board.isMember && (
        <ChipRow style={styles.filter}>
          <Chip small label="Everyone" selected={!board.onlyMine} onPress={() => board.filter(false)} />
          <Chip small label="Mine" icon="person-outline" selected={board.onlyMine} onPress={() => board.filter(true)} />
        </ChipRow>
      )}
      <Gliding style={styles.head}>
        <StatusBox status={status} />
        <Text role="heading" aria-level={3} style={face(look, 'bold', 16, { ...styles.grows, lineHeight: 21 })}>
          {title}
          <Text style={face(look, 'medium', 14, { color: look.inkSoft })}>{`  ${column.length}`}</Text>
        </Text>
        {canAdd && (
          <InkAction
            label={adding ? 'Cancel' : 'Add'}
            quiet={adding}
            spoken={adding ? 'Cancel adding a task' : `Add a task to ${title}`}
            onPress={() => board.setAdding(!adding)}
          />
        )}
      </Gliding>
      {adding && canAdd && (
        <FormRoom>
          <AddRow board={board} />
        </FormRoom>
      )}
      <ErrorLine text={board.error} />
      {week.offer && (
        // The end of a double tap on one question doesn't answer the next.
        <Gliding key={week.offer.id} style={[styles.offer, { backgroundColor: look.raised }]}>
          <Soft text={`${within(week.offer.title)} is one of this week's steps. Tick your step too?`} />
          <View style={styles.answers}>
            <LinkText label="Yes" spoken="Tick your step too" disabled={!!week.busy} onPress={week.tickToo} />
            <LinkText label="Not now" spoken="Not now, leave the step open" tone="quiet" onPress={week.notNow} />
          </View>
        </Gliding>
      )}
      {column.length === 0 && (
        <Gliding style={styles.none}>
          <Soft text={board.onlyMine ? 'Nothing of yours here.' : 'No tasks here.'} />
        </Gliding>
      )}
    </>
  )
}

function Tabs({ board }: { board: Board }) {
  const look = useNotebook()
  // Large letters need two rows of two.
  const isLarge = useFontScale() > 1.15
  return (
    <View role="tablist" aria-label="Columns" style={styles.tabs}>
      {STATUSES.map((status) => {
        const on = board.status === status
        const count = board.countOf(status)
        return (
          <Pressable
            key={status}
            role="tab"
            aria-selected={on}
            aria-label={`${STATUS_LABEL[status]}, ${count} ${count === 1 ? 'task' : 'tasks'}`}
            onPress={() => {
              if (on) return
              select()
              board.show(status)
            }}
            style={[
              styles.tab,
              isLarge && styles.half,
              on
                ? { backgroundColor: look.ink, borderColor: look.ink }
                : { backgroundColor: look.sheet, borderColor: look.line },
            ]}
          >
            <Text style={face(look, 'bold', 17, { color: on ? look.page : look.ink, lineHeight: 22 })}>{count}</Text>
            <Text
              numberOfLines={2}
              style={face(look, 'medium', 12, { ...styles.name, color: on ? look.page : look.inkSoft })}
            >
              {STATUS_LABEL[status]}
            </Text>
          </Pressable>
        )
      })}
    </View>
  )
}

function AddRow({ board }: { board: Board }) {
  return (
    <Gliding style={styles.add}>
      <TextBox
        autoFocus
        placeholder="Task title"
        value={board.title}
        maxLength={MAX_TITLE}
        onChangeText={board.write}
        returnKeyType="done"
        submitBehavior="submit"
        onSubmitEditing={board.addTask}
        style={styles.grows}
      />
      <PrintedButton
        label="Add"
        loading={board.isSaving}
        disabled={board.title.trim().length < 2}
        onPress={() => void board.addTask()}
      />
    </Gliding>
  )
}

type TaskProps = { board: Board; task: TeamTask; nameOf: (id: string) => string }

/** A task of the open column, with what its members can do with it. */
export function BoardTask({ board, task, nameOf }: TaskProps) {
  const { isMember, week } = board
  return (
    <TaskCard
      task={task}
      nameOf={nameOf}
      isMember={isMember}
      uid={board.uid}
      today={board.today}
      error={board.errorOf(task.id)}
      {...(isMember && {
        onMove: () => board.setMoved(task),
        moving: board.isMoving(task.id),
        onTake: () => void board.takeTask(task),
      })}
      {...(week.ready && {
        onAddToWeek: () => void board.addToWeek(task),
        addingToWeek: week.isBusy(task.id),
        inWeek: week.stepOf(task.id) !== undefined,
      })}
    />
  )
}

/** The sheet that moves a task. It takes no room. */
export function BoardBelow({ board }: { board: Board }) {
  const { moved } = board
  return (
    <StatusSheet
      visible={moved !== null}
      title={moved?.title ?? ''}
      current={moved?.status ?? 'not_started'}
      onPick={(status) => moved && void board.move(moved, status)}
      onClose={() => board.setMoved(null)}
    />
  )
}

const styles = StyleSheet.create({
  tabs: { flexDirection: 'row', flexWrap: 'wrap', gap: 7, marginBottom: 12 },
  tab: {
    flex: 1,
    minHeight: 56,
    alignItems: 'center',
    justifyContent: 'center',
    paddingHorizontal: 3,
    paddingVertical: 7,
    borderWidth: 1,
    borderRadius: 13,
  },
  half: { flexBasis: '45%' },
  name: { lineHeight: 15, textAlign: 'center' },
  filter: { marginBottom: 12 },
  head: { flexDirection: 'row', alignItems: 'center', gap: 9, minHeight: 34, marginBottom: 10 },
  grows: { flex: 1 },
  add: { flexDirection: 'row', alignItems: 'center', gap: 9, marginBottom: 12 },
  offer: { padding: 13, borderRadius: 13, gap: 9, marginBottom: 12 },
  answers: { flexDirection: 'row', gap: 22 },
  none: { marginBottom: 14 },
})
