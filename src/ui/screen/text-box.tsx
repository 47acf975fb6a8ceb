import { type ComponentProps, useContext, useState } from 'react'
import { StyleSheet, type TextStyle } from 'react-native'
import { face, type NotebookLook, useNotebook } from '@/core/look/notebook'
import { TextInput } from '@/core/look/text'
import { FieldsShut } from '@/ui/fields-shut'
import { useGround } from '@/ui/ground'

/** An example of a number must not look like an entry: an empty field writes it smaller and lighter. */
export const exampleFace = (look: NotebookLook): TextStyle => face(look, 'regular', 13)
export const exampleInk = (look: NotebookLook) => `${look.inkFaint}B3`

const NUMERIC = ['decimal-pad', 'number-pad', 'numeric']

/** A box to write in. Where no label says what it is for, its placeholder does, also to a screen reader. */
export function TextBox({ style, onFocus, onBlur, ...input }: ComponentProps<typeof TextInput>) {
  const look = useNotebook()
  const ground = useGround()
  const shut = useContext(FieldsShut)
  const takesNext = !input.multiline && input.onSubmitEditing !== undefined
  const isShut = takesNext ? shut === true : shut !== false
  const [focused, setFocused] = useState(false)
  const { value, placeholder = '', keyboardType = '' } = input
  const isExample = value === '' && /^\d/.test(placeholder) && NUMERIC.includes(keyboardType)
  return (
    <TextInput
      aria-label={input.placeholder}
      placeholderTextColor={isExample ? exampleInk(look) : look.inkFaint}
      selectionColor={look.amber}
      hitSlop={3}
      {...input}
      editable={!isShut && input.editable}
      onFocus={(event) => {
        setFocused(true)
        onFocus?.(event)
      }}
      onBlur={(event) => {
        setFocused(false)
        onBlur?.(event)
      }}
      style={[
        isExample ? exampleFace(look) : face(look, 'regular', 15.5),
        styles.box,
        input.multiline && [styles.tall, grows],
        {
          backgroundColor: ground === 'card' ? look.page : look.sheet,
          borderColor: focused ? look.inkSoft : look.lineStrong,
        },
        style,
      ]}
    />
  )
}

/** A browser's box grows with its text only when it is told to; a phone's does by itself. */
const grows = { fieldSizing: 'content' } as TextStyle

const styles = StyleSheet.create({
  // As high empty as filled, whatever the size of its letters.
  box: {
    minHeight: 40,
    borderWidth: 1,
    borderRadius: 12,
    paddingHorizontal: 12,
    paddingVertical: 9,
    textAlignVertical: 'center',
  },
  tall: { paddingVertical: 10, minHeight: 72, lineHeight: 21, textAlignVertical: 'top' },
})
