import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { warn } from '@/ui/haptics'
import { QuietButton } from '@/ui/notebook-kit'
import { Dialog, goBack, useAction } from '@/ui/screen-kit'
import { HandOnSheet } from '../closing/hand-on-sheet'
import { othersIn, type Team } from '../team-rules'
import { deleteVision, removeMember } from '../team-store'

const toGoals = () => goBack('/teams')

/** Leaving a goal; for its owner, handing it on or deleting it. */
export function WaysOut({ team: { vision, members, myRole }, uid }: { team: Team; uid: string }) {
  const action = useAction()
  const [asking, setAsking] = useState<'leave' | 'delete' | 'hand on' | null>(null)
  const { id, title } = vision
  const others = members.filter((member) => member.id !== uid)
  const close = () => setAsking(null)
  const ask = (what: 'leave' | 'delete') => {
    warn()
    action.say(null)
    setAsking(what)
  }
  if (!myRole) return null
  if (myRole !== 'owner') {
    return (
      <View style={styles.ways}>
        <QuietButton tone="danger" icon="exit-outline" label="Leave team goal" onPress={() => ask('leave')} />
        <Dialog
          visible={asking === 'leave'}
          onClose={close}
          title="Leave this team goal?"
          text="You can rejoin later if it's public. Your notes stay there: you can hide or delete them under Team goals."
          error={action.error}
          danger
          action="Leave"
          busy={action.busy !== null}
          onAction={() =>
            void action.run('leave', () => removeMember(id, uid), {
              failed: "Couldn't leave right now. Check your connection and try again.",
              close,
              leave: toGoals,
            })
          }
        />
      </View>
    )
  }
  return (
    <View style={styles.ways}>
      {others.length > 0 && (
        <QuietButton icon="exit-outline" label="Hand on and leave" onPress={() => setAsking('hand on')} />
      )}
      <QuietButton tone="danger" icon="trash-outline" label="Delete team goal" onPress={() => ask('delete')} />
      <HandOnSheet
        visible={asking === 'hand on'}
        visionId={id}
        title={title}
        others={others}
        onClose={close}
        onDone={toGoals}
      />
      <Dialog
        visible={asking === 'delete'}
        onClose={close}
        title="Delete this team goal?"
        text={
          others.length > 0
            ? `This removes all tasks, also for the ${othersIn(others.length)}, and can't be undone. They will be told.`
            : "This removes all tasks and can't be undone."
        }
        error={action.error}
        danger
        action="Delete"
        busy={action.busy !== null}
        onAction={() =>
          void action.run('delete', () => deleteVision(id), {
            failed: "Couldn't delete the team goal. Check your connection and try again.",
            close,
            leave: toGoals,
          })
        }
      />
    </View>
  )
}

const styles = StyleSheet.create({
  ways: { flexDirection: 'row', flexWrap: 'wrap', gap: 10, marginTop: 4 },
})
