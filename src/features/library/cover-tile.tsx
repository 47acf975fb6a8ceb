import type { ReactNode } from 'react'
import { type DimensionValue, StyleSheet, View } from 'react-native'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { PressableScale } from '@/ui/motion/press'
import { Cover } from './cover'
import type { Niche } from './shelf-names'
import { Stars } from './stars'

/** Long enough to be no slow tap. */
const HOLD_MS = 350

type Props = {
  title: string
  url: string | null
  niche: Niche
  /** Below the title: its shelf, its status, how far one is. */
  line?: string | null
  lineColor?: string
  rating?: number | null
  width?: DimensionValue
  onPress: () => void
  onLongPress?: () => void
  /** What the tap does, where it doesn't open the thing. */
  hint?: string
  busy?: boolean
  /** What lies over its picture. */
  children?: ReactNode
}

/** Something on a shelf, or that may come there: its cover and its title. Three stand in a row. */
export function CoverTile({
  title,
  url,
  niche,
  line,
  lineColor,
  rating = null,
  width = '100%',
  onPress,
  onLongPress,
  hint,
  busy = false,
  children,
}: Props) {
  const look = useNotebook()
  return (
    <PressableScale
      aria-label={[title, line, rating && `${rating} of 5 stars`].filter(Boolean).join(', ')}
      accessibilityHint={hint}
      aria-busy={busy}
      delayLongPress={HOLD_MS}
      onPress={onPress}
      onLongPress={onLongPress}
      style={[styles.tile, { width }]}
    >
      <View>
        <Cover url={url} niche={niche} aspectRatio={0.7} radius={10} iconSize={26} />
        {children}
      </View>
      {/* Larger, long words would break in a tile's width. */}
      <Text numberOfLines={2} maxFontSizeMultiplier={1.15} style={face(look, 'semibold', 13, { lineHeight: 17 })}>
        {title}
      </Text>
      {line && (
        <Text
          numberOfLines={2}
          style={face(look, 'medium', 11.5, { color: lineColor ?? look.inkSoft, lineHeight: 15 })}
        >
          {line}
        </Text>
      )}
      {rating !== null && <Stars value={rating} size={11} gap={1} />}
    </PressableScale>
  )
}

const styles = StyleSheet.create({ tile: { gap: 4 } })
