import { useEffect, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { failed } from '@/core/data/answer'
import { failureWords } from '@/core/data/failure-words'
import { useDraft } from '@/core/data/use-draft'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { Icon } from '@/ui/icon'
import { Sheet, SheetBody } from '@/ui/motion-kit'
import { Chip, PrintedButton } from '@/ui/notebook-kit'
import { ChipRow, LinkText, SectionLabel, SheetTitle, Soft, TextBox, useAction } from '@/ui/screen-kit'
import { Cover } from '../cover'
import { itemDraftKey } from '../draft-keys'
import { type LibraryItem, MAX_LABELS, STATUS_META, TAG_LENGTH } from '../item-rules'
import { changeItemList } from '../items-store'
import { NOTE_MAX } from '../lines/notes-store'
import { RemoveDialog } from '../remove-dialog'
import { libraryWords } from '../save-words'
import { nicheLabel } from '../shelf-names'
import { cleanTag, hasTag, withoutTag, withTag } from '../tag-rules'
import { useThoughts } from '../use-thoughts'
import { openThing } from './open-thing'

type Props = {
  uid: string
  /** Null: the sheet is closed. */
  item: LibraryItem | null
  /** With the thing whose sheet is done: an answer may come when another one's is open. */
  onClose: (id: string) => void
  /** Lays over the thing on the screen what was saved. */
  onChange: (id: string, patch: Partial<LibraryItem>) => void
  onRemoved: (id: string) => void
}

/** What one adds to a thing in passing: labels of one's own and thoughts. */
export const ItemSheet = ({ item, onClose, ...rest }: Props) => (
  <Sheet bare visible={item !== null} onClose={() => item && onClose(item.id)}>
    {item && <ItemForm key={item.id} item={item} onClose={onClose} {...rest} />}
  </Sheet>
)

type LabelEdit = { label: string; isOn: boolean }
const NO_EDITS: { edits: LabelEdit[]; typed: string } = { edits: [], typed: '' }

/** Labels are saved as what was changed of them: another phone may have changed others. */
const edited = (labels: string[], edits: readonly LabelEdit[]): string[] =>
  edits.reduce((list, { label, isOn }) => (isOn ? withTag(list, label, MAX_LABELS) : withoutTag(list, label)), labels)

const NOT_SAVED = libraryWords('Could not save. Nothing was lost. Try again.')
const NO_LABELS = {
  ...NOT_SAVED,
  otherwise: 'Could not save the labels, so the note was kept back too. Nothing was lost. Try again.',
}

function ItemForm({ uid, item, onClose, onChange, onRemoved }: Props & { item: LibraryItem }) {
  const action = useAction({ form: itemDraftKey(uid, item.id, 'note') })
  const thoughts = useThoughts(uid, item)
  const draft = useDraft(itemDraftKey(uid, item.id, 'labels'), NO_EDITS)
  const { edits, typed } = draft.value
  const { forget } = draft
  // Labels that couldn't be saved are there again when the sheet is opened anew; those that were never sent aren't.
  useEffect(() => () => void forget(), [forget])
  const [isLeaving, setLeaving] = useState(false)
  const labels = edited(item.labels, edits)
  const close = () => onClose(item.id)

  const add = () => {
    const label = cleanTag(typed)
    return draft.change({ edits: label ? [...edits, { label, isOn: true }] : edits, typed: '' })
  }

  const write = async () => {
    const { edits: all } = add()
    if (all.length > 0) {
      const saved = await draft.save(() => changeItemList(item.id, 'labels', (stored) => edited(stored, all)))
      if (saved.state !== 'ready') return failureWords(saved, NO_LABELS)
      onChange(item.id, { labels: saved.value })
      // Another phone may have filled the list meanwhile.
      if (edited([], all).some((one) => !hasTag(saved.value, one))) return failed('refused', 'library_labels_sane')
    }
    const saved = await thoughts.save()
    if (saved.state === 'ready' && saved.value) onChange(item.id, saved.value)
    return saved
  }

  return (
    <SheetBody
      style={styles.body}
      error={action.error}
      foot={
        <PrintedButton
          label="Save"
          loading={action.busy !== null}
          onPress={() => action.run('save', write, { failed: NOT_SAVED, close })}
        />
      }
    >
      <Head item={item} />
      <LinkText
        icon="book-outline"
        label="Its dates, story and rating"
        onPress={() => {
          const open = () => openThing(item.id)
          // Thoughts are found there as they were typed, labels only once they are stored.
          if (edits.length > 0 || typed.trim()) return action.run('save', write, { failed: NOT_SAVED, close, open })
          close()
          open()
        }}
      />

      <View style={styles.part}>
        <SectionLabel text="Your labels" />
        {labels.length > 0 ? (
          <ChipRow>
            {labels.map((label) => (
              <Chip
                key={label}
                icon="close"
                label={label}
                spoken={`Take off the label ${label}`}
                onPress={() => draft.change({ edits: [...edits, { label, isOn: false }] })}
              />
            ))}
          </ChipRow>
        ) : (
          <Soft text="No labels yet. Anything you want: rewatch, made me cry, stalled." />
        )}
        {labels.length < MAX_LABELS && (
          <View style={styles.adding}>
            <TextBox
              placeholder="Add a label"
              autoCorrect={false}
              returnKeyType="done"
              submitBehavior="submit"
              maxLength={TAG_LENGTH}
              value={typed}
              onChangeText={(typed) => draft.change({ typed })}
              onSubmitEditing={add}
              style={styles.label}
            />
            <PrintedButton small icon="add" label="Add" disabled={!typed.trim()} onPress={add} style={styles.add} />
          </View>
        )}
      </View>

      <View style={styles.part}>
        <SectionLabel text="Your thoughts" />
        <TextBox
          multiline
          placeholder="What did you make of it? Only you can read this."
          maxLength={NOTE_MAX}
          value={thoughts.text}
          onChangeText={thoughts.write}
          style={styles.thoughts}
        />
        {thoughts.restored && <Soft size={13} text="Your unsaved words from last time are back." />}
      </View>

      <LinkText tone="danger" icon="trash-outline" label="Take off the shelf" onPress={() => setLeaving(true)} />
      <RemoveDialog
        uid={uid}
        item={item}
        visible={isLeaving}
        onClose={() => setLeaving(false)}
        onRemoved={() => {
          setLeaving(false)
          close()
          onRemoved(item.id)
        }}
      />
    </SheetBody>
  )
}

function Head({ item }: { item: LibraryItem }) {
  const look = useNotebook()
  const status = STATUS_META[item.status]
  return (
    <View style={styles.head}>
      <Cover url={item.cover_url} niche={item.niche} width={66} height={94} radius={8} iconSize={22} />
      <View style={styles.words}>
        <SheetTitle lines={3} text={item.title} />
        <Soft size={13.5} text={[nicheLabel(item.niche), item.creator, item.year].filter(Boolean).join(' · ')} />
        <View style={styles.status}>
          <Icon name={status.icon} size={15} color={status.color} />
          <Text style={face(look, 'semibold', 13.5, { lineHeight: 18, color: status.color })}>{status.label}</Text>
        </View>
      </View>
    </View>
  )
}

const styles = StyleSheet.create({
  body: { gap: 16 },
  head: { flexDirection: 'row', gap: 14 },
  words: { flex: 1, gap: 5 },
  status: { flexDirection: 'row', alignItems: 'center', gap: 5 },
  part: { gap: 8 },
  adding: { flexDirection: 'row', alignItems: 'center', gap: 8 },
  label: { flex: 1 },
  add: { alignSelf: 'center' },
  thoughts: { minHeight: 110 },
})
