import { StyleSheet, View } from 'react-native'
import { sizeWords } from '@/core/files/file-urls'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { Icon, type IconName } from '@/ui/icon'
import { useIsOpening } from './open-file'

type Props = {
  icon: IconName
  name: string
  /** Where it is stored, once it is. */
  path: string | null
  /** Where it is known. */
  bytes?: number | null
  /** What became of it, while it can't be opened. */
  words?: string
}

/** A file in a bubble: its name, and below it what can be said of it. */
export function FileLine({ icon, name, path, bytes, words }: Props) {
  const look = useNotebook()
  const isOpening = useIsOpening(path)
  return (
    <View style={styles.file}>
      <Icon name={icon} size={24} color={look.ink} />
      <View style={styles.words}>
        <Text numberOfLines={1} style={face(look, 'semibold', 14.5, { lineHeight: 20 })}>
          {name}
        </Text>
        <Text style={face(look, 'regular', 12, { color: look.inkSoft, lineHeight: 16 })}>
          {words ?? [bytes && sizeWords(bytes), isOpening ? 'Opening…' : 'Tap to open'].filter(Boolean).join(' · ')}
        </Text>
      </View>
    </View>
  )
}

const styles = StyleSheet.create({
  file: { flexDirection: 'row', alignItems: 'center', gap: 10, minHeight: 44 },
  words: { flexShrink: 1 },
})
