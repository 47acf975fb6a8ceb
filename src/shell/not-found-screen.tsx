import { Stack, useRouter } from 'expo-router'
import { StyleSheet, View } from 'react-native'
import { useTheme } from '@/core/look/theme'
import { EmptyState } from '@/ui/states'

/** Stands for every path that has no screen. */
export function NotFoundScreen() {
  const router = useRouter()
  const { bg } = useTheme()
  return (
    <View style={[styles.screen, { backgroundColor: bg }]}>
      <Stack.Screen options={{ title: 'Not found' }} />
      <EmptyState
        icon="compass-outline"
        title="This page isn't here"
        subtitle="It may have moved, or the link is old."
        action={{ label: 'Back to Today', onPress: () => router.replace('/') }}
      />
    </View>
  )
}

const styles = StyleSheet.create({ screen: { flex: 1, justifyContent: 'center' } })
