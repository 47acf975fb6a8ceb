import type { ComponentProps } from 'react'
import { StyleSheet } from 'react-native'
import { face, useNotebook } from '@/core/notebook'
import { TextInput } from '@/core/text'

/** A text input without a label above it: the placeholder says what it is for, also to a screen reader. */
export function PaperInput({ style, placeholder, ...rest }: ComponentProps<typeof TextInput>) {
  const look = useNotebook()
  return (
    <TextInput
      aria-label={placeholder}
      placeholder={placeholder}
      placeholderTextColor={look.inkFaint}
      selectionColor={look.amber}
      {...rest}
      style={[
        face(look, 'regular', 15.5),
        styles.input,
        rest.multiline && styles.tall,
        { backgroundColor: look.page, borderColor: look.lineStrong },
        style,
      ]}
    />
  )
}

const styles = StyleSheet.create({
  input: { minHeight: 44, borderWidth: 1, borderRadius: 12, paddingHorizontal: 12, paddingVertical: 9 },
  tall: { minHeight: 72, lineHeight: 21, textAlignVertical: 'top' },
})
