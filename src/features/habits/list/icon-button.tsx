import type { ComponentRef, Ref } from 'react'
import { StyleSheet, type View } from 'react-native'
import { useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import type { Once } from '@/ui/double-taps'
import { Icon, type IconName } from '@/ui/icon'
import { PressableScale } from '@/ui/motion/press'

type Props = Once & {
  icon: IconName
  onPress: () => void
  disabled?: boolean
  /** Shown beside the icon. */
  label?: string
  /** What a screen reader says, where the label alone doesn't tell which thing is meant. */
  a11y?: string
  ref?: Ref<ComponentRef<typeof View>>
}

/** A small button of a habit's bar. */
export function IconButton({ icon, onPress, disabled = false, label, a11y, ref, once }: Props) {
  const look = useNotebook()
  return (
    <PressableScale
      once={once}
      ref={ref}
      scaleTo={0.9}
      hitSlop={6}
      role="button"
      aria-label={a11y ?? label}
      aria-disabled={disabled}
      disabled={disabled}
      onPress={onPress}
      style={[styles.button, { borderColor: look.line, opacity: disabled ? 0.35 : 1 }]}
    >
      <Icon name={icon} size={16} color={look.inkSoft} />
      {!!label && <Text style={[styles.label, { color: look.inkSoft }]}>{label}</Text>}
    </PressableScale>
  )
}

const styles = StyleSheet.create({
  button: {
    minWidth: 36,
    minHeight: 32,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: 5,
    paddingHorizontal: 9,
    borderWidth: 1,
    borderRadius: 10,
  },
  label: { fontSize: 13, lineHeight: 17, fontWeight: '600' },
})
