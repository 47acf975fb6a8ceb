import type { ComponentProps } from 'react'
import { type StyleProp, StyleSheet, type ViewStyle } from 'react-native'
import { face, kicker, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { Gliding } from '@/ui/motion/gliding'
import { TextBox } from './text-box'

type Props = Omit<ComponentProps<typeof TextBox>, 'style'> & {
  label: string
  hint?: string
  /** For the outer column, never the input. */
  style?: StyleProp<ViewStyle>
}

/** A labelled text input; whatever else it is given is the input's. */
export function Field({ label, hint, style, ...input }: Props) {
  const look = useNotebook()
  return (
    <Gliding style={[styles.column, style]}>
      {/* The input says it. */}
      <Text aria-hidden style={[kicker(look), styles.label]}>
        {label}
      </Text>
      <TextBox aria-label={label} {...input} />
      {!!hint && <Text style={face(look, 'regular', 12, { ...styles.hint, color: look.inkSoft })}>{hint}</Text>}
    </Gliding>
  )
}

const styles = StyleSheet.create({
  column: { marginBottom: 14 },
  label: { marginBottom: 6 },
  hint: { marginTop: 5, lineHeight: 16 },
})
