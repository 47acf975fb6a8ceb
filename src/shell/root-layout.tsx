import { StatusBar, StyleSheet } from 'react-native'
import { SafeAreaProvider } from 'react-native-safe-area-context'
import { ThemeProvider, useThemeMode } from '@/core/look/theme'
import { SessionProvider } from '@/core/session/session'
import { KeyboardWatch } from '@/platform/keyboard'
import { showNoticesWhileOpen } from '@/platform/notifications'
import { holdSplash } from '@/platform/splash'
import { KeptHost } from '@/ui/motion/moments'
import { ToastHost } from '@/ui/motion/toast'
import { GestureRoot } from './gesture-root'
import { RootNav } from './root-nav'
import { UpdateBanner } from './update-banner'

showNoticesWhileOpen()
holdSplash()

export function RootLayout() {
  return (
    <GestureRoot style={styles.fill}>
      <SafeAreaProvider>
        <KeyboardWatch>
          <ThemeProvider>
            <SessionProvider>
              <ThemedChrome />
              <RootNav />
              <UpdateBanner />
              <KeptHost />
              <ToastHost />
            </SessionProvider>
          </ThemeProvider>
        </KeyboardWatch>
      </SafeAreaProvider>
    </GestureRoot>
  )
}

function ThemedChrome() {
  const { isDark } = useThemeMode()
  return <StatusBar barStyle={isDark ? 'light-content' : 'dark-content'} />
}

const styles = StyleSheet.create({ fill: { flex: 1 } })
