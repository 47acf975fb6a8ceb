import { StyleSheet, View } from 'react-native'
import { Card, CardHead, PrintedButton } from '@/ui/notebook-kit'
import { ErrorLine, Soft, TextBox, useAction } from '@/ui/screen-kit'
import { itemDraftKey } from '../draft-keys'
import type { LibraryItem } from '../item-rules'
import { NOTE_MAX } from '../lines/notes-store'
import { libraryWords } from '../save-words'
import { useThoughts } from '../use-thoughts'
import type { ItemPage } from './use-item'

const failed = libraryWords('Could not save your thoughts. They are still here. Try again.')

/** What somebody made of a thing. Their words stay on the phone until they are saved. */
export function NoteCard({ page, item }: { page: ItemPage; item: LibraryItem }) {
  const thoughts = useThoughts(page.uid, item)
  const action = useAction({ form: itemDraftKey(page.uid, item.id, 'note') })
  const save = () =>
    action.run(
      'save',
      async () => {
        const saved = await thoughts.save()
        if (saved.state === 'ready' && saved.value) page.put(saved.value)
        return saved
      },
      { failed },
    )
  return (
    <Card>
      <CardHead title="Your thoughts" />
      <View style={styles.content}>
        <TextBox
          multiline
          placeholder="What did you make of it? Only you can read this."
          value={thoughts.text}
          onChangeText={thoughts.write}
          maxLength={NOTE_MAX}
        />
        {thoughts.restored && <Soft text="Your unsaved words from last time are back." size={13} />}
        <ErrorLine text={action.error} />
        {(thoughts.isChanged || action.busy) && (
          <PrintedButton label="Save" loading={action.busy !== null} onPress={save} />
        )}
      </View>
    </Card>
  )
}

const styles = StyleSheet.create({ content: { gap: 10 } })
