import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { wordsOrNull } from '@/core/cut-text'
import { useChanges } from '@/core/data/use-changes'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { useUserId } from '@/core/session/session'
import { Card, CardHead, QuietButton } from '@/ui/notebook-kit'
import { ErrorLine, LinkText, OtherVersion, Soft, TextBox, useAction } from '@/ui/screen-kit'
import { whoReads } from '../closing-rules'
import { NOT_SAVED, outcomeOf } from '../refusal'
import type { TeamVision } from '../team-rules'
import { MAX_WHY, saveVisionWhy } from '../team-store'
import { useSaved } from './use-saved'

type Props = { vision: TeamVision /** The owner or a co-lead. */; canEdit: boolean }

export const whyKey = (uid: string, visionId: string) => `wendlow:vision-why:draft:${uid}:${visionId}`

/** Why a goal matters, on its page. */
export function VisionWhy({ vision, canEdit }: Props) {
  const look = useNotebook()
  const uid = useUserId()
  const key = whyKey(uid, vision.id)
  const action = useAction({ form: key })
  const [why, show] = useSaved(vision, vision.why)
  const form = useChanges(key, { why: why ?? '' })
  const typed = form.value.why
  const [open, setOpen] = useState(false)
  /** What a cancelled form held, for its next opening. */
  const [left, setLeft] = useState('')
  const isWriting = canEdit && (open || (typed.trim() !== '' && form.changes.why !== undefined))
  if (!why && !canEdit) return null

  const begin = (text: string) => {
    setOpen(true)
    form.change({ why: text })
  }
  const cancel = () => {
    action.say(null)
    setLeft(typed)
    setOpen(false)
    void form.drop()
  }
  const save = async () => {
    const saved = await form.save((_changes, seen) => saveVisionWhy(vision.id, typed, seen))
    if (saved.state !== 'ready') return outcomeOf(saved, NOT_SAVED)
    show(wordsOrNull(typed, MAX_WHY))
    setLeft('')
    setOpen(false)
    return true
  }
  return (
    <Card style={styles.card}>
      <CardHead title="Why it matters" />
      {isWriting ? (
        <>
          <TextBox
            multiline
            placeholder="One line on why this team goal matters"
            value={typed}
            maxLength={MAX_WHY}
            onChangeText={(text) => {
              setOpen(true)
              form.change({ why: text })
            }}
          />
          <OtherVersion form={form} action={action} by="somebody else" says={{ why: true }} />
          <Soft size={13} text={whoReads(vision.isPublic)} />
          <ErrorLine text={action.error} />
          <View style={styles.buttons}>
            <QuietButton
              label="Save"
              saving={action.busy !== null}
              disabled={action.busy !== null}
              onPress={() => void action.run('save', save)}
            />
            <LinkText
              tone="quiet"
              label="Cancel"
              disabled={action.busy !== null}
              onPress={cancel}
              style={styles.beside}
            />
          </View>
        </>
      ) : (
        <>
          {why && (
            <Text selectable style={face(look, 'regular', 15, { lineHeight: 22 })}>
              {why}
            </Text>
          )}
          {canEdit &&
            (why ? (
              <LinkText label="Change" spoken="Change why it matters" onPress={() => begin(why)} />
            ) : (
              <LinkText label="Add why this team goal matters" onPress={() => begin(left)} />
            ))}
        </>
      )}
    </Card>
  )
}

const styles = StyleSheet.create({
  card: { gap: 10 },
  buttons: { flexDirection: 'row', alignItems: 'center', gap: 16 },
  beside: { alignSelf: 'center' },
})
