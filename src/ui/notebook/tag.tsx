import { StyleSheet } from 'react-native'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'

/** One word beside a name that says what it is: "BOT". */
export function Tag({ text }: { text: string }) {
  const look = useNotebook()
  return (
    <Text style={[face(look, 'bold', 10, { color: look.inkSoft }), styles.tag, { borderColor: look.lineStrong }]}>
      {text}
    </Text>
  )
}

const styles = StyleSheet.create({
  tag: { flexShrink: 0, paddingHorizontal: 5, paddingVertical: 1, borderWidth: 1, borderRadius: 5, letterSpacing: 0.4 },
})
