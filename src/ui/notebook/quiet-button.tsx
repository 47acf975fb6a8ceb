import { ActivityIndicator, type StyleProp, StyleSheet, type ViewStyle } from 'react-native'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import type { Once } from '@/ui/double-taps'
import { tap } from '@/ui/haptics'
import { Icon, type IconName } from '@/ui/icon'
import { PressDim } from './press-dim'
import { SavingWord } from './saving-word'

type Props = Once & {
  label: string
  /** What a screen reader says in its place. */
  spoken?: string
  onPress: () => void
  /** "danger" is for removing and leaving. */
  tone?: 'plain' | 'danger'
  icon?: IconName
  loading?: boolean
  /** Reads "Saving" for as long. */
  saving?: boolean
  disabled?: boolean
  style?: StyleProp<ViewStyle>
}

/** The secondary action. */
export function QuietButton({
  label,
  spoken,
  onPress,
  tone = 'plain',
  icon,
  loading = false,
  saving = false,
  disabled = false,
  style,
  once,
}: Props) {
  const look = useNotebook()
  const danger = tone === 'danger'
  const busy = loading || saving
  const ink = danger ? look.danger : look.ink
  return (
    <PressDim
      scaleTo={0.97}
      shown={disabled && !loading ? 0.5 : 1}
      role="button"
      aria-label={saving ? 'Saving' : spoken}
      aria-busy={loading || saving}
      aria-disabled={loading || disabled}
      disabled={loading || disabled}
      hitSlop={{ top: 3, bottom: 3 }}
      once={once}
      onPress={() => {
        tap()
        onPress()
      }}
      style={[styles.face, { backgroundColor: look.sheet, borderColor: danger ? look.danger : look.lineStrong }, style]}
    >
      {icon && <Icon name={icon} size={16} color={ink} style={busy && styles.hidden} />}
      {/* While busy the words keep their room, so that nothing around the button jumps. */}
      <Text
        style={[
          face(look, 'semibold', 14, { ...styles.label, color: ink }),
          icon && styles.beside,
          busy && styles.hidden,
        ]}
      >
        {label}
      </Text>
      {saving && <SavingWord style={face(look, 'semibold', 14, { color: ink, lineHeight: 18 })} />}
      {loading && <ActivityIndicator size="small" color={ink} style={StyleSheet.absoluteFill} />}
    </PressDim>
  )
}

const styles = StyleSheet.create({
  face: {
    maxWidth: '100%',
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: 7,
    paddingHorizontal: 16,
    paddingVertical: 10,
    borderWidth: 1,
    borderRadius: 12,
  },
  hidden: { opacity: 0 },
  label: { flexShrink: 1, lineHeight: 18, textAlign: 'center' },
  // Words on two lines are as wide as the button: centred, they would stand far from their icon.
  beside: { textAlign: 'left' },
})
