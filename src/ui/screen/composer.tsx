import type { ComponentProps, ReactNode } from 'react'
import { ActivityIndicator, StyleSheet, type TextInputKeyPressEvent, type TextStyle, View } from 'react-native'
import { face, useNotebook } from '@/core/look/notebook'
import { Text, TextInput } from '@/core/look/text'
import { hasMouse } from '@/platform/pointer'
import { useEndRoom } from '@/ui/bar-below'
import { bump, tap } from '@/ui/haptics'
import { Icon, type IconName } from '@/ui/icon'
import { PressDim } from '@/ui/notebook/press-dim'
import { ErrorLine } from './words'

type Props = {
  value: string
  onChangeText: (text: string) => void
  /** Says where the words go, also to a screen reader. */
  placeholder: string
  /** Says it in its place, where that is an example. */
  label?: string
  onSend: () => void
  sending?: boolean
  /** Whether there is something to send; else words are. */
  canSend?: boolean
  /** Where somebody writes with a keyboard of their own, Enter sends, and begins a new line only with Shift. */
  entersSend?: boolean
  /** Enter while words are on their way. */
  onEnterMeanwhile?: () => void
  maxLength?: number
  autoFocus?: boolean
  /** Lines above the field: to whom one answers, who reads it. */
  above?: ReactNode
  /** Lists among them, which scroll, give way to the field where a phone's keyboard leaves little room. */
  shrinks?: boolean
  error?: string | null
  /** Buttons before the field. */
  start?: ReactNode
  /** A button in the field, at its end. */
  within?: ReactNode
  /** Stands in for the send button, such as a microphone while nothing is written. */
  end?: ReactNode
  /** The send button held down. */
  onHoldSend?: () => void
  /** For whoever puts words in at the caret, or the caret into the field, or shuts it. */
  input?: Pick<ComponentProps<typeof TextInput>, 'ref' | 'selection' | 'onSelectionChange' | 'editable'>
}

const COMPOSING = 229
const FULL = "That's as long as a message can be. Check that its end is there."

/** The bar in which one writes to others. It is a page's `composer`, which rides on the keyboard. */
export function Composer({
  value,
  onChangeText,
  placeholder,
  label = placeholder,
  onSend,
  sending = false,
  canSend,
  entersSend = false,
  onEnterMeanwhile,
  maxLength,
  autoFocus,
  above,
  shrinks,
  error,
  start,
  within,
  end,
  onHoldSend,
  input,
}: Props) {
  const look = useNotebook()
  // A phone cuts what is pasted without a word, and one sign earlier rather than through an emoji.
  const isFull = maxLength !== undefined && value.length >= maxLength - 1
  const isOff = !(canSend ?? value.trim() !== '')
  const onKeyPress = (event: TextInputKeyPressEvent) => {
    const { key, shiftKey, isComposing, keyCode } = event.nativeEvent as unknown as KeyboardEvent
    // While several keys make one sign, Enter ends it. Some browsers tell that by the key's number alone.
    if (key !== 'Enter' || shiftKey || isComposing || keyCode === COMPOSING) return
    event.preventDefault()
    if (sending && !isOff && onEnterMeanwhile) return onEnterMeanwhile()
    if (sending || isOff) return
    tap()
    onSend()
  }
  return (
    <ComposerBar above={above} shrinks={shrinks} error={error ?? (isFull ? FULL : null)}>
      {start && <View style={styles.start}>{start}</View>}
      <View style={styles.room}>
        <TextInput
          {...input}
          multiline
          value={value}
          onChangeText={onChangeText}
          placeholder={placeholder}
          aria-label={label}
          maxLength={maxLength}
          autoFocus={autoFocus}
          onKeyPress={entersSend && hasMouse ? onKeyPress : undefined}
          placeholderTextColor={look.inkFaint}
          selectionColor={look.amber}
          style={[
            face(look, 'regular', 15.5),
            styles.field,
            !!within && styles.withButton,
            { backgroundColor: look.sheet, borderColor: look.lineStrong },
          ]}
        />
        {within && <View style={styles.within}>{within}</View>}
      </View>
      {end ?? <SendButton onPress={onSend} onHold={onHoldSend} busy={sending} disabled={isOff} />}
    </ComposerBar>
  )
}

