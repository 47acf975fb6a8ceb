import { Image } from 'expo-image'
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { select } from '@/ui/haptics'
import { Icon } from '@/ui/icon'
import { Pressable } from '@/ui/pressable'
import { Dialog } from '@/ui/screen-kit'

type Props = {
  /** The photo that was picked; null keeps it closed. */
  uri: string | null
  onClose: () => void
  onSend: (uri: string, viewOnce: boolean) => void
}

/** Shows a photo once more before others have it. */
export function PhotoPreview({ uri, onClose, onSend }: Props) {
  const [viewOnce, setViewOnce] = useState(false)
  const [last, setLast] = useState(uri)
  if (last !== uri) {
    setLast(uri)
    if (uri) setViewOnce(false)
  }
  return (
    <Dialog
      firm
      visible={uri !== null}
      title="Send this photo?"
      action="Send"
      onAction={() => uri && onSend(uri, viewOnce)}
      onClose={onClose}
    >
      {uri && <Image source={{ uri }} contentFit="cover" accessibilityLabel="The photo" style={styles.photo} />}
      <ViewOnceRow value={viewOnce} onChange={setViewOnce} />
    </Dialog>
  )
}

function ViewOnceRow({ value, onChange }: { value: boolean; onChange: (value: boolean) => void }) {
  const look = useNotebook()
  return (
    <Pressable
      role="switch"
      aria-label="View once"
      accessibilityHint="They can open it a single time, then it's gone for good."
      aria-checked={value}
      onPress={() => {
        select()
        onChange(!value)
      }}
      style={styles.row}
    >
      <Icon
        name={value ? 'checkmark-circle' : 'ellipse-outline'}
        size={24}
        color={value ? look.amber : look.inkFaint}
      />
      <View style={styles.words}>
        <View style={styles.name}>
          <Icon name="eye-outline" size={16} color={look.ink} />
          <Text style={face(look, 'semibold', 15)}>View once</Text>
        </View>
        <Text style={face(look, 'regular', 13, { color: look.inkSoft, lineHeight: 18 })}>
          They can open it a single time, then it's gone for good.
        </Text>
      </View>
    </Pressable>
  )
}

const styles = StyleSheet.create({
  photo: { height: 280, borderRadius: 14 },
  row: { minHeight: 44, flexDirection: 'row', alignItems: 'center', gap: 12, borderRadius: 10 },
  words: { flex: 1 },
  name: { flexDirection: 'row', alignItems: 'center', gap: 6 },
})
