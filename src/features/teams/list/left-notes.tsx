import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { excerpt, within } from '@/core/cut-text'
import { withValue } from '@/core/data/answer'
import { useLoad } from '@/core/data/use-load'
import { dateWords } from '@/core/date-words'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { Gliding } from '@/ui/motion-kit'
import { Card, CardHead, Rule } from '@/ui/notebook-kit'
import { ErrorLine, LinkText, Soft, useAction } from '@/ui/screen-kit'
import { confirmAction } from '@/ui/states'
import { NOT_SAVED } from '../refusal'
import { deleteLeftNote, hideLeftNote, type LeftNote, loadLeftNotes } from './left-notes-store'

const AT_FIRST = 3

/** What somebody wrote in team goals that they have left, for as long as the people there can read it. */
export function LeftNotes({ uid }: { uid: string }) {
  const look = useNotebook()
  const { data, change } = useLoad(uid && `left-notes:${uid}`, () => loadLeftNotes(uid), [
    'team_check_ins',
    'team_members',
  ])
  const action = useAction()
  const [all, setAll] = useState(false)
  const notes = data?.state === 'ready' ? data.value : []
  if (notes.length === 0) return null

  const gone = (id: string) => change((now) => withValue(now, (value) => value.filter((other) => other.id !== id)))
  const hide = ({ id }: LeftNote) =>
    void action.run(id, () => hideLeftNote(id), { failed: NOT_SAVED, after: () => gone(id) })
  const remove = ({ id }: LeftNote) =>
    confirmAction('Delete this note?', 'It goes from your own days too.', 'Delete', () => {
      void action.run(id, () => deleteLeftNote(id), { failed: NOT_SAVED, after: () => gone(id) })
    })
  return (
    <Card style={styles.card}>
      <CardHead title="Notes in goals you've left" />
      <Soft text="The people there can still read them." />
      {notes.slice(0, all ? undefined : AT_FIRST).map((note, place) => {
        const week = `Week of ${dateWords(note.monday, 'date')}`
        return (
          <Gliding key={note.id} style={styles.note}>
            {place > 0 && <Rule />}
            <Soft size={13} text={note.goal ? `${within(note.goal)}, ${week.toLowerCase()}` : week} />
            <Text style={face(look, 'regular', 15, { lineHeight: 22 })}>{excerpt(note.content)}</Text>
            <View style={styles.buttons}>
              <LinkText
                label="Keep to myself"
                spoken={`Keep to myself: ${week}`}
                disabled={action.busy !== null}
                onPress={() => hide(note)}
              />
              <LinkText
                tone="danger"
                label="Delete"
                spoken={`Delete: ${week}`}
                disabled={action.busy !== null}
                onPress={() => remove(note)}
              />
            </View>
            {action.errorAt === note.id && <ErrorLine text={action.error} />}
          </Gliding>
        )
      })}
      {!all && notes.length > AT_FIRST && <LinkText label={`Show all ${notes.length}`} onPress={() => setAll(true)} />}
    </Card>
  )
}

const styles = StyleSheet.create({
  card: { gap: 12 },
  note: { gap: 4 },
  buttons: { flexDirection: 'row', alignItems: 'center', gap: 24, minHeight: 44 },
})
