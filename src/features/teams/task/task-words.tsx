import { StyleSheet, View } from 'react-native'
import { within } from '@/core/cut-text'
import { dateNear } from '@/core/date-words'
import { createdDay } from '@/core/days'
import { face, kicker, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { FormRoom } from '@/ui/fields-shut'
import { Gliding } from '@/ui/motion-kit'
import { Card, PrintedButton, QuietButton } from '@/ui/notebook-kit'
import { ErrorLine, LinkText, OtherVersion, Soft, TextBox } from '@/ui/screen-kit'
import { StatusBox } from '../board/status-box'
import { dueInfo } from '../due-words'
import { MAX_DESCRIPTION, MAX_TITLE, STATUS_LABEL } from '../task-rules'
import { grows } from './grows'
import type { TaskFieldWrites } from './use-task-fields'
import type { Shown } from './use-task-page'
import { useTaskWords } from './use-task-words'
import { type TaskWeek, WeekLink } from './week-link'

type Props = { shown: Shown; fields: TaskFieldWrites; week: TaskWeek }

/** What a task is, and whether it is done. Members write in it. */
export function TaskWords({ shown, fields, week }: Props) {
  const look = useNotebook()
  const { page, today, isMember } = shown
  const { task } = page
  const done = task.status === 'done'
  const due = dueInfo(task.dueDate, task.status, today)
  return (
    <Card style={styles.card}>
      <View style={styles.status}>
        <StatusBox status={task.status} />
        <Text style={face(look, 'semibold', 14, { ...styles.grows, lineHeight: 20 })}>
          {STATUS_LABEL[task.status]}
          {due && (
            <Text
              style={face(look, due.overdue ? 'bold' : 'regular', 14, {
                color: due.overdue ? look.danger : look.inkSoft,
              })}
            >
              {`  ·  ${due.text}`}
            </Text>
          )}
        </Text>
      </View>
      {isMember ? (
        <WordFields shown={shown} />
      ) : (
        <>
          <Text selectable style={face(look, 'bold', 19, { lineHeight: 25, ...(done && styles.done) })}>
            {task.title}
          </Text>
          <Soft text={originWords(shown)} size={13} />
          <Text style={[kicker(look), styles.label]}>Description</Text>
          {task.description ? (
            <Text selectable style={face(look, 'regular', 15, { lineHeight: 22 })}>
              {task.description}
            </Text>
          ) : (
            <Soft text="No description yet." />
          )}
        </>
      )}
      {isMember && !done && (
        // The words beside it are another form.
        <FormRoom>
          <PrintedButton
            label="Mark done"
            icon="checkmark"
            loading={fields.isBusy('status')}
            onPress={() => void fields.changeStatus('done')}
            style={styles.markDone}
          />
        </FormRoom>
      )}
      <WeekLink shown={shown} week={week} />
    </Card>
  )
}

function WordFields({ shown }: { shown: Shown }) {
  const look = useNotebook()
  const words = useTaskWords(shown)
  const done = shown.page.task.status === 'done'
  const isSaving = words.action.busy !== null
  return (
    <>
      <TextBox
        multiline
        placeholder="Task title"
        value={words.form.value.title}
        maxLength={MAX_TITLE}
        onChangeText={(text) => words.change({ title: text.replace(/[\r\n]+/g, ' ') })}
        submitBehavior="blurAndSubmit"
        returnKeyType="done"
        style={[face(look, 'bold', 18), styles.title, done && styles.done]}
      />
      <Soft text={originWords(shown)} size={13} />
      <Text style={[kicker(look), styles.label]}>Description</Text>
      <TextBox
        multiline
        placeholder="What this is, and what done looks like"
        aria-label="Description"
        value={words.form.value.description}
        maxLength={MAX_DESCRIPTION}
        onChangeText={(text) => words.change({ description: text })}
        style={styles.description}
      />
      <OtherVersion
        form={words.form}
        action={words.action}
        by="somebody else"
        says={{ title: true, description: true }}
      />
      {words.isChanged && (
        <Gliding style={styles.edit}>
          <LinkText label="Undo changes" tone="quiet" disabled={isSaving} onPress={words.undo} style={styles.undo} />
          <QuietButton label="Save" saving={isSaving} disabled={isSaving} onPress={() => void words.save()} />
        </Gliding>
      )}
      <ErrorLine text={words.action.error} />
    </>
  )
}

/** Who added the task and who finished it, as far as that is known. */
function originWords({ uid, today, page: { task, names } }: Shown): string {
  const by = (id: string) => `by ${id === uid ? 'you' : within(names[id] ?? 'a member')}, `
  const on = (at: string) => dateNear(createdDay(at), today)
  const added = `Added ${task.createdBy ? by(task.createdBy) : ''}${on(task.createdAt)}`
  if (task.status !== 'done' || !task.completedBy || !task.completedAt) return added
  return `${added}. Finished ${by(task.completedBy)}${on(task.completedAt)}`
}

const styles = StyleSheet.create({
  card: { gap: 10 },
  status: { flexDirection: 'row', alignItems: 'center', gap: 9 },
  grows: { flex: 1 },
  done: { textDecorationLine: 'line-through' },
  title: { ...grows, minHeight: 44, lineHeight: 24 },
  label: { marginTop: 4, marginBottom: -3 },
  description: { ...grows, minHeight: 76 },
  edit: { flexDirection: 'row', alignItems: 'center', justifyContent: 'flex-end', gap: 20 },
  undo: { alignSelf: 'center' },
  markDone: { marginTop: 4 },
})
