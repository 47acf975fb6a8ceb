import { Image } from 'expo-image'
import { useState } from 'react'
import { type DimensionValue, StyleSheet, View } from 'react-native'
import { useNotebook } from '@/core/look/notebook'
import { PICTURE_FADE_MS } from '@/platform/picture-fade'
import { Icon } from '@/ui/icon'
import { coverSource } from './cover-source'
import { type Niche, nicheIcon } from './shelf-names'

type Props = {
  url: string | null
  /** Its icon stands in for a cover that isn't there or can't be loaded. */
  niche: Niche
  width?: DimensionValue
  height?: DimensionValue
  /** Width to height. */
  aspectRatio?: number
  radius?: number
  iconSize?: number
  /** Without colour where there is no picture. */
  quiet?: boolean
  /** Where a picture that can't be loaded changes more than its own place. */
  onFail?: (url: string) => void
}

/** The cover of something on a shelf. */
export function Cover({ url, niche, radius = 8, iconSize = 18, quiet = false, onFail, ...size }: Props) {
  const look = useNotebook()
  const [failed, setFailed] = useState<string | null>(null)
  const isTinted = !quiet && !look.isNight
  const ground = isTinted ? look.amberTint : look.raised
  if (url && url !== failed) {
    return (
      <Image
        source={coverSource(url)}
        recyclingKey={url}
        cachePolicy="disk"
        contentFit="cover"
        transition={PICTURE_FADE_MS}
        accessible={false}
        onError={() => {
          setFailed(url)
          onFail?.(url)
        }}
        style={[size, { borderRadius: radius, backgroundColor: look.raised }]}
      />
    )
  }
  return (
    <View aria-hidden style={[styles.none, size, { borderRadius: radius, backgroundColor: ground }]}>
      <Icon name={nicheIcon(niche)} size={iconSize} color={quiet ? look.inkFaint : look.amberText} />
    </View>
  )
}

const styles = StyleSheet.create({ none: { alignItems: 'center', justifyContent: 'center', overflow: 'hidden' } })
