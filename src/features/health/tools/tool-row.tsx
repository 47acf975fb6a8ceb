import { StyleSheet, View } from 'react-native'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import type { Once } from '@/ui/double-taps'
import { tap } from '@/ui/haptics'
import { Icon, type IconName } from '@/ui/icon'
import { InkAction } from '@/ui/notebook-kit'
import { Pressable } from '@/ui/pressable'
import { go, RowError } from '@/ui/screen-kit'

export const ROW = 52

type Props = {
  icon: IconName
  title: string
  /** How the tool stands. */
  state: string
  href: string
  /** What a tap does without opening the tool. */
  action?: Once & { label: string; busy: boolean; onPress: () => void }
  /** Why that tap failed. */
  error?: string | null
}

/** One tool of the card: how it stands, its page behind it, and its one tap. */
export function ToolRow({ icon, title, state, href, action, error = null }: Props) {
  const look = useNotebook()
  return (
    <>
      <View style={styles.row}>
        <Pressable
          role="button"
          aria-label={`Open ${title}, ${state}`}
          onPress={() => {
            tap()
            go(href)
          }}
          style={({ pressed }) => [styles.main, pressed && styles.pressed]}
        >
          <View style={[styles.icon, { backgroundColor: look.page, borderColor: look.line }]}>
            <Icon name={icon} size={17} color={look.inkSoft} />
          </View>
          <View style={styles.words}>
            <Text style={face(look, 'semibold', 14.5, { lineHeight: 19 })}>{title}</Text>
            <Text style={face(look, 'regular', 12.5, { color: look.inkSoft, lineHeight: 17 })}>{state}</Text>
          </View>
          {!action && <Icon name="chevron-forward" size={16} color={look.inkFaint} />}
        </Pressable>
        {action && (
          <View style={styles.action}>
            <InkAction {...action} spoken={`${title}: ${action.label}`} />
          </View>
        )}
      </View>
      <RowError text={error} />
    </>
  )
}

const styles = StyleSheet.create({
  row: { minHeight: ROW, flexDirection: 'row', alignItems: 'center', gap: 10 },
  main: { flex: 1, flexDirection: 'row', alignItems: 'center', gap: 11, paddingVertical: 7 },
  pressed: { opacity: 0.6 },
  icon: { width: 34, height: 34, borderWidth: 1, borderRadius: 10, alignItems: 'center', justifyContent: 'center' },
  words: { flex: 1 },
  // With large text its words go on two lines, and leave room for the tool's own.
  action: { maxWidth: '40%' },
})
