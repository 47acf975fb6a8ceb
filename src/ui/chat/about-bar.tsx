import { StyleSheet, View } from 'react-native'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { tap } from '@/ui/haptics'
import { Icon, type IconName } from '@/ui/icon'
import { Pressable } from '@/ui/pressable'

type Props = {
  icon?: IconName
  title: string
  line: string
  /** What the cross does. */
  close: string
  /** What the words are for is on its way: nothing could stop it. */
  isGoing?: boolean
  onClose: () => void
}

/** What the words in the field are about: a message that is answered or edited. */
export function AboutBar({ icon, title, line, close, isGoing, onClose }: Props) {
  const look = useNotebook()
  return (
    <View style={styles.about}>
      {icon ? (
        <Icon name={icon} size={18} color={look.amberText} />
      ) : (
        <View style={[styles.stripe, { backgroundColor: look.amber }]} />
      )}
      <View style={styles.words}>
        <Text numberOfLines={1} style={face(look, 'semibold', 13, { color: look.amberText })}>
          {title}
        </Text>
        <Text numberOfLines={1} style={face(look, 'regular', 14, { color: look.inkSoft })}>
          {line}
        </Text>
      </View>
      <Pressable
        role="button"
        aria-label={close}
        disabled={isGoing}
        hitSlop={8}
        onPress={() => {
          tap()
          onClose()
        }}
        style={({ pressed }) => [styles.close, pressed && styles.pressed, isGoing && styles.off]}
      >
        <Icon name="close" size={20} color={look.inkSoft} />
      </Pressable>
    </View>
  )
}

const styles = StyleSheet.create({
  about: { flexDirection: 'row', alignItems: 'center', gap: 10, paddingHorizontal: 6 },
  stripe: { width: 3, alignSelf: 'stretch', borderRadius: 2 },
  words: { flex: 1, gap: 1 },
  close: { width: 32, height: 32, alignItems: 'center', justifyContent: 'center', borderRadius: 16 },
  pressed: { opacity: 0.6 },
  off: { opacity: 0.5 },
})
