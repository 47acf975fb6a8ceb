import { usePathname } from 'expo-router'
import { type ComponentRef, type ReactNode, Suspense, useEffect, useRef, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { Drawer } from 'react-native-drawer-layout'
import { whenAtRest } from '@/core/data/at-rest'
import { lazy } from '@/core/lazy'
import { useNotebook } from '@/core/look/notebook'
import { t } from '@/core/look/texts'
import { useTheme } from '@/core/look/theme'
import { SidebarContext } from '@/core/sidebar'
import { besidePage, drawerStyle, useDrawerManners } from './drawer-manners'

const SidebarContent = lazy(() => import('./sidebar-content'))

/** The sidebar drawer around the tabs. Any change of screen closes it. */
export function SidebarHost({ children }: { children: ReactNode }) {
  const { card } = useTheme()
  const { scrim } = useNotebook()
  const path = usePathname()
  const [lastPath, setLastPath] = useState(path)
  const [isOpen, setOpen] = useState(false)
  const [opens, setOpens] = useState(0)
  const [filled, setFilled] = useState(false)

  if (path !== lastPath) {
    setLastPath(path)
    setOpen(false)
  }

  // Filled before it is opened, but never at the first screen's expense.
  useEffect(() => whenAtRest(() => setFilled(true)), [])

  const open = () => {
    if (isOpen) return
    setOpen(true)
    setOpens(opens + 1)
  }
  const close = () => setOpen(false)
  const page = useRef<ComponentRef<typeof View>>(null)
  const menu = useRef<ComponentRef<typeof View>>(null)
  useDrawerManners(isOpen, close, page, menu)

  return (
    <SidebarContext value={{ open, close, isOpen }}>
      <View style={[besidePage(isOpen), { backgroundColor: scrim }]} />
      <Drawer
        open={isOpen}
        onOpen={open}
        onClose={close}
        drawerType="front"
        drawerStyle={{ width: 300, backgroundColor: card, ...drawerStyle(isOpen) }}
        overlayStyle={{ backgroundColor: scrim }}
        overlayAccessibilityLabel={t('common.close')}
        renderDrawerContent={() => (
          <View ref={menu} tabIndex={-1} style={styles.menu}>
            {(filled || opens > 0) && (
              <Suspense fallback={null}>
                <SidebarContent onNavigate={close} opens={opens} />
              </Suspense>
            )}
          </View>
        )}
      >
        <View ref={page} style={styles.page}>
          {children}
        </View>
      </Drawer>
    </SidebarContext>
  )
}

const styles = StyleSheet.create({ page: { flex: 1 }, menu: { flex: 1, outlineWidth: 0 } })
