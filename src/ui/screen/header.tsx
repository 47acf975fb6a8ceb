import type { ReactNode } from 'react'
import { StyleSheet } from 'react-native'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { tap } from '@/ui/haptics'
import { Icon, type IconName } from '@/ui/icon'
import { PageHeader } from '@/ui/notebook/page-header'
import { Pressable } from '@/ui/pressable'
import { goBack } from './navigation'

type HeaderProps = {
  title: string
  /** A line above the title. */
  over?: string
  /** Usually a `HeaderButton`. */
  right?: ReactNode
  onBack?: () => void
}

export function ScreenHeader({ title, over, right, onBack = () => goBack() }: HeaderProps) {
  return <PageHeader title={title} eyebrow={over} right={right} onBack={onBack} />
}

type ButtonProps = { label: string; icon?: IconName; onPress: () => void }

export function HeaderButton({ label, icon, onPress }: ButtonProps) {
  const look = useNotebook()
  return (
    <Pressable
      role="button"
      hitSlop={8}
      onPress={() => {
        tap()
        onPress()
      }}
      style={({ pressed }) => [
        styles.button,
        { backgroundColor: look.sheet, borderColor: look.lineStrong },
        pressed && styles.pressed,
      ]}
    >
      {icon && <Icon name={icon} size={17} color={look.ink} />}
      <Text numberOfLines={1} style={face(look, 'semibold', 14)}>
        {label}
      </Text>
    </Pressable>
  )
}

const styles = StyleSheet.create({
  button: {
    height: 38,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: 5,
    paddingHorizontal: 14,
    borderWidth: 1,
    borderRadius: 12,
  },
  pressed: { opacity: 0.7 },
})
