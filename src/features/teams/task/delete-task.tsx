import { useState } from 'react'
import { StyleSheet } from 'react-native'
import { clearDraft } from '@/core/data/drafts'
import { warn } from '@/ui/haptics'
import { QuietButton } from '@/ui/notebook-kit'
import { Dialog, useAction } from '@/ui/screen-kit'
import { deleteTask } from '../task-store'
import { useLateAnswer } from '../use-team'
import { commentKey, draftKey, subtaskKey } from './draft-keys'

type Props = { taskId: string; uid: string; onDeleted: () => void }

/** For whoever leads the goal. */
export function DeleteTask({ taskId, uid, onDeleted }: Props) {
  const [asked, setAsked] = useState(false)
  const action = useAction()
  const tellLate = useLateAnswer()
  const doDelete = () =>
    action.run('delete', () => deleteTask(taskId), {
      failed: "Couldn't delete the task. Check your connection and try again.",
      after: () => {
        for (const key of [draftKey, subtaskKey, commentKey]) void clearDraft(key(uid, taskId))
        tellLate()
      },
      close: () => setAsked(false),
      leave: onDeleted,
    })
  return (
    <>
      <QuietButton
        label="Delete task"
        icon="trash-outline"
        tone="danger"
        onPress={() => {
          warn()
          action.say(null)
          setAsked(true)
        }}
        style={styles.button}
      />
      <Dialog
        visible={asked}
        title="Delete this task?"
        text="Its subtasks and comments go with it. This can't be undone."
        error={action.error}
        action="Delete"
        danger
        busy={action.busy !== null}
        onAction={() => void doDelete()}
        onClose={() => setAsked(false)}
      />
    </>
  )
}

const styles = StyleSheet.create({ button: { alignSelf: 'center', marginTop: 4 } })
