import { StyleSheet, useWindowDimensions } from 'react-native'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { t } from '@/core/look/texts'
import { useSidebar } from '@/core/sidebar'
import { useFontScale } from '@/platform/text-size'
import { tap } from '@/ui/haptics'
import { Icon, type IconName } from '@/ui/icon'
import { goBack } from '@/ui/screen/navigation'
import { PressDim } from './press-dim'

type SquareProps = {
  icon: IconName
  glyph: number
  label: string
  onPress: () => void
  scaleTo: number
  hitSlop: number
  words?: string
  disabled?: boolean
  /** What it opens is open; undefined for what is only pressed. */
  isOn?: boolean
}

function Square({ icon, glyph, label, onPress, scaleTo, hitSlop, words, disabled = false, isOn }: SquareProps) {
  const look = useNotebook()
  const colors = isOn
    ? { backgroundColor: look.ink, borderColor: look.ink }
    : { backgroundColor: look.sheet, borderColor: look.lineStrong }
  return (
    <PressDim
      scaleTo={scaleTo}
      shown={disabled ? 0.5 : 1}
      hitSlop={hitSlop}
      role="button"
      aria-label={label}
      aria-disabled={disabled}
      aria-selected={isOn}
      disabled={disabled}
      onPress={() => {
        tap()
        onPress()
      }}
      style={[styles.square, words && styles.wide, colors]}
    >
      <Icon name={icon} size={glyph} color={isOn ? look.page : look.ink} />
      {words && (
        <Text numberOfLines={1} style={face(look, 'semibold', 13.5)}>
          {words}
        </Text>
      )}
    </PressDim>
  )
}

/** Goes back in the router, or home where there is nothing to go back to, unless it is told what to do instead. */
export function BackButton({
  onPress = () => goBack('/'),
  label = t('common.back'),
}: {
  onPress?: () => void
  label?: string
}) {
  return <Square icon="chevron-back" glyph={20} label={label} onPress={onPress} scaleTo={0.92} hitSlop={10} />
}

/** Closes what covers the whole screen. */
export function CloseButton({ onPress }: { onPress: () => void }) {
  return <Square icon="close" glyph={20} label={t('common.close')} onPress={onPress} scaleTo={0.92} hitSlop={10} />
}

/** Opens the sidebar. */
export function MenuButton() {
  const { open } = useSidebar()
  return <Square icon="menu" glyph={20} label={t('common.openMenu')} onPress={open} scaleTo={0.92} hitSlop={10} />
}

type ActionProps = Pick<SquareProps, 'icon' | 'label' | 'disabled' | 'isOn' | 'onPress'> & {
  /** Where there is room for it. A text stands in its place. */
  showLabel?: boolean | string
}

/** So wide is a phone, at the usual text size, where a title and the words of an action stand side by side. */
const ROOMY = 350

export function HeaderAction({ icon, label, showLabel, disabled, isOn, onPress }: ActionProps) {
  const roomy = useWindowDimensions().width / useFontScale() > ROOMY
  return (
    <Square
      icon={icon}
      glyph={19}
      label={label}
      words={showLabel && roomy ? (showLabel === true ? label : showLabel) : undefined}
      disabled={disabled}
      isOn={isOn}
      onPress={onPress}
      scaleTo={0.94}
      hitSlop={8}
    />
  )
}

const styles = StyleSheet.create({
  square: {
    minWidth: 38,
    height: 38,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: 6,
    borderWidth: 1,
    borderRadius: 12,
  },
  wide: { paddingHorizontal: 12 },
})
