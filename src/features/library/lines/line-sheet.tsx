import { StyleSheet, View } from 'react-native'
import type { useDraft } from '@/core/data/use-draft'
import { useBegunDay } from '@/core/day/use-opened-day'
import { MOOD_LABEL } from '@/features/moods/mood-rules'
import { FieldsShut } from '@/ui/fields-shut'
import { Sheet } from '@/ui/motion-kit'
import { PrintedButton } from '@/ui/notebook-kit'
import { type Action, OtherDay, SectionLabel, SheetTitle, Soft, TextBox } from '@/ui/screen-kit'
import type { NoteMood } from '../item-rules'
import { MoodRow } from '../mood-row'
import { libraryWords } from '../save-words'
import { addQuote, type LibraryQuote, QUOTE_MAX, QUOTE_PLACE_MAX } from './quotes-store'

/** The mood is kept with the words: a line that is sent again after a lost answer is known by it. */
export type LineForm = { body: string; place: string; mood: NoteMood | null }
export const NO_LINE: LineForm = { body: '', place: '', mood: null }

type Props = {
  visible: boolean
  uid: string
  itemId: string
  draft: ReturnType<typeof useDraft<LineForm>>
  action: Action
  onClose: () => void
  onKept: (line: LibraryQuote) => void
}

/** Where a line is typed. Closed, it keeps what was typed. */
export function LineSheet({ visible, uid, itemId, draft, action, onClose, onKept }: Props) {
  const { body, place, mood } = draft.value
  const day = useBegunDay(visible && body !== '')

  const change = (part: Partial<LineForm>) => {
    action.say(null)
    draft.change(part)
  }

  const keep = () => {
    if (!body.trim()) return void action.run('keep', () => 'Type the line first, word for word.')
    let kept: LibraryQuote | null = null
    void action.run(
      'keep',
      async () => {
        const line = { item_id: itemId, body, location: place, mood, local_date: day }
        const added = await draft.save((_, id) => addQuote(uid, { id, ...line }))
        if (added.state === 'ready') kept = added.value
        return added
      },
      {
        failed: libraryWords('Could not keep that line. It is still here. Try again.'),
        after: () => kept && onKept(kept),
        close: onClose,
      },
    )
  }

  return (
    <Sheet
      visible={visible}
      onClose={() => {
        action.say(null)
        onClose()
      }}
      error={action.error}
      foot={<PrintedButton label="Keep this line" loading={action.busy !== null} onPress={keep} />}
      style={styles.body}
    >
      <SheetTitle text="Add a line" />
      <OtherDay day={day} />
      <FieldsShut value={action.busy !== null}>
        <TextBox
          autoFocus
          multiline
          placeholder="The line, word for word"
          maxLength={QUOTE_MAX}
          value={body}
          onChangeText={(next) => change({ body: next })}
          style={styles.line}
        />
        <TextBox
          placeholder="Page or place, optional"
          maxLength={QUOTE_PLACE_MAX}
          returnKeyType="done"
          value={place}
          onChangeText={(next) => change({ place: next })}
        />
      </FieldsShut>
      <View>
        <SectionLabel text="How it felt, if you like" right={mood ? MOOD_LABEL[mood] : undefined} />
        <MoodRow edge={20} chosen={mood} onChoose={(next) => change({ mood: next })} />
      </View>
      {draft.restored && body.trim() !== '' && <Soft text="Your unsaved words from last time are back." />}
    </Sheet>
  )
}

const styles = StyleSheet.create({
  body: { gap: 12 },
  line: { minHeight: 110 },
})
