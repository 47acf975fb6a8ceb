import { StyleSheet, View } from 'react-native'
import { LocalPicture } from '@/ui/local-picture'
import { Soft } from '@/ui/screen-kit'
import { RowButton } from '../food-row'
import type { PickedPhoto } from '../photo-store'

/** The photo that goes with what is being added. */
export function PhotoRow({ photo, onRemove }: { photo: PickedPhoto; onRemove: () => void }) {
  return (
    <View style={styles.row}>
      <LocalPicture uri={photo.uri} style={styles.picture} />
      <Soft text="Only you can see this photo." style={styles.words} />
      <RowButton icon="close" label="Remove the photo" onPress={onRemove} />
    </View>
  )
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', gap: 12 },
  picture: { width: 64, height: 64, borderRadius: 12 },
  words: { flex: 1 },
})
