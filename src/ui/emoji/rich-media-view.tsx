import { StyleSheet, View } from 'react-native'
import { useReducedMotion } from 'react-native-reanimated'
import { Text } from '@/core/look/text'
import { useTheme } from '@/core/look/theme'
import { BigEmoji } from './big-emoji'
import { notoEmoji } from './keys'
import { MovingPicture } from './moving-picture'
import { parseRich, type RichMedia, shapeOf } from './rich-media'

const STICKER_SIDE = 150
const NARROWEST_GIF = 120

type Props = {
  /** A value for which `isRich` is true. */
  value: string
  maxWidth?: number
}

/** A posted sticker or GIF. */
export function RichMediaView({ value, maxWidth = 240 }: Props) {
  const media = parseRich(value)
  if (!media) return <CannotShow what={value.startsWith('gif:') ? 'GIF' : 'sticker'} />
  if (media.provider === 'klipy') return <ProviderPicture media={media} maxWidth={maxWidth} />
  const emoji = notoEmoji(media.code)
  return emoji ? <BigEmoji emoji={emoji} size={140} /> : null
}

function CannotShow({ what }: { what: string }) {
  const palette = useTheme()
  return (
    <View style={[styles.notice, { borderColor: palette.border, backgroundColor: palette.card }]}>
      <Text
        style={{ fontSize: 13.5, lineHeight: 19, color: palette.inkMid }}
      >{`A ${what} this version can't show.`}</Text>
    </View>
  )
}

type PictureProps = { media: Extract<RichMedia, { provider: 'klipy' }>; maxWidth: number }

function ProviderPicture({ media, maxWidth }: PictureProps) {
  const palette = useTheme()
  const still = useReducedMotion()
  const { kind, url, width: sent } = media
  const aspect = shapeOf(media)
  const isGif = kind === 'gif'
  const width = isGif ? Math.min(maxWidth, Math.max(NARROWEST_GIF, sent)) : STICKER_SIDE * Math.min(1, aspect)
  const height = width / aspect
  return (
    <View
      role="img"
      aria-label={isGif ? 'GIF' : 'Sticker'}
      style={[{ width, height }, isGif && [styles.gif, { backgroundColor: palette.cardSunken }]]}
    >
      <MovingPicture
        source={{ uri: url }}
        width={width}
        height={height}
        fit={isGif ? 'cover' : 'contain'}
        playing={!still}
      />
    </View>
  )
}

const styles = StyleSheet.create({
  notice: { alignSelf: 'flex-start', paddingHorizontal: 12, paddingVertical: 8, borderWidth: 1, borderRadius: 12 },
  gif: { borderRadius: 14, overflow: 'hidden' },
})
