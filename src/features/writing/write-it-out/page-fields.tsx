/*
 * Draws the fields of a page and hands each change to the page object. Text flows one way: the
 * fields take their first value from the page and from then on only report to it. The field for a
 * name is there for an unsent letter alone.
 */
import { useState } from 'react'
import { StyleSheet, type TextStyle, View } from 'react-native'
import { face, useNotebook } from '@/core/look/notebook'
import { TextInput } from '@/core/look/text'
import { TextBox } from '@/ui/screen-kit'
import { serifFace } from '../look'
import { type PageWords, UNSENT_TO_MAX } from './page-words'

/** They keep their texts by themselves: a long page isn't drawn anew at each key. */
export function PageFields({ page }: { page: PageWords }) {
  const look = useNotebook()
  // Read once per mount, so the words must be in the page by then: the screen mounts this only in
  // the phase 'writing'. Coming back from choosing mounts it anew, with the newest words.
  const [begun] = useState(() => ({ to: page.to(), body: page.body() }))
  const unsent = page.mode === 'unsent'
  return (
    <View style={styles.fields}>
      {unsent && (
        <TextBox
          defaultValue={begun.to}
          onChangeText={page.typeTo}
          maxLength={UNSENT_TO_MAX}
          autoComplete="off"
          placeholder="To whom, if you like"
        />
      )}
      <TextInput
        autoFocus
        multiline
        scrollEnabled={false}
        aria-label={unsent ? 'Your letter' : 'Your words'}
        defaultValue={begun.body}
        onChangeText={page.typeBody}
        placeholder={unsent ? 'Dear…' : 'Anything at all…'}
        placeholderTextColor={look.inkFaint}
        selectionColor={look.amber}
        style={[face(look, 'regular', 18), serifFace, styles.body]}
      />
    </View>
  )
}

/** A browser's field grows with its text only when it is told to. */
const grows = { fieldSizing: 'content' } as TextStyle

const styles = StyleSheet.create({
  fields: { gap: 14 },
  body: { ...grows, minHeight: 320, padding: 0, paddingBottom: 40, lineHeight: 31, textAlignVertical: 'top' },
})
