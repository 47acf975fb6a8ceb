import { Stack } from 'expo-router'
import { StyleSheet } from 'react-native'
import { Page } from '@/ui/page'
import { goToTab } from '@/ui/screen/navigation'
import { EmptyState } from '@/ui/states'

/** Stands for every path that has no screen. */
export function NotFoundScreen() {
  return (
    <Page style={styles.centred}>
      <Stack.Screen options={{ title: 'Not found' }} />
      <EmptyState
        icon="compass-outline"
        title="This page isn't here"
        subtitle="It may have moved, or the link is old."
        action={{ label: 'Back to Today', onPress: () => goToTab('/') }}
      />
    </Page>
  )
}

const styles = StyleSheet.create({ centred: { flexGrow: 1, justifyContent: 'center' } })
