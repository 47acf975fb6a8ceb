import { StyleSheet, View } from 'react-native'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { Pressable } from '@/ui/pressable'

type Props = {
  text: string
  label?: string
  /** For a screen reader, where more than one thing can be taken back. */
  spoken?: string
  /** Null when it can't be taken back. */
  onUndo: (() => void) | null
  disabled?: boolean
}

/** Says what was just done, with the way back. It stays, where a toast would go. */
export function UndoLine({ text, label = 'Undo', spoken, onUndo, disabled = false }: Props) {
  const look = useNotebook()
  return (
    <View aria-live="polite" style={[styles.line, { backgroundColor: look.raised }]}>
      <Text style={face(look, 'medium', 14, { flex: 1, lineHeight: 20 })}>{text}</Text>
      {onUndo && (
        <Pressable
          role="button"
          aria-label={spoken}
          aria-disabled={disabled}
          disabled={disabled}
          hitSlop={13}
          onPress={onUndo}
        >
          <Text style={face(look, 'semibold', 13.5, { lineHeight: 18, color: look.amberText })}>{label}</Text>
        </Pressable>
      )}
    </View>
  )
}

const styles = StyleSheet.create({
  line: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 14,
    paddingHorizontal: 14,
    paddingVertical: 11,
    borderRadius: 12,
  },
})
