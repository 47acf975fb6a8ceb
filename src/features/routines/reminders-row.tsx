import { StyleSheet, View } from 'react-native'
import { ask } from '@/core/data/answer'
import { backend } from '@/core/data/backend'
import { useLoad } from '@/core/data/use-load'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { hasPath } from '@/core/paths'
import { tap } from '@/ui/haptics'
import { Icon } from '@/ui/icon'
import { Rule } from '@/ui/notebook-kit'
import { Pressable } from '@/ui/pressable'
import { go } from '@/ui/screen-kit'

/** Leads from the notification settings to the routines, which have their reminders themselves. */
export function RoutineRemindersRow({ uid }: { uid: string }) {
  const look = useNotebook()
  const routines = useLoad(
    uid && `has-routines:${uid}`,
    () => ask(backend.from('routines').select('id').eq('user_id', uid).limit(1)),
    [],
    'has-routines',
  )
  if (!routines.data || !hasPath('/routine')) return null
  return (
    <>
      <Rule />
      <Pressable
        role="link"
        onPress={() => {
          tap()
          go('/routine')
        }}
        style={({ pressed }) => [styles.row, pressed && styles.pressed]}
      >
        <View style={styles.words}>
          <Text style={face(look, 'semibold', 15, { lineHeight: 21 })}>Routine reminders</Text>
          <Text style={face(look, 'regular', 13.5, { lineHeight: 19, color: look.inkSoft })}>Set on each routine.</Text>
        </View>
        <Icon name="chevron-forward" size={17} color={look.inkFaint} />
      </Pressable>
    </>
  )
}

const styles = StyleSheet.create({
  row: { minHeight: 44, flexDirection: 'row', alignItems: 'center', gap: 12 },
  words: { flex: 1 },
  pressed: { opacity: 0.6 },
})