type BarProps = Pick<Props, 'above' | 'shrinks' | 'error'> & { children: ReactNode }

/** The bar alone, for what stands there while nothing can be written. */
export function ComposerBar({ above, shrinks, error, children }: BarProps) {
  const look = useNotebook()
  const room = useEndRoom()
  return (
    <View
      {...keepsFocus}
      style={[
        styles.bar,
        shrinks && styles.shrinks,
        { backgroundColor: look.page, borderColor: look.line, paddingBottom: room + 8 },
      ]}
    >
      {above}
      {!!error && (
        <View style={styles.error}>
          <ErrorLine text={error} />
        </View>
      )}
      <View style={styles.row}>{children}</View>
    </View>
  )
}

type SendProps = {
  onPress: () => void
  onHold?: () => void
  busy?: boolean
  disabled?: boolean
  label?: string
  icon?: IconName
}

/** The round button with the arrow. */
export function SendButton({
  onPress,
  onHold,
  busy = false,
  disabled = false,
  label = 'Send',
  icon = 'arrow-up',
}: SendProps) {
  const look = useNotebook()
  const off = disabled && !busy
  return (
    <PressDim
      scaleTo={0.92}
      role="button"
      aria-label={label}
      aria-busy={busy}
      aria-disabled={disabled || busy}
      disabled={disabled || busy}
      hitSlop={4}
      onPress={() => {
        tap()
        onPress()
      }}
      delayLongPress={350}
      onLongPress={
        onHold &&
        (() => {
          bump()
          onHold()
        })
      }
      style={[styles.send, { backgroundColor: off ? look.raised : look.amber }]}
    >
      {busy ? (
        <ActivityIndicator size="small" color={look.amberInk} />
      ) : (
        <Icon name={icon} size={20} color={off ? look.inkFaint : look.amberInk} />
      )}
    </PressDim>
  )
}

type ButtonProps = { label: string; onPress: () => void } & ({ icon: IconName } | { sign: string })

/** A button beside the field, or in it. */
export function ComposerButton({ label, onPress, ...face }: ButtonProps) {
  const look = useNotebook()
  return (
    <PressDim
      scaleTo={0.92}
      role="button"
      aria-label={label}
      hitSlop={2}
      onPress={() => {
        tap()
        onPress()
      }}
      style={styles.button}
    >
      {'icon' in face ? (
        <Icon name={face.icon} size={24} color={look.inkSoft} />
      ) : (
        <Text style={[styles.sign, { color: look.inkSoft }]}>{face.sign}</Text>
      )}
    </PressDim>
  )
}

/** In a browser a press on a button takes the focus from the field, and the phone's keyboard goes down with each message. */
const keepsFocus = {
  onMouseDown: (event: MouseEvent) => {
    if (!(event.target as HTMLElement).closest('input, textarea')) event.preventDefault()
  },
} as object

/** A browser's field grows with its text only when it is told to. */
const grows = { fieldSizing: 'content' } as TextStyle

const styles = StyleSheet.create({
  shrinks: { flexShrink: 1 },
  bar: { gap: 8, paddingTop: 8, paddingHorizontal: 12, borderTopWidth: 1 },
  row: { flexDirection: 'row', alignItems: 'flex-end', gap: 8 },
  start: { minHeight: 42, flexDirection: 'row', alignItems: 'center', gap: 8 },
  // The line's own room is for forms.
  error: { marginVertical: -4 },
  room: { flex: 1, minWidth: 0 },
  within: { position: 'absolute', right: 2, bottom: 0 },
  withButton: { paddingRight: 42 },
  field: {
    ...grows,
    minWidth: 0,
    minHeight: 42,
    maxHeight: 132,
    paddingHorizontal: 14,
    paddingTop: 10,
    paddingBottom: 10,
    lineHeight: 20,
    borderWidth: 1,
    borderRadius: 21,
    textAlignVertical: 'center',
  },
  button: { width: 42, height: 42, alignItems: 'center', justifyContent: 'center', borderRadius: 21 },
  sign: { fontSize: 22, lineHeight: 28, fontWeight: '600' },
  send: { width: 42, height: 42, alignItems: 'center', justifyContent: 'center', borderRadius: 21 },
})
