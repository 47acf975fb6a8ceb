import { type ComponentProps, useState } from 'react'
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native'
import { face, kicker, useNotebook } from '@/core/notebook'
import { Text, TextInput } from '@/core/text'

type Props = Omit<ComponentProps<typeof TextInput>, 'style'> & {
  label: string
  hint?: string
  /** For the outer column, never the input. */
  style?: StyleProp<ViewStyle>
}

/** A labelled text input; whatever else it is given is the input's. */
export function Field({ label, hint, style, onFocus, onBlur, ...input }: Props) {
  const look = useNotebook()
  const [focused, setFocused] = useState(false)
  return (
    <View style={[styles.column, style]}>
      <Text style={[kicker(look), styles.label]}>{label}</Text>
      <TextInput
        aria-label={label}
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
          styles.input,
          input.multiline && styles.tall,
          { backgroundColor: look.sheet, borderColor: focused ? look.inkSoft : look.lineStrong },
        ]}
      />
      {!!hint && <Text style={face(look, 'regular', 12, { ...styles.hint, color: look.inkFaint })}>{hint}</Text>}
    </View>
  )
}

const styles = StyleSheet.create({
  column: { marginBottom: 14 },
  label: { marginBottom: 6 },
  input: {
    borderWidth: 1,
    borderRadius: 12,
    paddingHorizontal: 12,
    paddingVertical: 9,
    textAlignVertical: 'center',
  },
  tall: { paddingVertical: 10, minHeight: 72, textAlignVertical: 'top' },
  hint: { marginTop: 5, lineHeight: 16 },
})
