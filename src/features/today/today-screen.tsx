import { StyleSheet, View } from 'react-native'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import { backend } from '@/core/backend'
import { face, useNotebook } from '@/core/notebook'
import { useUserId } from '@/core/session'
import { Text } from '@/core/text'
import { useLoad } from '@/core/use-load'
import { useNow } from '@/core/use-today'
import { MenuButton } from '@/ui/notebook/header-buttons'
import { Highlighted } from '@/ui/notebook/highlighted'
import { firstNameOf, greetingAt } from './greeting-rules'

/** The signed-in person's home. */
export function Today() {
  const userId = useUserId()
  const look = useNotebook()
  const insets = useSafeAreaInsets()
  const hour = new Date(useNow()).getHours()
  const name = useLoad(userId ? `first-name:${userId}` : null, () => loadFirstName(userId))

  return (
    <View style={[styles.screen, { backgroundColor: look.page, paddingTop: insets.top + 12 }]}>
      <View style={styles.head}>
        <MenuButton />
        <View style={styles.words}>
          <Text role="heading" aria-level={1} numberOfLines={1} style={face(look, 'bold', 27, styles.greeting)}>
            {greetingAt(hour)},
          </Text>
          {name.data !== null && <Highlighted text={name.data} size={27} />}
        </View>
      </View>
    </View>
  )
}

async function loadFirstName(userId: string): Promise<string> {
  const { data, error } = await backend.from('users').select('display_name').eq('id', userId).maybeSingle()
  if (error) throw error
  return firstNameOf(data?.display_name)
}

const styles = StyleSheet.create({
  screen: { flex: 1, paddingHorizontal: 18 },
  head: { flexDirection: 'row', alignItems: 'flex-start', gap: 14 },
  words: { flex: 1 },
  greeting: { letterSpacing: -0.6 },
})
