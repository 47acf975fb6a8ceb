import { type ComponentProps, type ComponentRef, type ReactNode, useEffect, useRef, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { face, kicker, useNotebook } from '@/core/look/notebook'
import { Text, TextInput } from '@/core/look/text'
import { useT } from '@/core/look/texts'
import { DUR } from '@/ui/motion/tokens'
import { Card } from '@/ui/notebook-kit'
import type { HandleStatus } from './onboarding-rules'

type Props = Omit<ComponentProps<typeof TextInput>, 'style'> & {
  label: string
  /** At the label's right end. */
  status?: ReactNode
  before?: string
  hint?: string
  refused?: boolean
}

/** A card with one field to write the answer in. */
export function AnswerField({ label, status, before, hint, refused = false, autoFocus, ...input }: Props) {
  const look = useNotebook()
  const [focused, setFocused] = useState(false)
  const field = useRef<ComponentRef<typeof TextInput>>(null)

  // Once the step has come in: the question is seen before the keyboard, and a browser focuses nothing that moves.
  useEffect(() => {
    if (!autoFocus) return
    const timer = setTimeout(() => field.current?.focus(), DUR.calm)
    return () => clearTimeout(timer)
  }, [autoFocus])

  const border = refused ? look.danger : focused ? look.inkSoft : look.lineStrong
  return (
    <Card>
      <View style={styles.head}>
        <Text aria-hidden style={kicker(look)}>
          {label}
        </Text>
        {status}
      </View>
      <View style={[styles.field, { backgroundColor: look.page, borderColor: border }]}>
        {before && (
          <Text aria-hidden style={face(look, 'medium', 17, { color: look.inkSoft })}>
            {before}
          </Text>
        )}
        <TextInput
          ref={field}
          aria-label={label}
          placeholderTextColor={look.inkFaint}
          selectionColor={look.amber}
          {...input}
          onFocus={() => setFocused(true)}
          onBlur={() => setFocused(false)}
          style={[face(look, 'medium', 17), styles.input, input.multiline && styles.tall]}
        />
      </View>
      {!!hint && <Text style={face(look, 'regular', 13, { ...styles.hint, color: look.inkSoft })}>{hint}</Text>}
    </Card>
  )
}

const WORDS = { checking: 'onb.handle.checking', unsure: 'onb.handle.unsure', taken: 'onb.handle.taken' }

/** Says of a username whether it can be had. */
export function HandleWord({ status }: { status: HandleStatus }) {
  const look = useNotebook()
  const t = useT()
  const color = { idle: '', checking: look.inkSoft, unsure: look.inkSoft, available: look.green, taken: look.danger }
  return (
    <Text aria-live="polite" style={face(look, 'semibold', 13, { color: color[status], lineHeight: 15 })}>
      {status === 'idle' ? '' : t(status === 'available' ? 'onb.handle.available' : WORDS[status])}
    </Text>
  )
}

const styles = StyleSheet.create({
  head: { flexDirection: 'row', alignItems: 'center', justifyContent: 'space-between', gap: 12 },
  field: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 4,
    marginTop: 8,
    paddingHorizontal: 14,
    borderWidth: 1,
    borderRadius: 12,
  },
  input: { flex: 1, minWidth: 0, minHeight: 48, paddingVertical: 10, paddingHorizontal: 0 },
  tall: { minHeight: 84, lineHeight: 23, textAlignVertical: 'top' },
  hint: { marginTop: 8, lineHeight: 18 },
})
