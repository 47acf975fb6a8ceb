import { type ComponentProps, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { capitals, useNotebook } from '@/core/look/notebook'
import { Text, TextInput } from '@/core/look/text'
import { useT } from '@/core/look/texts'
import type { SignIn } from './use-sign-in'

type FieldProps = ComponentProps<typeof TextInput> & { label: string }

export function Field({ label, style, ...rest }: FieldProps) {
  const look = useNotebook()
  const [focused, setFocused] = useState(false)
  return (
    <View style={styles.field}>
      <Text aria-hidden style={[styles.label, { color: look.inkFaint }]}>
        {label}
      </Text>
      <TextInput
        {...rest}
        aria-label={label}
        onFocus={() => setFocused(true)}
        onBlur={() => setFocused(false)}
        placeholderTextColor={look.inkFaint}
        selectionColor={look.amber}
        style={[
          styles.input,
          {
            color: look.ink,
            backgroundColor: look.page,
            borderColor: focused ? look.inkSoft : look.lineStrong,
          },
          style,
        ]}
      />
    </View>
  )
}

export function EmailField({ signIn, onSubmit }: { signIn: SignIn; onSubmit: () => void }) {
  const t = useT()
  return (
    <Field
      label={t('login.email')}
      value={signIn.email}
      editable={signIn.busy === null}
      onChangeText={signIn.setEmail}
      onSubmitEditing={onSubmit}
      submitBehavior="submit"
      placeholder="you@example.com"
      inputMode="email"
      autoCapitalize="none"
      autoCorrect={false}
      autoComplete="email"
    />
  )
}

const styles = StyleSheet.create({
  field: { gap: 6 },
  label: { fontSize: 11, lineHeight: 15, fontWeight: '600', letterSpacing: 1.2, textTransform: capitals },
  input: {
    minHeight: 48,
    paddingHorizontal: 14,
    paddingVertical: 12,
    borderWidth: 1,
    borderRadius: 12,
    fontSize: 16,
    lineHeight: 21,
  },
})
