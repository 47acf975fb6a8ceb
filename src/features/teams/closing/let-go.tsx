import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { failed } from '@/core/data/answer'
import { useDraft } from '@/core/data/use-draft'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { useUserId } from '@/core/session/session'
import { ButtonRow } from '@/ui/foot'
import { success } from '@/ui/haptics'
import { Icon } from '@/ui/icon'
import { Sheet } from '@/ui/motion-kit'
import { Card, PrintedButton, QuietButton } from '@/ui/notebook-kit'
import { ErrorLine, Field, SheetTitle, Soft, useAction } from '@/ui/screen-kit'
import { LET_GO_MAX, letGoLine } from '../closing-rules'
import { letGoVision, pickVisionBackUp } from '../closing-store'
import { NOT_SAVED, outcomeOf } from '../refusal'
import type { TeamVision } from '../team-rules'

/** Opens the sheet. */
export const LetGoButton = (props: { onPress: () => void; disabled?: boolean }) => (
  <QuietButton icon="leaf-outline" label="Let it go" {...props} />
)

type SheetProps = {
  visible: boolean
  visionId: string
  title: string
  /** How many are in the goal. */
  teamSize: number
  onClose: () => void
  /** "closed": it was completed otherwise, and nothing changed. */
  onDone: (result: 'ok' | 'closed') => void
}

const NOTHING = { note: '' }

export const letGoKey = (uid: string, visionId: string) => `wendlow:vision-let-go:draft:${uid}:${visionId}`

/** Ends a goal that has run its course, with a line on what it gave. */
export function LetGoSheet({ visible, visionId, title, teamSize, onClose, onDone }: SheetProps) {
  const uid = useUserId()
  const key = letGoKey(uid, visionId)
  const draft = useDraft(key, NOTHING)
  const action = useAction({ form: key, shown: visible })
  const isSending = action.busy !== null
  const [hasSent, setSent] = useState(false)

  const close = () => {
    if (isSending) return
    action.say(null)
    onClose()
  }
  const letGo = async () => {
    let isClosed = false
    const answer = await draft.save(async ({ note }) => {
      // Words that were taken out again may have arrived before.
      const words = note.trim() === '' && !hasSent ? null : note
      setSent(words !== null)
      const sent = await letGoVision(visionId, words)
      isClosed = sent.state === 'ready' && sent.value === 'closed'
      // The words weren't stored: they stay, and the page shows them.
      return isClosed ? failed('refused') : sent
    })
    if (isClosed) {
      onDone('closed')
      return true
    }
    if (answer.state !== 'ready') return outcomeOf(answer, NOT_SAVED)
    success()
    onDone(answer.value)
    return true
  }
  return (
    <Sheet
      visible={visible}
      onClose={close}
      error={action.error}
      foot={
        <ButtonRow>
          <QuietButton label="Keep it" disabled={isSending} onPress={close} />
          <PrintedButton
            label="Let it go"
            loading={isSending}
            onPress={() => void action.run('let go', letGo, { feel: 'none' })}
          />
        </ButtonRow>
      }
    >
      <SheetTitle lines={2} text={`Letting go of ${title}`} />
      <Soft
        style={styles.about}
        text={
          teamSize > 1
            ? 'It moves to Completed for everyone, with its tasks kept. Each member is told once. You can pick it back up.'
            : 'It moves to Completed with its tasks kept. You can pick it back up.'
        }
      />
      <Field
        multiline
        label="What did it give you? (optional)"
        aria-label="What it gave you"
        placeholder="I learned I like running with people, not alone."
        maxLength={LET_GO_MAX}
        value={draft.value.note}
        onChangeText={(note) => draft.change({ note })}
        style={styles.note}
      />
    </Sheet>
  )
}

type BannerProps = { vision: TeamVision; isOwner: boolean; reload: () => Promise<void> }

/** Says that a goal was let go. Its owner can pick it back up. */
export function LetGoBanner({ vision, isOwner, reload }: BannerProps) {
  const look = useNotebook()
  const action = useAction()
  const { id, letGoAt, letGoNote } = vision
  const isBusy = action.busy !== null
  return (
    <Card style={styles.banner}>
      <View style={styles.head}>
        <Icon name="leaf-outline" size={18} color={look.inkSoft} />
        <Text style={face(look, 'bold', 15.5, { flex: 1, lineHeight: 21 })}>{letGoLine(letGoAt ?? '')}</Text>
      </View>
      {letGoNote && (
        <Text selectable style={face(look, 'regular', 15, { lineHeight: 22, fontStyle: 'italic' })}>
          {letGoNote}
        </Text>
      )}
      {isOwner && (
        <QuietButton
          label={isBusy ? 'Picking it back up' : 'Pick it back up'}
          disabled={isBusy}
          onPress={() =>
            void action.run('pick up', () => pickVisionBackUp(id), {
              failed: "Couldn't pick it back up. Check your connection and try again.",
              after: reload,
            })
          }
          style={styles.button}
        />
      )}
      <ErrorLine text={action.error} />
    </Card>
  )
}

const styles = StyleSheet.create({
  about: { marginTop: 8 },
  note: { marginTop: 18, marginBottom: 0 },
  banner: { gap: 10 },
  head: { flexDirection: 'row', alignItems: 'center', gap: 8 },
  button: { alignSelf: 'flex-start' },
})
