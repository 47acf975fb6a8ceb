import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { useDraft } from '@/core/data/use-draft'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { useUserId } from '@/core/session/session'
import { Card, CardHead, QuietButton } from '@/ui/notebook-kit'
import { ErrorLine, LinkText, Soft, TextBox, useAction } from '@/ui/screen-kit'
import { whoReads } from '../closing-rules'
import { changeVisionWhy } from '../closing-store'
import { NOT_SAVED, outcomeOf } from '../refusal'
import type { TeamVision } from '../team-rules'
import { MAX_WHY } from '../team-store'
import { useSaved } from './use-saved'

type Props = { vision: TeamVision /** The owner or a co-lead. */; canEdit: boolean }

/** With the line that stood there when it was begun. */
const NOTHING: { text: string; was: string | null } = { text: '', was: null }

/** Why a goal matters, on its page. */
export function VisionWhy({ vision, canEdit }: Props) {
  const look = useNotebook()
  const uid = useUserId()
  const draft = useDraft(`wendlow:vision-why:draft:${uid}:${vision.id}`, NOTHING)
  const action = useAction()
  const [why, show] = useSaved(vision, vision.why)
  /** Null: open where there is a draft that says something new. */
  const [open, setOpen] = useState<boolean | null>(null)
  /** What a cancelled form held, for its next opening. */
  const [left, setLeft] = useState('')
  /** Lines by others that the person has been told of, and their own. */
  const [seen, setSeen] = useState<(string | null)[]>([])
  const { text: typed, was } = draft.value
  const isWriting = canEdit && (open ?? (typed.trim() !== '' && typed !== was))
  if (!why && !canEdit) return null

  const begin = (text: string) => {
    setOpen(true)
    draft.change({ text, was: why })
  }
  const cancel = () => {
    action.say(null)
    setLeft(draft.value.text)
    setOpen(null)
    void draft.drop()
  }
  const save = async () => {
    const sent = draft.value
    // It may arrive though the answer gets lost: then the next save finds one's own line there.
    setSeen((before) => [...before, sent.text.trim()])
    const saved = await changeVisionWhy(vision.id, sent.text, [sent.was, ...seen])
    if (saved.state !== 'ready') return outcomeOf(saved, NOT_SAVED)
    const { why: stands, theirs } = saved.value
    setSeen((before) => [...before, stands])
    show(stands)
    if (theirs) {
      return `Somebody wrote “${stands}” here meanwhile, so nothing was saved. Save again to put your words there instead.`
    }
    setLeft('')
    setOpen(null)
    await draft.drop(sent)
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
            value={draft.value.text}
            maxLength={MAX_WHY}
            onChangeText={(text) => {
              setOpen(true)
              draft.change({ text })
            }}
          />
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
