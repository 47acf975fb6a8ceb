import { useEffect, useEffectEvent, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { face, kicker, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { AnimatedEmoji } from '@/ui/emoji/animated-emoji'
import { FieldsShut } from '@/ui/fields-shut'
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
import { type CheckinForm, type NewCheckin, useCheckinChanges, useNewCheckin } from './use-checkin-form'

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
  /** The check-in to change, in place of a new one. */
  saved?: CheckinRow | null
  triedId?: string | null
  onClose: () => void
  /** Also where somebody has closed the sheet meanwhile. */
  onSaved: (row: CheckinRow) => void
  /** The sheet has gone, and the phone keeps what wasn't saved of a check-in's changes, or nothing. */
  onLeft?: () => unknown
}

/** Whoever asked for help while the sheet saved reads on: it closes together with that. */
function makeHelp() {
  let isShown = false
  let isOver = false
  return {
    mayClose() {
      isOver = isShown
      return !isShown
    },
    /** Answers whether the sheet has waited for this. */
    show(now: boolean) {
      isShown = now
      return !now && isOver
    },
  }
}

/** Adds energy, tags and a note to a mood, or changes those of a check-in that was saved. */
export function CheckinSheet({ mood, onClose, source = 'today', saved = null, triedId = null, ...rest }: Props) {
  const [help] = useState(makeHelp)
  const close = () => void (help.mayClose() && onClose())
  const onHelp = (isShown: boolean) => void (help.show(isShown) && close())
  const about = mood && { key: `${mood} ${saved?.id}`, mood, onClose: close, ...rest }
  return (
    <Sheet bare visible={mood !== null} onClose={onClose}>
      {about &&
        (saved ? (
          <Changed {...about} saved={saved} onHelp={onHelp} />
        ) : (
          <New {...about} source={source} triedId={triedId} onHelp={onHelp} />
        ))}
    </Sheet>
  )
}

type Helps = { onHelp: (isShown: boolean) => void }

const New = ({ onHelp, ...about }: NewCheckin & Helps) => (
  <CheckinWords mood={about.mood} form={useNewCheckin(about)} onClose={about.onClose} onHelp={onHelp} />
)

type ChangedProps = Parameters<typeof useCheckinChanges>[0] & Helps & Pick<Props, 'onLeft'> & { mood: Mood }

function Changed({ mood, onHelp, onLeft, ...about }: ChangedProps) {
  const form = useCheckinChanges(about)
  const leave = useEffectEvent(() => onLeft?.())
  // After the form's own end, which stores its newest words.
  useEffect(() => () => void leave(), [])
  return <CheckinWords mood={mood} form={form} onClose={about.onClose} onHelp={onHelp} />
}

type WordsProps = Helps & { mood: Mood; form: CheckinForm; onClose: () => void }

function CheckinWords({ mood, form, onClose, onHelp }: WordsProps) {
  const look = useNotebook()
  const { words, choices, saving, ready, change } = form
  const save = () => {
    form.addWord()
    void form.save()
  }
  return (
    <SheetBody
      style={styles.column}
      error={form.error}
      foot={
        <ButtonRow>
          <LinkText label="Not now" tone="quiet" disabled={saving} onPress={onClose} />
          <PrintedButton label="Save" onPress={save} loading={saving} disabled={!ready} />
        </ButtonRow>
      }
    >
      <View style={styles.head}>
        <AnimatedEmoji emoji={MOOD_EMOJI[mood]} size={48} />
        <SheetTitle text={MOOD_LABEL[mood]} />
      </View>
      <HelpLink mood={mood} onShown={onHelp} />

      <FieldsShut value={saving || !ready}>
        <Text style={[kicker(look), styles.label]}>Energy</Text>
        <ChipRow>
          {ENERGIES.map(([energy, label]) => (
            <Chip
              key={energy}
              label={label}
              selected={words.energy === energy}
              onPress={() => change({ energy: words.energy === energy ? null : energy })}
            />
          ))}
        </ChipRow>

        <Text style={[kicker(look), styles.label]}>What's it about?</Text>
        <ChipRow>
          {choices.map((tag) => (
            <Chip key={tag} label={tag} selected={words.tags.includes(tag)} onPress={() => form.toggleTag(tag)} />
          ))}
        </ChipRow>
        <OwnWord word={words.word} onChange={(word) => change({ word })} onAdd={form.addWord} />

        <Text style={[kicker(look), styles.label]}>A note, if you like</Text>
        <View>
          <TextBox
            aria-label="A note, if you like"
            multiline
            value={words.note}
            onChangeText={(text) => change({ note: text.slice(0, MAX_NOTE) })}
            maxLength={MAX_NOTE}
            placeholder="Only you will see this."
            style={styles.note}
          />
          <Text style={face(look, 'regular', 12, { ...styles.counter, color: look.inkSoft })}>
            {`${words.note.length} of ${MAX_NOTE}`}
          </Text>
        </View>
      </FieldsShut>

      {form.isNew && (
        <Text style={face(look, 'regular', 13, { lineHeight: 18, color: look.inkSoft })}>
          Check ins are only for you. Other people on Wendlow cannot see them, and they are never shared or published.
        </Text>
      )}
    </SheetBody>
  )
}

/** A tag of one's own. What is typed goes as soon as it is added, or found to be there already. */
function OwnWord({ word, onChange, onAdd }: { word: string; onChange: (word: string) => void; onAdd: () => void }) {
  return (
    <View style={styles.own}>
      <TextBox
        aria-label="Your own word"
        value={word}
        onChangeText={(text) => onChange(text.slice(0, MAX_TAG_LEN))}
        maxLength={MAX_TAG_LEN}
        onSubmitEditing={onAdd}
        submitBehavior="submit"
        returnKeyType="done"
        placeholder="Your own word"
        style={styles.word}
      />
      <LinkText label="Add" onPress={onAdd} style={[styles.add, !word.trim() && styles.faint]} />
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
