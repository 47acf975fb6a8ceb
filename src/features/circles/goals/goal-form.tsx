import { StyleSheet } from 'react-native'
import { useDraft } from '@/core/data/use-draft'
import { useUserId } from '@/core/session/session'
import { FieldsShut } from '@/ui/fields-shut'
import { Card, PrintedButton } from '@/ui/notebook-kit'
import { type Action, ErrorLine, TextBox } from '@/ui/screen-kit'
import { addGoal } from './goals-store'

const NOTHING = { title: '', action: '' }

type Props = { circleId: string; draftKey: string; action: Action; onAdded: () => void }

/** A new goal for everybody. What is typed stays until it is added. */
export function GoalForm({ circleId, draftKey, action, onAdded }: Props) {
  const uid = useUserId()
  const draft = useDraft(draftKey, NOTHING, 'circle_goals', () => {
    // One that was only just opened stays.
    if (action.error !== null) onAdded()
    action.say(null)
  })
  const words = draft.value
  const isWhole = words.title.trim().length >= 2 && words.action.trim().length >= 2

  const save = () =>
    action.run('add', () => draft.save((sent, id) => addGoal(uid, circleId, id, sent)), { close: onAdded })
  return (
    <Card>
      <FieldsShut value={action.busy !== null}>
        <TextBox
          autoFocus
          placeholder="Title (e.g. Morning walks)"
          maxLength={80}
          value={words.title}
          onChangeText={(title) => draft.change({ title })}
        />
        <TextBox
          placeholder="Daily action (e.g. Walk 15 min)"
          maxLength={120}
          value={words.action}
          onChangeText={(text) => draft.change({ action: text })}
          style={styles.second}
        />
      </FieldsShut>
      <ErrorLine text={action.error} />
      <PrintedButton wide label="Add goal" loading={action.busy !== null} disabled={!isWhole} onPress={save} />
    </Card>
  )
}

const styles = StyleSheet.create({ second: { marginTop: 10, marginBottom: 14 } })
