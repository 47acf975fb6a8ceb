import { useIsFocused } from 'expo-router'
import { type ComponentRef, type ReactNode, useRef, useState } from 'react'
import { ScrollView, StyleSheet, View } from 'react-native'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { t } from '@/core/look/texts'
import { useFontScale } from '@/platform/text-size'
import { FieldsShut } from '@/ui/fields-shut'
import { KeyboardRoom } from '@/ui/keyboard-room'
import { OnSheet } from '@/ui/motion/bottom-sheet'
import { useOutOfReach } from '@/ui/motion/out-of-reach'
import { OverWindow } from '@/ui/motion/over-window'
import { SheetManners } from '@/ui/motion/sheet-manners'
import { PrintedButton } from '@/ui/notebook/printed-button'
import { QuietButton } from '@/ui/notebook/quiet-button'
import { Pressable } from '@/ui/pressable'
import { ErrorLine } from './words'

type Content = {
  title: string
  text?: string
  /** A field, or a few chips. */
  children?: ReactNode
  /** What went wrong, while the dialog stays open. */
  error?: string | null
  /** The way out; the only button where there is nothing to do. */
  cancel?: string
  action?: string
  onAction?: () => void
  /** For deleting, leaving and removing. */
  danger?: boolean
  busy?: boolean
  /** While what was filled in isn't enough. */
  disabled?: boolean
}

type Props = Content & {
  visible: boolean
  onClose: () => void
  /** A press beside the card doesn't end it. */
  firm?: boolean
}

/**
 * A question in the middle of the screen, which stays until its answer has been carried out: what is on its way can't be
 * cancelled any more.
 */
export function Dialog({ visible, onClose, firm, ...content }: Props) {
  const close = () => content.busy || onClose()
  return (
    <DialogWindow visible={visible} onClose={close} firm={firm || content.busy}>
      <Question {...content} onClose={close} />
    </DialogWindow>
  )
}

type WindowProps = Pick<Props, 'visible' | 'onClose' | 'firm'> & { children: ReactNode }

function DialogWindow({ visible, onClose, firm, children }: WindowProps) {
  const look = useNotebook()
  const { top, bottom } = useSafeAreaInsets()
  const panel = useRef<ComponentRef<typeof View>>(null)
  useOutOfReach(panel, !visible)
  const inView = useIsFocused()
  // What was asked last fades away with the card: the caller has often forgotten it by then.
  const [last, setLast] = useState(children)
  if (visible && last !== children) setLast(children)
  return (
    <OverWindow away={!inView} visible={visible} animationType="fade" onRequestClose={onClose}>
      {/* As long as the window stands: while it fades away it still holds the focus, which nobody could give back by then. */}
      <SheetManners panel={panel} up={visible && inView} onClose={onClose} />
      <OnSheet ground="card">
        <View style={[styles.window, { backgroundColor: look.scrim, paddingTop: top, paddingBottom: bottom }]}>
          <Pressable aria-hidden tabIndex={-1} disabled={firm} onPress={onClose} style={StyleSheet.absoluteFill} />
          <View style={styles.room}>
            <View
              ref={panel}
              tabIndex={-1}
              style={[styles.card, look.shadow, { backgroundColor: look.sheet, borderColor: look.line }]}
            >
              {visible ? children : last}
            </View>
          </View>
          <KeyboardRoom />
        </View>
      </OnSheet>
    </OverWindow>
  )
}

function Question({
  title,
  text,
  children,
  error,
  cancel = t('common.cancel'),
  action,
  onAction,
  danger,
  busy,
  disabled,
  onClose,
}: Content & { onClose: () => void }) {
  const look = useNotebook()
  const Main = danger ? QuietButton : PrintedButton
  // Side by side, and one above the other where large letters would break their words.
  const half = { flexGrow: 1, flexBasis: 112 * useFontScale() }
  return (
    <>
      <ScrollView style={styles.body} contentContainerStyle={styles.words} keyboardShouldPersistTaps="handled">
        <Text role="heading" aria-level={2} style={face(look, 'bold', 19, { lineHeight: 25 })}>
          {title}
        </Text>
        {!!text && <Text style={face(look, 'regular', 15, { color: look.inkSoft, lineHeight: 21 })}>{text}</Text>}
        <FieldsShut value={!!busy}>{children}</FieldsShut>
      </ScrollView>
      <ErrorLine text={error} />
      <View style={styles.buttons}>
        <QuietButton label={cancel} disabled={busy} onPress={onClose} style={half} />
        {action && onAction && (
          <Main
            label={action}
            onPress={onAction}
            {...(danger && { tone: 'danger' })}
            loading={busy}
            disabled={disabled}
            style={half}
          />
        )}
      </View>
    </>
  )
}

const styles = StyleSheet.create({
  window: { flex: 1 },
  room: { flex: 1, alignItems: 'center', justifyContent: 'center', padding: 24, pointerEvents: 'box-none' },
  card: {
    width: '100%',
    maxWidth: 400,
    maxHeight: '100%',
    gap: 12,
    padding: 20,
    borderWidth: 1,
    borderRadius: 20,
    outlineWidth: 0,
  },
  body: { flexGrow: 0, flexShrink: 1 },
  words: { gap: 8 },
  buttons: { flexDirection: 'row', flexWrap: 'wrap', gap: 10 },
})
