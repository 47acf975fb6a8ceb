import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { face, kicker, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { AnimatedEmoji } from '@/ui/emoji/animated-emoji'
import { ButtonRow } from '@/ui/foot'
import { Sheet } from '@/ui/motion/bottom-sheet'
import { SheetBody } from '@/ui/motion/sheet-body'
import { Chip } from '@/ui/notebook/chip'
import { PrintedButton } from '@/ui/notebook/printed-button'
import { TextBox } from '@/ui/screen/text-box'
import { LinkText, SheetTitle } from '@/ui/screen/words'
import { ChipRow } from '@/ui/screen-kit'
import { type CheckinRow, MAX_NOTE, MAX_TAG_LEN } from './checkin-store'
import { type Energy, MOOD_EMOJI, MOOD_LABEL, type Mood } from './mood-rules'
import { HelpLink } from './support/help-link'
import { type CheckinFormProps, useCheckinForm } from './use-checkin-form'

const ENERGIES: [Energy, string][] = [
  [1, 'Low'],
  [2, 'Steady'],
  [3, 'High'],
]

type Props = {
  uid: string
  /** The sheet is open while there is one. */
  mood: Mood | null
  source?: string
  saved?: CheckinRow | null
  triedId?: string | null
  onClose: () => void
  /** The owner closes the sheet then. */
  onSaved: (row: CheckinRow) => void
}

/** Adds energy, tags and a note to a mood, or changes those of a check-in that was saved. */
export function CheckinSheet({ mood, onClose, source = 'today', saved = null, triedId = null, ...rest }: Props) {
  return (
    <Sheet bare visible={mood !== null} onClose={onClose}>
      {mood && (
        <CheckinForm
          key={`${mood} ${saved?.id}`}
          mood={mood}
          source={source}
          saved={saved}
          triedId={triedId}
          onClose={onClose}
          {...rest}
        />
      )}
    </Sheet>
  )
}

function CheckinForm({ onClose, ...props }: CheckinFormProps & { onClose: () => void }) {
  const look = useNotebook()
  const { form, tags, isNew, saving, failed, change, toggleTag, addWord, save } = useCheckinForm(props)
  const note = form?.note ?? ''
  return (
    <SheetBody
      style={styles.column}
      error={failed ? 'Not saved. Try again.' : null}
      foot={
        <ButtonRow>
          <LinkText label="Not now" tone="quiet" onPress={onClose} />
          <PrintedButton label="Save" onPress={save} loading={saving} disabled={!form} />
        </ButtonRow>
      }
    >
      <View style={styles.head}>
        <AnimatedEmoji emoji={MOOD_EMOJI[props.mood]} size={48} />
        <SheetTitle text={MOOD_LABEL[props.mood]} />
      </View>
      <HelpLink mood={props.mood} />

      <Text style={[kicker(look), styles.label]}>Energy</Text>
      <ChipRow>
        {ENERGIES.map(([energy, label]) => (
          <Chip
            key={energy}
            label={label}
            selected={form?.energy === energy}
            onPress={() => change({ energy: form?.energy === energy ? null : energy })}
          />
        ))}
      </ChipRow>

      <Text style={[kicker(look), styles.label]}>What's it about?</Text>
      <ChipRow>
        {tags.map((tag) => (
          <Chip key={tag} label={tag} selected={form?.tags.includes(tag)} onPress={() => toggleTag(tag)} />
        ))}
      </ChipRow>
      <OwnWord onAdd={addWord} editable={form !== null} />

      <Text style={[kicker(look), styles.label]}>A note, if you like</Text>
      <View>
        <TextBox
          aria-label="A note, if you like"
          multiline
          value={note}
          onChangeText={(text) => change({ note: text.slice(0, MAX_NOTE) })}
          maxLength={MAX_NOTE}
          editable={form !== null}
          placeholder="Only you will see this."
          style={styles.note}
        />
        <Text style={face(look, 'regular', 12, { ...styles.counter, color: look.inkSoft })}>
          {`${note.length} of ${MAX_NOTE}`}
        </Text>
      </View>

      {isNew && (
        <Text style={face(look, 'regular', 13, { lineHeight: 18, color: look.inkSoft })}>
          Check ins are only for you. Other people on Wendlow cannot see them, and they are never shared or published.
        </Text>
      )}
    </SheetBody>
  )
}

/** A tag of one's own. What is typed goes as soon as it is added, or found to be there already. */
function OwnWord({ onAdd, editable }: { onAdd: (word: string) => void; editable: boolean }) {
  const [word, setWord] = useState('')
  const add = () => {
    if (!editable || !word.trim()) return
    onAdd(word)
    setWord('')
  }
  return (
    <View style={styles.own}>
      <TextBox
        aria-label="Your own word"
        value={word}
        onChangeText={(text) => setWord(text.slice(0, MAX_TAG_LEN))}
        maxLength={MAX_TAG_LEN}
        editable={editable}
        onSubmitEditing={add}
        submitBehavior="submit"
        returnKeyType="done"
        placeholder="Your own word"
        style={styles.word}
      />
      <LinkText label="Add" onPress={add} style={[styles.add, !word.trim() && styles.faint]} />
    </View>
  )
}

const styles = StyleSheet.create({
  column: { gap: 12 },
  head: { flexDirection: 'row', alignItems: 'center', gap: 12 },
  label: { marginTop: 6 },
  own: { flexDirection: 'row', alignItems: 'center', gap: 14 },
  word: { flex: 1 },
  note: { minHeight: 84 },
  counter: { marginTop: 4, textAlign: 'right' },
  add: { alignSelf: 'center' },
  faint: { opacity: 0.4 },
})
