import type { ReactNode } from 'react'
import { ActivityIndicator, StyleSheet, View } from 'react-native'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { tap } from '@/ui/haptics'
import { Icon, type IconName } from '@/ui/icon'
import { Card } from '@/ui/notebook-kit'
import { Pressable } from '@/ui/pressable'
import { RowError } from '@/ui/screen-kit'
import { dueInfo } from '../due-words'
import { PRIORITY_LABEL, type TeamTask } from '../task-rules'
import { openTask } from './open-task'
import { AssigneeStack } from './people'
import { STATUS_LOOK } from './status-look'

type Props = {
  task: TeamTask
  nameOf: (id: string) => string
  uid: string
  today: string
  /** Visitors see neither people nor comments. */
  isMember: boolean
  /** Why the last write about it failed. */
  error: string | null
  /** What can be done with it from here, each with whether it is being written. */
  onMove?: () => void
  moving?: boolean
  onTake?: () => void
  onAddToWeek?: () => void
  addingToWeek?: boolean
  inWeek?: boolean
}

/** One task in its column. A press anywhere but on its actions opens it. */
export function TaskCard({ task, nameOf, uid, today, isMember, error, ...can }: Props) {
  const look = useNotebook()
  const { title: status, icon, color } = STATUS_LOOK(useNotebook())[task.status]
  const { title, priority, subtaskDone, subtaskTotal, commentCount } = task
  const done = task.status === 'done'
  const isMine = task.assignees.includes(uid)
  const due = dueInfo(task.dueDate, task.status, today)
  const urgent = priority === 'urgent' || priority === 'high'
  const open = openTask(task.id, task.visionId)
  return (
    <Card style={styles.card}>
      <Pressable
        role="button"
        disabled={!open}
        aria-label={`${title}. ${status}. Opens the task`}
        onPress={open}
        style={({ pressed }) => [styles.whole, pressed && { backgroundColor: look.raised }]}
      />
      <View style={styles.head}>
        <Icon name={icon} size={20} color={color} style={styles.status} />
        <Text
          numberOfLines={3}
          style={face(look, 'semibold', 15.5, {
            ...styles.title,
            color: done ? look.inkSoft : look.ink,
            textDecorationLine: done ? 'line-through' : 'none',
          })}
        >
          {title}
        </Text>
        <AssigneeStack ids={task.assignees} nameOf={nameOf} uid={uid} />
      </View>
      <View style={styles.facts}>
        <View style={styles.told}>
          <Fact
            icon={urgent ? 'flag' : 'flag-outline'}
            text={PRIORITY_LABEL[priority]}
            color={priority === 'urgent' ? look.danger : urgent ? look.ink : look.inkFaint}
            strong={urgent}
          />
          {due && (
            <Fact
              icon={due.overdue ? 'alert-circle' : 'calendar-outline'}
              text={due.text}
              color={due.overdue ? look.danger : look.inkSoft}
              strong={due.overdue}
            />
          )}
          {subtaskTotal > 0 && (
            <Fact
              icon="list"
              text={`${subtaskDone} of ${subtaskTotal}`}
              label={`${subtaskDone} of ${subtaskTotal} subtasks done`}
            />
          )}
          {isMember && commentCount > 0 && (
            <Fact
              icon="chatbubble-outline"
              text={String(commentCount)}
              label={`${commentCount} ${commentCount === 1 ? 'comment' : 'comments'}`}
            />
          )}
        </View>
        <View style={styles.actions}>
          {can.onTake && !isMine && !done && (
            <Action
              icon="hand-left-outline"
              text="Take"
              label={`Take ${title}, it becomes yours`}
              onPress={can.onTake}
            />
          )}
          {can.onAddToWeek &&
            isMine &&
            !done &&
            (can.inWeek ? (
              <Fact icon="checkmark-circle" text="In my week" label={`${title} is in your week`} color={look.green} />
            ) : (
              <Action
                icon="calendar-outline"
                text="My week"
                label={`Add ${title} to this week's steps`}
                busy={can.addingToWeek}
                onPress={can.onAddToWeek}
              />
            ))}
          {can.onMove && (
            <Action
              icon="swap-horizontal"
              text="Move"
              label={`Move ${title} to another column`}
              busy={can.moving}
              onPress={can.onMove}
            />
          )}
        </View>
      </View>
      {/* A recycled card is another task's. */}
      <RowError key={task.id} text={error} />
    </Card>
  )
}

type FactProps = { icon: IconName; text: string; label?: string; color?: string; strong?: boolean }

function Fact({ icon, text, label, color, strong = false }: FactProps) {
  const look = useNotebook()
  const ink = color ?? look.inkSoft
  return (
    <View accessible aria-label={label} style={styles.fact}>
      <Icon name={icon} size={13} color={ink} />
      <Text aria-hidden={!!label} style={face(look, strong ? 'bold' : 'medium', 12.5, { color: ink, lineHeight: 17 })}>
        {text}
      </Text>
    </View>
  )
}

type ActionProps = { icon: IconName; text: string; label: string; busy?: boolean; onPress: () => void }

function Action({ icon, text, label, busy = false, onPress }: ActionProps): ReactNode {
  const look = useNotebook()
  return (
    <Pressable
      role="button"
      aria-label={label}
      aria-busy={busy}
      disabled={busy}
      hitSlop={{ top: 11, bottom: 11, left: 8, right: 8 }}
      onPress={() => {
        tap()
        onPress()
      }}
      style={({ pressed }) => [styles.action, pressed && styles.pressed]}
    >
      {busy ? (
        <ActivityIndicator size={15} color={look.amberText} />
      ) : (
        <Icon name={icon} size={15} color={look.amberText} />
      )}
      <Text aria-hidden style={face(look, 'semibold', 13, { color: look.amberText, lineHeight: 18 })}>
        {text}
      </Text>
    </Pressable>
  )
}

const styles = StyleSheet.create({
  card: { marginBottom: 10, paddingVertical: 13 },
  whole: { ...StyleSheet.absoluteFill, borderRadius: 17 },
  head: { flexDirection: 'row', alignItems: 'flex-start', gap: 9, pointerEvents: 'none' },
  status: { marginTop: 1 },
  title: { flex: 1, lineHeight: 21 },
  facts: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignItems: 'center',
    gap: 9,
    marginTop: 9,
    pointerEvents: 'box-none',
  },
  told: { flexShrink: 1, flexDirection: 'row', flexWrap: 'wrap', columnGap: 11, rowGap: 4, pointerEvents: 'none' },
  fact: { flexDirection: 'row', alignItems: 'center', gap: 4 },
  actions: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignItems: 'center',
    columnGap: 18,
    rowGap: 12,
    marginLeft: 'auto',
    pointerEvents: 'box-none',
  },
  action: { flexDirection: 'row', alignItems: 'center', gap: 5, minHeight: 22, borderRadius: 6 },
  pressed: { opacity: 0.6 },
})
