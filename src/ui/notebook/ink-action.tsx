import { StyleSheet } from 'react-native'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import type { Once } from '@/ui/double-taps'
import { tap } from '@/ui/haptics'
import { Icon, type IconName } from '@/ui/icon'
import { Pressable } from '@/ui/pressable'

type Props = Once & {
  label: string
  icon?: IconName
  /** For a screen reader, where the row doesn't say what the button is about: "Kept Read yesterday". */
  spoken?: string
  /** The minor one of two. */
  quiet?: boolean
  onPress: () => void
  busy?: boolean
  disabled?: boolean
}

/** The small button at the end of a row: "Join", "Open". */
export function InkAction({
  label,
  icon,
  spoken,
  quiet = false,
  onPress,
  busy = false,
  disabled = false,
  once,
}: Props) {
  const look = useNotebook()
  const off = busy || disabled
  const color = quiet ? look.inkSoft : look.amberText
  return (
    <Pressable
      role="button"
      aria-label={spoken}
      aria-busy={busy}
      aria-disabled={off}
      disabled={off}
      hitSlop={10}
      once={once}
      onPress={() => {
        tap()
        onPress()
      }}
      style={({ pressed }) => [
        styles.button,
        { borderColor: look.lineStrong },
        pressed && styles.pressed,
        off && styles.off,
      ]}
    >
      {icon && <Icon name={icon} size={14} color={color} />}
      <Text style={face(look, 'semibold', 13, { ...styles.label, color })}>{busy ? 'One moment' : label}</Text>
    </Pressable>
  )
}

const styles = StyleSheet.create({
  button: {
    maxWidth: '100%',
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: 5,
    paddingHorizontal: 12,
    paddingVertical: 7,
    borderWidth: 1,
    borderRadius: 12,
  },
  label: { flexShrink: 1, lineHeight: 17, textAlign: 'center' },
  pressed: { opacity: 0.7 },
  off: { opacity: 0.6 },
})
