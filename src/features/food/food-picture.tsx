import { Image } from 'expo-image'
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { useNotebook } from '@/core/look/notebook'
import { PICTURE_FADE_MS } from '@/platform/picture-fade'
import { Icon } from '@/ui/icon'
import { PrivatePicture } from '@/ui/private-picture'
import { foodPhotoFiles } from './photo-store'

type Props = {
  /** The person's own photo, which goes before the product's picture. */
  photoPath?: string | null
  imageUrl: string | null
}

/** What a food looks like, at the start of its row. */
export function FoodPicture({ photoPath, imageUrl }: Props) {
  const look = useNotebook()
  const [failed, setFailed] = useState<string | null>(null)
  if (photoPath) return <PrivatePicture path={photoPath} files={foodPhotoFiles} style={styles.picture} />
  if (imageUrl && failed !== imageUrl) {
    return (
      <Image
        source={imageUrl}
        recyclingKey={imageUrl}
        contentFit="cover"
        transition={PICTURE_FADE_MS}
        accessible={false}
        onError={() => setFailed(imageUrl)}
        style={[styles.picture, { backgroundColor: look.raised }]}
      />
    )
  }
  return (
    <View aria-hidden style={[styles.picture, styles.none, { backgroundColor: look.raised }]}>
      <Icon name="restaurant-outline" size={17} color={look.inkFaint} />
    </View>
  )
}

const styles = StyleSheet.create({
  picture: { width: 40, height: 40, borderRadius: 10 },
  none: { alignItems: 'center', justifyContent: 'center' },
})
