import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { useDraft } from '@/core/data/use-draft'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { success, tap } from '@/ui/haptics'
import { Icon } from '@/ui/icon'
import { Gliding } from '@/ui/motion-kit'
import { Card, CardHead, QuietButton, Rule, TickBox } from '@/ui/notebook-kit'
import { Pressable } from '@/ui/pressable'
import { ErrorLine, LinkText, RowError, Soft, TextBox, useAction, useLastPress } from '@/ui/screen-kit'
import { outcomeOf } from '../refusal'
import { countDone, MAX_TITLE, nextOrder, type TeamTask } from '../task-rules'
import { createTask, deleteTask, setTaskStatus } from '../task-store'
import { isLeading } from '../team-rules'
import { subtaskKey } from './draft-keys'
import { NOT_SAVED, type Shown } from './use-task-page'

/** The small steps of a task. */
export function Subtasks({ shown: { uid, page, isMember, change } }: { shown: Shown }) {
  const { task, myRole, completedAt } = page
  const canAdd = isMember && !completedAt
  const key = subtaskKey(uid, task.id)
  const adding = useAction({ form: key })
  const draft = useDraft(key, { title: '' }, 'team_tasks', () => adding.say(null))
  const action = useAction({ perKey: true })
  const [asked, setAsked] = useState<string | null>(null)

  const clear = () => {
    adding.say(null)
    action.say(null)
  }
  const put = (update: (now: TeamTask[]) => TeamTask[]) => change((now) => ({ subtasks: update(now.subtasks) }))
  const show = (id: string, status: TeamTask['status']) =>
    put((now) => now.map((one) => (one.id === id ? { ...one, status } : one)))
  const ticks = useLastPress<TeamTask['status']>('subtasks', { stored: show })
  const subtasks = page.subtasks.map((one) => ({ ...one, status: ticks.shown(one.id, one.status) }))

  const add = () => {
    if (draft.value.title.trim() === '' || draft.press()) return
    clear()
    const { id: parentId, visionId } = task
    let sortOrder = nextOrder(subtasks)
    return adding.run('add', async () => {
      const made = await draft.save(async ({ title }, id) => {
        const made = await createTask({ id, visionId, title, parentId, sortOrder })
        if (made.state !== 'ready') return made
        sortOrder += 1
        put((now) => [...now.filter(({ id }) => id !== made.value.id), made.value])
        return made
      })
      return outcomeOf(made, "Couldn't add that subtask. Check your connection and try again.")
    })
  }

  /** One write a row: steps are ticked one after another, without waiting for each. */
  const tick = async ({ id, status: before }: TeamTask) => {
    clear()
    const status = before === 'done' ? 'not_started' : 'done'
    const write = async (next: TeamTask['status']) => outcomeOf(await setTaskStatus(id, next), NOT_SAVED)
    const stored = await ticks.press(id, before, status, write)
    if (stored === undefined) return
    show(id, stored)
    if (stored === status) success()
  }

  const remove = ({ id }: TeamTask) => {
    if (action.isBusy(id)) return
    clear()
    setAsked(null)
    return action.run(id, () => deleteTask(id), {
      failed: "Couldn't delete that subtask. Check your connection and try again.",
      after: () => put((now) => now.filter((one) => one.id !== id)),
    })
  }

  return (
    <Card>
      <CardHead
        title="Subtasks"
        right={subtasks.length > 0 ? `${countDone(subtasks)} of ${subtasks.length}` : undefined}
      />
      <View>
        {subtasks.map((subtask, place) => (
          <View key={subtask.id}>
            {place > 0 && <Rule />}
            <Subtask
              subtask={subtask}
              busy={action.isBusy(subtask.id)}
              asked={asked === subtask.id}
              onAsk={setAsked}
              onTick={isMember ? () => void tick(subtask) : undefined}
              onRemove={isLeading(myRole) ? () => void remove(subtask) : undefined}
            />
            <RowError text={ticks.errorOf(subtask.id)} />
          </View>
        ))}
        {subtasks.length === 0 && (
          <Soft text={canAdd ? 'No subtasks. Break the task into small steps here.' : 'No subtasks.'} />
        )}
      </View>
      {canAdd && (
        <Gliding style={styles.add}>
          <TextBox
            placeholder="Add a subtask"
            value={draft.value.title}
            maxLength={MAX_TITLE}
            onChangeText={(title) => {
              clear()
              draft.change({ title })
            }}
            returnKeyType="done"
            submitBehavior="submit"
            onSubmitEditing={() => void add()}
            style={styles.field}
          />
          <QuietButton
            label="Add"
            loading={adding.busy !== null}
            disabled={draft.value.title.trim() === ''}
            onPress={() => void add()}
          />
        </Gliding>
      )}
      <ErrorLine text={adding.error ?? action.error} />
    </Card>
  )
}

type RowProps = {
  subtask: TeamTask
  busy: boolean
  /** Whether it shall really go. */
  asked: boolean
  onAsk: (id: string | null) => void
  onTick?: () => void
  onRemove?: () => void
}

function Subtask({ subtask: { id, title, status }, busy, asked, onAsk, onTick, onRemove }: RowProps) {
  const look = useNotebook()
  const done = status === 'done'
  return (
    <View style={styles.row}>
      {onTick ? (
        <TickBox label={title} state={done ? 'done' : 'todo'} waiting={busy} onPress={onTick} />
      ) : (
        <View accessible role="img" aria-label={done ? 'Done' : 'Not done'} style={styles.mark}>
          <Icon
            name={done ? 'checkmark-circle' : 'ellipse-outline'}
            size={22}
            color={done ? look.green : look.inkFaint}
          />
        </View>
      )}
      <Text
        style={face(look, 'regular', 15, {
          ...styles.title,
          color: done ? look.inkSoft : look.ink,
          textDecorationLine: done ? 'line-through' : 'none',
        })}
      >
        {title}
      </Text>
      {onRemove && !busy && !asked && (
        <Pressable
          role="button"
          aria-label={`Delete ${title}`}
          hitSlop={{ top: 8, bottom: 8, left: 6, right: 8 }}
          onPress={() => {
            tap()
            onAsk(id)
          }}
          style={styles.trash}
        >
          <Icon name="trash-outline" size={18} color={look.inkFaint} />
        </Pressable>
      )}
      {onRemove && !busy && asked && (
        <View style={styles.answers}>
          <LinkText label="Keep" tone="quiet" onPress={() => onAsk(null)} />
          <LinkText label="Delete" spoken={`Delete ${title}`} tone="danger" onPress={onRemove} />
        </View>
      )}
    </View>
  )
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', gap: 11, minHeight: 32 },
  mark: { width: 30, alignItems: 'center' },
  title: { flex: 1, lineHeight: 21 },
  trash: { width: 30, height: 30, alignItems: 'center', justifyContent: 'center', borderRadius: 9 },
  answers: { flexDirection: 'row', gap: 18 },
  add: { flexDirection: 'row', alignItems: 'center', gap: 9, marginTop: 14 },
  field: { flex: 1, minWidth: 0 },
})
