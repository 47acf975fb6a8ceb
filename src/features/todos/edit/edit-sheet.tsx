import { StyleSheet, View } from 'react-native'
import { useChanges } from '@/core/data/use-changes'
import { useNow, useToday } from '@/core/day/use-today'
import { shortDay } from '@/core/days'
import { showDialog } from '@/platform/dialog'
import { FieldsShut } from '@/ui/fields-shut'
import { ButtonRow } from '@/ui/foot'
import { Sheet, SheetBody } from '@/ui/motion-kit'
import { PrintedButton, QuietButton } from '@/ui/notebook-kit'
import { Field, OtherVersion, SectionLabel, SheetTitle, useAction } from '@/ui/screen-kit'
import { DayChoice } from '../line/day-choice'
import { TimeChoice } from '../line/time-choice'
import { RemindChoice } from '../remind-choice'
import { MAX_REMINDERS, type RoutineTime, remindersWaiting, remindRefusal } from '../reminder-rules'
import { NOTE_MAX, TITLE_MAX, type Todo, timeWords } from '../todo-rules'
import { COPY } from '../todo-texts'
import { deleteTodo, saveTodo, todoDraftKey } from '../todos-store'
import { edited, editFrom, type TodoEdit } from './edit-rules'

/** A title longer than so is seen whole. */
const ONE_LINE = 30

type FormProps = {
  uid: string
  todo: Todo
  /** The whole list, as it is loaded. */
  todos: readonly Todo[]
  routines: readonly RoutineTime[] | null
  onClose: () => void
  onSaved: (todo: Todo) => void
  onDeleted: (id: string) => void
  onLetGo: (todo: Todo) => void
}

type Props = Omit<FormProps, 'todo'> & { todo: Todo | null }

/** Changes a to-do, lets it go or deletes it. What isn't saved is there again when the same one is opened. */
export function EditSheet({ todo, ...rest }: Props) {
  return (
    <Sheet bare visible={todo !== null} onClose={rest.onClose}>
      {todo && <EditForm key={todo.id} todo={todo} {...rest} />}
    </Sheet>
  )
}

function EditForm({ uid, todo, todos, routines, onClose, onSaved, onDeleted, onLetGo }: FormProps) {
  const today = useToday()
  const now = new Date(useNow())
  // As it is on the list by now: another phone may have changed it since the sheet was opened.
  const stored = editFrom(todos.find(({ id }) => id === todo.id) ?? todo)
  const key = todoDraftKey.edit(uid, todo.id)
  const form = useChanges(key, stored)
  const edit = form.value
  const action = useAction({ form: key })
  const deleting = useAction({ form: `${key}:delete`, close: onClose })
  const isFull = !todo.remind && remindersWaiting(todos, now, todo.id) >= MAX_REMINDERS

  const change = (part: Partial<TodoEdit>) => {
    action.say(null)
    deleting.say(null)
    form.change(edited(edit, part))
  }
  const save = () => {
    const remind = edit.remind && !remindRefusal(edit, new Date(), isFull)
    const written: { todo?: Todo } = {}
    const send = () =>
      form.save(async (_changes, seen) => {
        const answer = await saveTodo(todo.id, { ...edit, remind }, seen)
        if (answer.state === 'ready') written.todo = answer.value
        return answer
      })
    const after = () => written.todo && onSaved(written.todo)
    void action.run('save', send, { failed: COPY.didntSave, after, close: onClose })
  }
  const remove = () => {
    const after = () => {
      onDeleted(todo.id)
      return form.drop()
    }
    void deleting.run('delete', () => deleteTodo(todo.id), { failed: COPY.deleteFailed, after, close: onClose })
  }
  const askDelete = () =>
    showDialog({
      title: COPY.deleteAsk,
      message: COPY.deleteSub,
      buttons: [
        { text: COPY.keepIt, style: 'cancel' },
        { text: COPY.delete, style: 'destructive', onPress: remove },
      ],
    })

  const busy = action.busy !== null || deleting.busy !== null
  return (
    <SheetBody
      error={action.error ?? deleting.error}
      foot={
        <ButtonRow>
          <QuietButton
            label={COPY.delete}
            icon="trash-outline"
            tone="danger"
            style={styles.button}
            disabled={busy}
            onPress={askDelete}
          />
          {todo.status === 'open' && (
            <QuietButton
              label={COPY.letGo}
              style={styles.button}
              disabled={busy}
              onPress={() => {
                onClose()
                onLetGo(todo)
              }}
            />
          )}
          <PrintedButton
            label={action.busy ? COPY.saving : COPY.save}
            disabled={busy || !edit.title.trim()}
            onPress={save}
          />
        </ButtonRow>
      }
    >
      <FieldsShut value={busy}>
        <SheetTitle text={COPY.editTitle} />
        <View style={styles.fields}>
          <Field
            label={COPY.what}
            value={edit.title}
            onChangeText={(title) => change({ title })}
            maxLength={TITLE_MAX}
            multiline={stored.title.length > ONE_LINE}
            submitBehavior="blurAndSubmit"
          />
          <Field
            label={COPY.note}
            placeholder={COPY.notePlaceholder}
            value={edit.note}
            onChangeText={(note) => change({ note })}
            maxLength={NOTE_MAX}
            multiline
          />
        </View>
        <SectionLabel text={COPY.day} />
        <DayChoice value={edit.dueOn} today={today} onChange={(dueOn) => change({ dueOn })} />
        {edit.dueOn && (
          <View style={styles.time}>
            <SectionLabel text={COPY.time} />
            <TimeChoice value={edit.dueTime} onChange={(dueTime) => change({ dueTime })} />
          </View>
        )}
        <View style={styles.remind}>
          <RemindChoice due={edit} isFull={isFull} routines={routines} onRemind={(remind) => change({ remind })} />
        </View>
        <OtherVersion
          form={form}
          action={action}
          says={{
            title: true,
            note: 'Note',
            dueOn: (day) => (day ? shortDay(day) : COPY.noDay),
            dueTime: (time) => timeWords(time) ?? COPY.noTime,
          }}
        />
      </FieldsShut>
    </SheetBody>
  )
}

const styles = StyleSheet.create({
  fields: { marginTop: 14 },
  time: { marginTop: 10 },
  remind: { marginTop: 14 },
  // All three fit beside each other on a narrow phone, where the keyboard leaves little room.
  button: { paddingHorizontal: 11 },
})
