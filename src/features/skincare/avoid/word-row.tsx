import { ActivityIndicator, StyleSheet, View } from 'react-native'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { QuietButton } from '@/ui/notebook-kit'
import { ErrorLine, Field, LinkText, OtherVersion, Soft } from '@/ui/screen-kit'
import { confirmAction } from '@/ui/states'
import { AVOID_NOTE_MAX } from '../avoid-store'
import type { SkinAvoidWord } from '../records'
import type { AvoidList } from './use-avoid-list'

/** A word with its note, which opens for editing in its place. */
export function WordRow({ word, list }: { word: SkinAvoidWord; list: AvoidList }) {
  const look = useNotebook()
  const isOpen = list.edited?.id === word.id
  return (
    <View style={styles.row}>
      <Text style={face(look, 'semibold', 15.5, { lineHeight: 21 })}>{word.word}</Text>
      {isOpen ? (
        <NoteEditor list={list} />
      ) : (
        <>
          {word.note && <Soft text={word.note} />}
          <View style={styles.links}>
            {!list.edited && (
              <LinkText
                label={word.note ? 'Edit note' : 'Add a note'}
                spoken={`${word.note ? 'Edit note' : 'Add a note'}: ${word.word}`}
                onPress={() => list.open(word)}
              />
            )}
            {list.removing.busy === word.id ? (
              <ActivityIndicator size="small" color={look.inkSoft} />
            ) : (
              <LinkText
                tone="quiet"
                label="Remove"
                spoken={`Remove ${word.word}`}
                disabled={list.removing.busy !== null}
                onPress={() =>
                  confirmAction(`Take ${word.word} off your list?`, 'You can add it again any time.', 'Remove', () =>
                    list.remove(word),
                  )
                }
              />
            )}
          </View>
        </>
      )}
    </View>
  )
}

function NoteEditor({ list: { note, noting, writeNote, saveNote, keepNote } }: { list: AvoidList }) {
  return (
    <View style={styles.editor}>
      <Field
        multiline
        autoFocus
        label="Note"
        placeholder="Why, in your words. Optional."
        maxLength={AVOID_NOTE_MAX}
        value={note.value.note}
        editable={noting.busy === null}
        onChangeText={writeNote}
      />
      <OtherVersion form={note} action={noting} says={{ note: true }} />
      <ErrorLine text={noting.error} />
      <View style={styles.links}>
        <QuietButton label={noting.busy ? 'Saving…' : 'Save note'} disabled={noting.busy !== null} onPress={saveNote} />
        <LinkText
          tone="quiet"
          label="Keep it as it was"
          style={styles.beside}
          disabled={noting.busy !== null}
          onPress={keepNote}
        />
      </View>
    </View>
  )
}

const styles = StyleSheet.create({
  beside: { alignSelf: 'center' },
  row: { gap: 4 },
  links: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', columnGap: 20, rowGap: 12, marginTop: 4 },
  editor: { marginTop: 8 },
})
