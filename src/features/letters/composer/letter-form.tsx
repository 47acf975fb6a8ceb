import type { ReactNode } from 'react'
import { StyleSheet, type TextStyle, View } from 'react-native'
import { cutText } from '@/core/cut-text'
import type { Kept } from '@/core/data/long-words/words-editor'
import { face, useNotebook } from '@/core/look/notebook'
import { Text, TextInput } from '@/core/look/text'
import { PrintedButton } from '@/ui/notebook-kit'
import { draftHasWords } from '../letter-drafts'
import { countWords, MAX_SUBJECT_CHARS } from '../letter-rules'
import { PaperPage, usePaper } from '../paper-page'
import { LookChoice } from './look-choice'
import type { OpenLetter } from './open-letter'
import { useKept, usePart } from './use-letter'

type Props = {
  letter: Pick<OpenLetter, 'letter' | 'kept' | 'subscribe' | 'change'>
  title: string
  /** What stands in the empty letter. */
  placeholder: string
  /** What is said of the copy on the phone. */
  words: Record<Kept, string>
  posting: boolean
  error: string | null
  /** Somebody writes again after an error. */
  onEdit: () => void
  onPost: () => void
  onClose: () => void
  /** To whom it goes, and when. */
  children: ReactNode
  /** Below the words. */
  after?: ReactNode
  /** At the page's end. */
  end?: ReactNode
}

/** A letter on its paper while it is written. Pages that lie over it, such as the guidelines, stand among its children. */
export function LetterForm({ letter, title, posting, error, onPost, onClose, children, after, end, ...field }: Props) {
  const stationery = usePart(letter, 'stationery')
  const paper = usePaper(stationery)
  const look = useNotebook()
  const { onEdit, placeholder, words } = field
  const input = {
    editable: !posting,
    placeholderTextColor: `${paper.ink}66`,
    selectionColor: look.amber,
  }
  return (
    <PaperPage
      stationery={stationery}
      title={title}
      onClose={onClose}
      right={<PrintedButton small label="Post" loading={posting} onPress={onPost} />}
      error={error}
      keyboardShouldPersistTaps="handled"
    >
      {children}
      <TextInput
        {...input}
        aria-label="Subject"
        placeholder="Subject, optional"
        maxLength={MAX_SUBJECT_CHARS}
        defaultValue={letter.letter().subject}
        onChangeText={(subject) => {
          // A browser may cut an emoji in half, and nobody could store that.
          letter.change({ subject: cutText(subject, MAX_SUBJECT_CHARS) })
          onEdit()
        }}
        style={[face(look, 'bold', 19, { color: paper.ink }), styles.subject]}
      />
      <View style={[styles.rule, { backgroundColor: paper.rule }]} />
      {/* Without a length: a phone would cut the end off a longer text that was brought here. */}
      <TextInput
        {...input}
        aria-label="Your letter"
        placeholder={placeholder}
        multiline
        scrollEnabled={false}
        defaultValue={letter.letter().body}
        onChangeText={(body) => {
          letter.change({ body })
          onEdit()
        }}
        style={[face(look, 'regular', 17, { color: paper.ink }), styles.body]}
      />
      <CountLine letter={letter} words={words} ink={paper.ink} />
      {after}
      <LookChoice letter={letter} />
      {end}
    </PaperPage>
  )
}

type CountProps = { letter: Props['letter']; words: Record<Kept, string>; ink: string }

/** How long it is, and whether the phone has it. */
function CountLine({ letter, words, ink }: CountProps) {
  const look = useNotebook()
  const body = usePart(letter, 'body')
  const subject = usePart(letter, 'subject')
  const kept = useKept(letter)
  const count = countWords(body)
  const state = kept && draftHasWords({ subject, body }) ? ` · ${words[kept]}` : ''
  return (
    <Text style={face(look, 'regular', 13, { color: ink, opacity: 0.75, lineHeight: 18 })}>
      {`${count} ${count === 1 ? 'word' : 'words'}${state}`}
    </Text>
  )
}

/** A browser's field grows with its text only when it is told to. */
const grows = { fieldSizing: 'content' } as TextStyle

const styles = StyleSheet.create({
  subject: { minHeight: 44, padding: 0, marginTop: 6, outlineWidth: 0 },
  rule: { height: 1, marginBottom: 12 },
  body: {
    ...grows,
    minHeight: 220,
    padding: 0,
    marginBottom: 8,
    lineHeight: 28,
    textAlignVertical: 'top',
    outlineWidth: 0,
  },
})
