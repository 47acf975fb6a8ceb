/*
 * Draws the title and the body of a piece as fields that hold their own text. They take their
 * first words from the editor and report each change to it, but typing doesn't flow back through
 * props. Only a new `textRun` makes new fields, which then read the editor's words again.
 */
import { useState } from 'react'
import { StyleSheet, type TextStyle } from 'react-native'
import { face, useNotebook } from '@/core/look/notebook'
import { TextInput } from '@/core/look/text'
import { serifFace, serifTitle } from '../look'
import { KINDS } from '../writing-rules'
import type { PieceEditor } from './piece-editor'
import type { PieceState } from './piece-state'

/** They keep their texts by themselves: a piece of any length is neither drawn nor copied at each key. */
export const WritingFields = ({ editor, state }: { editor: PieceEditor; state: PieceState }) => (
  <Fields key={state.textRun} editor={editor} kind={state.kind} isShut={state.busy === 'delete'} />
)

type FieldsProps = { editor: PieceEditor; kind: PieceState['kind']; isShut: boolean }

function Fields({ editor, kind, isShut }: FieldsProps) {
  const look = useNotebook()
  // Read once for each mounting. A default value isn't applied again later, so words that the
  // editor replaces show only with a new `textRun`.
  const [begun] = useState(() => ({ title: editor.title(), body: editor.body() }))
  // The kind isn't part of the key: changing it restyles the fields and leaves the text in them.
  const { serif, hint } = KINDS[kind]
  const both = { editable: !isShut, placeholderTextColor: look.inkFaint, selectionColor: look.amber }
  return (
    <>
      <TextInput
        {...both}
        aria-label="Title"
        defaultValue={begun.title}
        onChangeText={editor.typeTitle}
        maxLength={200}
        placeholder="Title, if it wants one"
        style={[face(look, 'bold', 23), styles.title, serif && serifTitle]}
      />
      <TextInput
        {...both}
        aria-label="Your piece"
        multiline
        scrollEnabled={false}
        defaultValue={begun.body}
        onChangeText={editor.typeBody}
        placeholder={hint}
        style={[
          face(look, 'regular', serif ? 18 : 16.5),
          styles.body,
          serif ? [serifFace, styles.serif] : styles.plain,
        ]}
      />
    </>
  )
}

/** A browser's field grows with its text only when it is told to. */
const grows = { fieldSizing: 'content' } as TextStyle

const styles = StyleSheet.create({
  title: { padding: 0, minHeight: 44 },
  body: { ...grows, minHeight: 320, padding: 0, paddingBottom: 40, textAlignVertical: 'top' },
  serif: { lineHeight: 31 },
  plain: { lineHeight: 27 },
})
