import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { changed } from '@/core/data/changed'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { useUserId } from '@/core/session/session'
import { Icon } from '@/ui/icon'
import { KeptWords } from '@/ui/kept-words'
import { finishMoment } from '@/ui/motion-kit'
import { Card, QuietButton } from '@/ui/notebook-kit'
import { ErrorLine, useAction } from '@/ui/screen-kit'
import { confirmAction } from '@/ui/states'
import { LetGoBanner, LetGoButton, LetGoSheet, letGoKey } from '../closing/let-go'
import { isLeading, othersIn, type Team } from '../team-rules'
import { completeVision } from '../team-store'

/** How a goal ended; for who leads one that runs, the ways to end it. */
export function Ending({ team: { vision, members, myRole }, reload }: { team: Team; reload: () => Promise<void> }) {
  const look = useNotebook()
  const uid = useUserId()
  const action = useAction()
  const [lettingGo, setLettingGo] = useState(false)
  const { id, title } = vision
  const isOwner = myRole === 'owner'

  const complete = async () => {
    const saved = await completeVision(id)
    if (saved.state === 'ready') {
      void finishMoment.show({ kind: 'finished', id: `vision:${id}`, title })
      return true
    }
    // It was complete already: by another, or by a press whose answer got lost.
    const isDone = saved.state === 'failed' && saved.message === 'completed'
    if (isDone) changed('team_visions')
    return isDone
  }
  const askToComplete = () =>
    confirmAction(
      'Mark this team goal complete?',
      members.length > 1
        ? `It ends for you and the ${othersIn(members.length - 1)}, who will be told. It can’t be opened again.`
        : 'It moves to Completed, and can’t be opened again.',
      'Mark complete',
      () =>
        void action.run('complete', complete, {
          failed: "Couldn't mark the team goal complete. Try again in a moment.",
          after: reload,
        }),
      false,
    )

  if (vision.completedAt) {
    if (vision.letGoAt) return <LetGoBanner vision={vision} isOwner={isOwner} reload={reload} />
    return (
      <>
        <Card style={styles.done}>
          <Icon name="checkmark-circle" size={22} color={look.green} />
          <Text style={face(look, 'semibold', 15, { ...styles.words, lineHeight: 21 })}>
            Team goal complete. Nice work.
          </Text>
        </Card>
        {/* Somebody who leads it as well has completed it while its owner wrote. */}
        {isOwner && <KeptWords title="What it gave you" draft={letGoKey(uid, vision.id)} field="note" />}
      </>
    )
  }
  if (!isLeading(myRole)) return null
  return (
    <View style={styles.ways}>
      <View style={styles.buttons}>
        <QuietButton
          icon="checkmark-circle-outline"
          label="Mark team goal complete"
          loading={action.busy !== null}
          onPress={askToComplete}
        />
        {isOwner && <LetGoButton disabled={action.busy !== null} onPress={() => setLettingGo(true)} />}
      </View>
      <ErrorLine text={action.error} />
      {isOwner && (
        <LetGoSheet
          visible={lettingGo}
          visionId={id}
          title={title}
          teamSize={members.length}
          onClose={() => setLettingGo(false)}
          onDone={(result) => {
            setLettingGo(false)
            if (result === 'ok') void finishMoment.show({ kind: 'letgo', id: `vision:${id}`, title })
          }}
        />
      )}
    </View>
  )
}

const styles = StyleSheet.create({
  done: { flexDirection: 'row', alignItems: 'center', gap: 10 },
  words: { flex: 1 },
  ways: { marginBottom: 14 },
  buttons: { flexDirection: 'row', flexWrap: 'wrap', gap: 10 },
})
