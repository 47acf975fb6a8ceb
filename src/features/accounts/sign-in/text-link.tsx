import { StyleSheet } from 'react-native'
import { useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { tap } from '@/ui/haptics'
import { Pressable } from '@/ui/pressable'

type Props = { text?: string; strong: string; onPress: () => void }

/** A line that can be pressed: what it is about, then what it does. */
export function TextLink({ text, strong, onPress }: Props) {
  const look = useNotebook()
  return (
    <Pressable
      role="button"
      onPress={() => {
        tap()
        onPress()
      }}
      style={({ pressed }) => [styles.line, pressed && styles.pressed]}
    >
      <Text style={[styles.text, { color: look.inkSoft }]}>
        {text && `${text} `}
        <Text style={[styles.text, styles.strong, { color: look.amberText }]}>{strong}</Text>
      </Text>
    </Pressable>
  )
}

const styles = StyleSheet.create({
  line: { minHeight: 44, alignItems: 'center', justifyContent: 'center', alignSelf: 'center', paddingHorizontal: 12 },
  pressed: { opacity: 0.6 },
  text: { fontSize: 14, lineHeight: 20, textAlign: 'center' },
  strong: { fontWeight: '700' },
})
