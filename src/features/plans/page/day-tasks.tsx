import { StyleSheet, View } from 'react-native'
import type { Answer } from '@/core/data/answer'
import { useChanges } from '@/core/data/use-changes'
import { useDraft } from '@/core/data/use-draft'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { useUserId } from '@/core/session/session'
import { tap } from '@/ui/haptics'
import { Icon, type IconName } from '@/ui/icon'
import { QuietButton, TickBox } from '@/ui/notebook-kit'
import { Pressable } from '@/ui/pressable'
import { ErrorLine, OtherVersion, RowError, Soft, TextBox, useAction } from '@/ui/screen-kit'
import { NOT_SAVED } from './not-saved'
import { useOpenEditor } from './open-editors'
import type { PlanTask } from './page-store'

/** Stays the same while the page stands, so that a tick draws one day anew. */
export type TaskActions = {
  tick: (task: PlanTask) => void
  save: (task: PlanTask, form: TaskForm) => Promise<Answer<unknown>>
  remove: (task: PlanTask) => void
  add: (day: number, text: string, id: string) => Promise<Answer<PlanTask>>
}

const MAX_TEXT = 200

type Props = {
  planId: string
  /** Tells this list from others. What is typed into today's stays there past midnight. */
  place: string
  day: number
  tasks: PlanTask[]
  canEdit: boolean
  canTick: boolean
  /** Why the last write about a task failed. */
  errorOf: (taskId: string) => string | null
  actions: TaskActions
}

/** What a plan's day asks for. */
export function DayTasks({ planId, place, day, tasks, canEdit, canTick, errorOf, actions }: Props) {
  return (
    <View>
      {tasks.length === 0 && <Soft text="No tasks for this day." style={styles.none} />}
      {tasks.map((task) => (
        <View key={task.id}>
          <TaskRow place={place} task={task} canEdit={canEdit} canTick={canTick} actions={actions} />
          <RowError text={errorOf(task.id)} />
        </View>
      ))}
      {canEdit && <AddTask key={place} {...{ planId, place, day }} onAdd={actions.add} />}
    </View>
  )
}

type RowProps = Pick<Props, 'place' | 'canEdit' | 'canTick' | 'actions'> & { task: PlanTask }

function TaskRow({ place, task, canEdit, canTick, actions }: RowProps) {
  const look = useNotebook()
  const [isEdited, edit] = useOpenEditor(`${place} ${task.id}`)
  if (isEdited && canEdit) return <TaskEditor task={task} onSave={actions.save} onClose={() => edit(false)} />
  return (
    <View style={[styles.row, task.done && styles.done]}>
      <TickBox
        label={task.text}
        state={task.done ? 'done' : 'todo'}
        onPress={() => {
          if (canTick) actions.tick(task)
        }}
      />
      <Text
        style={face(look, 'regular', 15, {
          ...styles.words,
          color: task.done ? look.inkSoft : look.ink,
          textDecorationLine: task.done ? 'line-through' : 'none',
        })}
      >
        {task.text}
      </Text>
      {canEdit && (
        <>
          <SmallButton icon="pencil" label={`Change ${task.text}`} onPress={() => edit(true)} />
          <SmallButton icon="trash-outline" label={`Delete ${task.text}`} onPress={() => actions.remove(task)} />
        </>
      )}
    </View>
  )
}

export type TaskForm = ReturnType<typeof useChanges<{ text: string }>>

type EditorProps = { task: PlanTask; onSave: TaskActions['save']; onClose: () => void }

function TaskEditor({ task, onSave, onClose }: EditorProps) {
  const key = `wendlow:plan-task:draft:${useUserId()}:${task.id}`
  const action = useAction({ form: key, close: onClose })
  const form = useChanges(key, { text: task.text })
  const { text } = form.value
  const busy = action.busy !== null
  const commit = () => {
    if (!text.trim()) return
    // Scrolled out of view meanwhile, it is closed all the same.
    void action.run('save', () => onSave(task, form), { failed: NOT_SAVED, feel: 'none', after: onClose })
  }
  const leave = () => {
    void form.drop()
    onClose()
  }
  return (
    <>
      <View style={styles.row}>
        <TextBox
          // Not again when it comes back into view.
          autoFocus={text === task.text && !busy}
          multiline
          submitBehavior="submit"
          aria-label={`Change ${task.text}`}
          value={text}
          maxLength={MAX_TEXT}
          editable={!busy}
          // On a keyboard of its own the key for a new line goes on typing.
          onChangeText={(next) => form.change({ text: next.replaceAll('\n', ' ') })}
          onSubmitEditing={commit}
          style={styles.input}
        />
        <SmallButton icon="checkmark" label="Save the task" disabled={busy} onPress={commit} />
        <SmallButton icon="close" label="Leave the task as it was" disabled={busy} onPress={leave} />
      </View>
      <OtherVersion form={form} action={action} by="somebody else" says={{ text: true }} />
      <ErrorLine text={action.error} />
    </>
  )
}

type ButtonProps = { icon: IconName; label: string; disabled?: boolean; onPress: () => void }

function SmallButton({ icon, label, disabled = false, onPress }: ButtonProps) {
  const look = useNotebook()
  return (
    <Pressable
      role="button"
      aria-label={label}
      aria-disabled={disabled}
      disabled={disabled}
      hitSlop={{ top: 8, bottom: 8, left: 2, right: 2 }}
      onPress={() => {
        tap()
        onPress()
      }}
      style={({ pressed }) => [styles.small, (pressed || disabled) && styles.pressed]}
    >
      <Icon name={icon} size={17} color={look.inkFaint} />
    </Pressable>
  )
}

type AddProps = Pick<Props, 'planId' | 'place' | 'day'> & { onAdd: TaskActions['add'] }

function AddTask({ planId, place, day, onAdd }: AddProps) {
  const key = `wendlow:plan-task:draft:${useUserId()}:${planId}:${place}`
  const action = useAction({ form: key })
  const draft = useDraft(key, { text: '' }, 'plan_tasks', () => action.say(null))
  const { text } = draft.value
  const where = place === 'today' ? 'today' : `day ${day}`
  const submit = () => {
    if (!text.trim() || draft.press()) return
    void action.run('add', () => draft.save((words, id) => onAdd(day, words.text, id)), { failed: NOT_SAVED })
  }
  return (
    <>
      <View style={styles.add}>
        <TextBox
          placeholder="Add a task…"
          aria-label={`Add a task to ${where}`}
          value={text}
          maxLength={MAX_TEXT}
          onChangeText={(next) => {
            action.say(null)
            draft.change({ text: next })
          }}
          submitBehavior="submit"
          returnKeyType="done"
          onSubmitEditing={submit}
          style={styles.input}
        />
        <QuietButton
          label="Add"
          spoken={`Add to ${where}`}
          loading={action.busy !== null}
          disabled={!text.trim()}
          onPress={submit}
        />
      </View>
      <ErrorLine text={action.error} />
    </>
  )
}

const styles = StyleSheet.create({
  none: { paddingVertical: 8 },
  row: { flexDirection: 'row', alignItems: 'center', gap: 4, minHeight: 44, paddingVertical: 5 },
  done: { opacity: 0.75 },
  words: { flex: 1, marginLeft: 8, lineHeight: 21 },
  small: { width: 32, height: 32, alignItems: 'center', justifyContent: 'center', borderRadius: 8 },
  pressed: { opacity: 0.5 },
  add: { flexDirection: 'row', alignItems: 'center', gap: 8, marginTop: 8 },
  input: { flex: 1, minWidth: 0, minHeight: 40 },
})
