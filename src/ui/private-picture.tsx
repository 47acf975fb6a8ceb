import { Image } from 'expo-image'
import { useEffect, useEffectEvent, useState } from 'react'
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native'
import { onLineBack } from '@/core/data/use-line'
import { Text } from '@/core/look/text'
import { useTheme } from '@/core/look/theme'
import { PICTURE_FADE_MS } from '@/platform/picture-fade'
import { tap } from '@/ui/haptics'
import { Icon } from '@/ui/icon'
import { Pressable } from '@/ui/pressable'
import { useWithinPress } from './within-press'

type Props = {
  /** The file's path in its private bucket. */
  path: string
  /** Who gives out addresses: what `makeFileSigner` makes for the bucket. */
  files: { sign: (path: string) => Promise<string | null>; forget: (path: string) => void }
  /** The picture's size and shape, which its placeholder takes too. */
  style?: StyleProp<ViewStyle>
  resizeMode?: 'cover' | 'contain'
  /** Keeps no copy on the phone's disk: for receipts, skin photos and what shows once. */
  memoryOnly?: boolean
  /** What stands there where it can't be loaded, such as its date. */
  caption?: string
  /** What a screen reader says; without it the control around the picture speaks. */
  label?: string
  /** Told once it has loaded. */
  onSize?: (size: { width: number; height: number }) => void
  /** Told when it can't be loaded, for whoever says so in words, and whether it was tried: without an address it wasn't. */
  onFailed?: (isTried: boolean) => void
}

/** A picture of a private bucket: it has its address signed, waits for it, and can be tried again. */
export function PrivatePicture(props: Props) {
  const { path, files, style, resizeMode = 'cover', memoryOnly = false, caption, label, onSize, onFailed } = props
  const { sign, forget } = files
  const palette = useTheme()
  // A finger tries again there as well; a screen reader is offered what the control around it does.
  const asks = useWithinPress() ? { accessible: false, focusable: false } : { role: 'button' as const }
  const [held, setHeld] = useState<{ path: string; uri: string | null } | null>(null)
  const [tries, setTries] = useState(0)

  const hold = (uri: string | null) => {
    setHeld({ path, uri })
    if (uri === null) onFailed?.(held !== null)
  }
  const signed = useEffectEvent(hold)
  // biome-ignore lint/correctness/useExhaustiveDependencies: every further try signs anew
  useEffect(() => {
    let over = false
    sign(path).then((uri) => {
      if (!over) signed(uri)
    })
    return () => {
      over = true
    }
  }, [path, tries, sign])

  const tryAgain = () => {
    forget(path)
    setHeld(null)
    setTries(tries + 1)
  }
  const failed = held?.path === path && held.uri === null
  const lineBack = useEffectEvent(tryAgain)
  useEffect(() => (failed ? onLineBack(() => lineBack()) : undefined), [failed])

  const box = [style, { backgroundColor: palette.cardSunken }]
  // What was signed for another photo never stands in for this one.
  if (held?.path !== path) return <View aria-hidden style={box} />
  if (held.uri) {
    return (
      <Image
        source={{ uri: held.uri, cacheKey: path }}
        recyclingKey={path}
        cachePolicy={memoryOnly ? 'memory' : 'memory-disk'}
        accessible={label !== undefined}
        accessibilityLabel={label}
        contentFit={resizeMode}
        transition={PICTURE_FADE_MS}
        onError={() => hold(null)}
        onLoad={onSize && (({ source }) => onSize(source))}
        // Beside a whole picture its surroundings show, not the placeholder.
        style={(resizeMode === 'cover' ? box : style) as object}
      />
    )
  }
  return (
    <Pressable
      {...asks}
      aria-label={[caption, 'Photo did not load. Tap to try again.'].filter(Boolean).join('. ')}
      onPress={() => {
        tap()
        tryAgain()
      }}
      style={[box, styles.failed]}
    >
      <Icon name="refresh" size={20} color={palette.inkFaint} />
      {caption && <Text style={[styles.caption, { color: palette.inkMid }]}>{caption}</Text>}
    </Pressable>
  )
}

const styles = StyleSheet.create({
  failed: { alignItems: 'center', justifyContent: 'center', gap: 6 },
  caption: { fontSize: 12.5, lineHeight: 17, textAlign: 'center' },
})
