import { type BottomTabNavigationOptions, Tabs } from 'expo-router/js-tabs'
import { Easing } from 'react-native'
import { useReducedMotion } from 'react-native-reanimated'
import { useTheme } from '@/core/look/theme'
import { hasPath } from '@/core/paths'
import { QuickLogHost } from '@/features/today/quick-log/quick-log-host'
import { BarBelow } from '@/ui/bar-below'
import { tap } from '@/ui/haptics'
import { SidebarHost } from '../sidebar/sidebar-host'
import { NotebookTabBar, TAB_BAR } from './tab-bar'
import { TABS } from './tab-table'
import { useTab } from './use-tab'

/** The app's main screens as tabs, inside the sidebar drawer. */
export function TabLayout() {
  const { bg } = useTheme()
  const still = useReducedMotion()
  return (
    <SidebarHost>
      <Tabs
        backBehavior="history"
        tabBar={(props) => <NotebookTabBar {...props} />}
        screenListeners={{ tabPress: tap }}
        screenLayout={({ children }) => <BarBelow.Provider value={TAB_BAR}>{children}</BarBelow.Provider>}
        screenOptions={{ headerShown: false, sceneStyle: { backgroundColor: bg }, ...(still ? {} : crossFade) }}
      >
        {TABS.filter(({ path }) => hasPath(path)).map(({ name, title }) => (
          <Tabs.Screen key={name} name={name} options={{ title }} />
        ))}
      </Tabs>
      <QuickLog />
    </SidebarHost>
  )
}

/** A link or notification may open another tab below the sheet: it stays behind with its own. */
const QuickLog = () => <QuickLogHost key={useTab()} />

const crossFade: BottomTabNavigationOptions = {
  transitionSpec: { animation: 'timing', config: { duration: 200, easing: Easing.bezier(0.2, 0, 0, 1) } },
  sceneStyleInterpolator: ({ current: { progress } }) => ({
    sceneStyle: {
      opacity: progress.interpolate({ inputRange: [-1, 0, 1], outputRange: [0, 1, 0] }),
      transform: [{ translateX: progress.interpolate({ inputRange: [-1, 0, 1], outputRange: [-10, 0, 10] }) }],
    },
  }),
}
