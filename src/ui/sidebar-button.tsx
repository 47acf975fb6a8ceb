import { StyleSheet } from 'react-native'
import { useT } from '@/core/look/texts'
import { useTheme } from '@/core/look/theme'
import { useSidebar } from '@/core/sidebar'
import { tap } from './haptics'
import { Icon } from './icon'
import { PressableScale } from './motion/press'

/** Opens the sidebar from the tabs that are drawn on the palette. */
export function SidebarButton() {
  const { open } = useSidebar()
  const palette = useTheme()
  const t = useT()
  return (
    <PressableScale
      scaleTo={0.9}
      hitSlop={10}
      aria-label={t('sidebar.menu')}
      onPress={() => {
        tap()
        open()
      }}
      style={[styles.square, { backgroundColor: palette.card, borderColor: palette.borderStrong }]}
    >
      <Icon name="menu" size={20} color={palette.ink} />
    </PressableScale>
  )
}

const styles = StyleSheet.create({
  square: { width: 38, height: 38, borderWidth: 1, borderRadius: 12, alignItems: 'center', justifyContent: 'center' },
})
