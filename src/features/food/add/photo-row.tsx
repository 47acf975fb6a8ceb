import { Image } from 'expo-image'
import { useEffect, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { useNotebook } from '@/core/look/notebook'
import { pictureAddress } from '@/platform/files'
import { Soft } from '@/ui/screen-kit'
import { RowButton } from '../food-row'
import type { PickedPhoto } from '../photo-store'

/** The photo that goes with what is being added. */
export function PhotoRow({ photo, onRemove }: { photo: PickedPhoto; onRemove: () => void }) {
  const look = useNotebook()
  const [address, setAddress] = useState<string | null>(null)
  useEffect(() => {
    pictureAddress(photo.uri).then(setAddress, () => {})
  }, [photo.uri])
  return (
    <View style={styles.row}>
      <Image
        source={address}
        contentFit="cover"
        accessible={false}
        style={[styles.picture, { backgroundColor: look.raised }]}
      />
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
