import { StyleSheet, View } from 'react-native'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { tap } from '@/ui/haptics'
import { Icon } from '@/ui/icon'
import { Pressable } from '@/ui/pressable'
import { PrivatePicture } from '@/ui/private-picture'
import { go, Soft } from '@/ui/screen-kit'
import type { AvoidHit } from '../avoid-rules'
import { skinPhotoFiles } from '../photos-store'
import type { SkinProduct } from '../records'
import { shelfLife, testSpotLine } from '../shelf-rules'
import { categoryLabel } from '../skin-words'

export const openProduct = ({ id }: Pick<SkinProduct, 'id'>) => {
  tap()
  go(`/skincare-product?id=${encodeURIComponent(id)}`)
}

type Props = {
  product: SkinProduct
  today: string
  /** Words to avoid that it has. */
  avoided?: readonly AvoidHit[]
}

/** A product of the shelf, with what there is to know of it. A finished one has only its name. */
export function ProductRow({ product, today, avoided = [] }: Props) {
  const look = useNotebook()
  const isThere = !product.archivedAt
  const life = isThere ? shelfLife(product, today) : null
  const spot = isThere ? testSpotLine(product.patchStartedOn, product.patchStatus, today) : null
  const kind = [product.brand, categoryLabel(product.category)].filter(Boolean).join(' · ')
  const onList = avoided.length > 0 && `On your avoid list: ${avoided.map(({ word }) => word).join(', ')}`
  const name = isThere
    ? face(look, 'semibold', 15.5, { lineHeight: 21 })
    : face(look, 'medium', 14, { lineHeight: 19, color: look.inkSoft })
  return (
    <Pressable
      role="button"
      aria-label={[`Open ${product.name}`, kind, life?.line, spot, onList].filter(Boolean).join('. ')}
      onPress={() => openProduct(product)}
      style={({ pressed }) => [styles.row, pressed && styles.pressed]}
    >
      {isThere && product.photoPath && (
        <PrivatePicture memoryOnly path={product.photoPath} files={skinPhotoFiles.files} style={styles.photo} />
      )}
      <View style={styles.words}>
        <Text numberOfLines={2} style={name}>
          {product.name}
        </Text>
        <Text numberOfLines={1} style={face(look, 'regular', 13, { lineHeight: 18, color: look.inkSoft })}>
          {kind}
        </Text>
        {life && <Soft size={13} text={life.line} style={(life.past || life.soon) && { color: look.amberText }} />}
        {spot && <Soft size={13} text={spot} />}
        {onList && (
          <Text numberOfLines={2} style={face(look, 'medium', 13, { lineHeight: 18, color: look.danger })}>
            {onList}
          </Text>
        )}
      </View>
      <Icon name="chevron-forward" size={15} color={look.inkFaint} />
    </Pressable>
  )
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', gap: 12, minHeight: 44, borderRadius: 6 },
  pressed: { opacity: 0.7 },
  photo: { width: 44, height: 44, borderRadius: 10 },
  words: { flex: 1, gap: 1 },
})
