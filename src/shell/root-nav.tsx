import { Stack } from 'expo-router'
import { useEffect } from 'react'
import { StyleSheet, View } from 'react-native'
import { useTheme } from '@/core/look/theme'
import { useSession } from '@/core/session/session'
import { hideSplash } from '@/platform/splash'
import { LaunchCurtain } from '@/ui/motion/launch-curtain'
import { isPreview } from './preview'
import { rootScreens } from './route-files'
import { useFontsReady } from './use-fonts-ready'
import { useNoticeTaps } from './use-notice-taps'
import { usePerson } from './use-person'
import { useSignInLinks } from './use-sign-in-links'

/** The root stack under the launch curtain, and what runs for as long as the app does. */
export function RootNav() {
  const { session, loading } = useSession()
  const fontsReady = useFontsReady()
  const linkDone = useSignInLinks()
  const ready = !loading && fontsReady && linkDone

  useEffect(() => {
    if (!ready) return
    hideSplash()
    // The journeys begin here.
    performance.mark('usable')
  }, [ready])
  usePerson(session?.user.id ?? '', ready)
  useNoticeTaps(!loading)

  return (
    <View style={styles.fill}>
      {/* Until the stored session is read nobody knows which screen is the right one. */}
      {!loading && <RootStack signedIn={session !== null} />}
      <LaunchCurtain ready={ready} />
    </View>
  )
}

const OPEN_SCREENS = ['login', 'gallery', 'join/[code]', 'health/why']

/** Without a session nearly every road leads to the sign-in screen, and with one none does. */
function RootStack({ signedIn }: { signedIn: boolean }) {
  const { bg } = useTheme()
  const screenOptions = {
    headerShown: false,
    animation: 'slide_from_right',
    contentStyle: { backgroundColor: bg },
  } as const
  return (
    <Stack screenOptions={screenOptions}>
      <Stack.Protected guard={signedIn} redirectTo="login">
        {rootScreens
          .filter((name) => !OPEN_SCREENS.includes(name))
          .map((name) => (
            <Stack.Screen key={name} name={name} options={name === 'diary' ? fromBelow : undefined} />
          ))}
      </Stack.Protected>
      <Stack.Protected guard={!signedIn} redirectTo="(tabs)">
        <Stack.Screen name="login" />
      </Stack.Protected>
      <Stack.Protected guard={isPreview} redirectTo="+not-found">
        <Stack.Screen name="gallery" />
      </Stack.Protected>
      {/* It tells whoever opens an invitation signed out to sign in first. */}
      <Stack.Screen name="join/[code]" />
      {/* Health Connect leads there, whoever asks it why the app reads health data. */}
      <Stack.Screen name="health/why" />
    </Stack>
  )
}

const fromBelow = { presentation: 'modal', animation: 'slide_from_bottom' } as const

const styles = StyleSheet.create({ fill: { flex: 1 } })
