import { type ComponentProps, useState } from 'react'
import { StyleSheet } from 'react-native'
import { face, useNotebook } from '@/core/look/notebook'
import { TextInput } from '@/core/look/text'
import { useGround } from '@/ui/ground'

/** A box to write in. Where no label says what it is for, its placeholder does, also to a screen reader. */
export function TextBox({ style, onFocus, onBlur, ...input }: ComponentProps<typeof TextInput>) {
  const look = useNotebook()
  const ground = useGround()
  const [focused, setFocused] = useState(false)
  return (
    <TextInput
      aria-label={input.placeholder}
      placeholderTextColor={look.inkFaint}
      selectionColor={look.amber}
      hitSlop={3}
      {...input}
      onFocus={(event) => {
        setFocused(true)
        onFocus?.(event)
      }}
      onBlur={(event) => {
        setFocused(false)
        onBlur?.(event)
      }}
      style={[
        face(look, 'regular', 15.5),
        styles.box,
        input.multiline && styles.tall,
        {
          backgroundColor: ground === 'card' ? look.page : look.sheet,
          borderColor: focused ? look.inkSoft : look.lineStrong,
        },
        style,
      ]}
    />
  )
}

const styles = StyleSheet.create({
  box: { borderWidth: 1, borderRadius: 12, paddingHorizontal: 12, paddingVertical: 9, textAlignVertical: 'center' },
  tall: { paddingVertical: 10, minHeight: 72, lineHeight: 21, textAlignVertical: 'top' },
})
