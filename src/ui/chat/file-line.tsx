import { StyleSheet, View } from 'react-native'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { Icon, type IconName } from '@/ui/icon'

/** A file in a bubble: its name, and below it what can be said of it. */
export function FileLine({ icon, name, words }: { icon: IconName; name: string; words: string }) {
  const look = useNotebook()
  return (
    <View style={styles.file}>
      <Icon name={icon} size={24} color={look.ink} />
      <View style={styles.words}>
        <Text numberOfLines={1} style={face(look, 'semibold', 14.5, { lineHeight: 20 })}>
          {name}
        </Text>
        <Text style={face(look, 'regular', 12, { color: look.inkSoft, lineHeight: 16 })}>{words}</Text>
      </View>
    </View>
  )
}

const styles = StyleSheet.create({
  file: { flexDirection: 'row', alignItems: 'center', gap: 10, minHeight: 44 },
  words: { flexShrink: 1 },
})
