import { StyleSheet } from 'react-native'
import { useDraft } from '@/core/data/use-draft'
import { useUserId } from '@/core/session/session'
import { FieldsShut } from '@/ui/fields-shut'
import { Card, PrintedButton } from '@/ui/notebook-kit'
import { type Action, ErrorLine, TextBox } from '@/ui/screen-kit'
import { addGoal, type CircleGoal } from './goals-store'

const NOTHING = { title: '', action: '' }

export const goalKey = (uid: string, circleId: string) => `wendlow:circle:draft:goal:${uid}:${circleId}`

type Props = {
  circleId: string
  draftKey: string
  action: Action
  /** Shows it among the others, also where the form was left meanwhile. */
  onStored: (goal: CircleGoal) => void
  onAdded: () => void
}

/** A new goal for everybody. What is typed stays until it is added. */
export function GoalForm({ circleId, draftKey, action, onStored, onAdded }: Props) {
  const uid = useUserId()
  const draft = useDraft(draftKey, NOTHING, 'circle_goals', ({ isAwaited }) => {
    if (isAwaited) onAdded()
    action.say(null)
  })
  const words = draft.value
  const isWhole = words.title.trim().length >= 2 && words.action.trim().length >= 2

  const write = async () => {
    const saved = await draft.save((sent, id) => addGoal(uid, circleId, id, sent))
    if (saved.goal) onStored(saved.goal)
    return saved
  }
  const save = () => action.run('add', write, { close: onAdded })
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
