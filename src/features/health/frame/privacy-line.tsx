import { StyleSheet, View } from 'react-native'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { Icon } from '@/ui/icon'

/** Says at the top of a page who can see what stands on it. */
export function PrivacyLine({ text }: { text: string }) {
  const look = useNotebook()
  return (
    <View style={styles.privacy}>
      <Icon name="lock-closed-outline" size={13} color={look.inkFaint} />
      <Text style={face(look, 'regular', 12.5, { ...styles.words, color: look.inkSoft })}>{text}</Text>
    </View>
  )
}

const styles = StyleSheet.create({
  privacy: { flexDirection: 'row', gap: 6, marginBottom: 14 },
  words: { flex: 1, lineHeight: 17, marginTop: -2 },
})
