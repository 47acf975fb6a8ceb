import { Image } from 'expo-image'
import { useEffect, useState } from 'react'
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native'
import { forgetSignedPhoto, signJournalPhoto } from '@/core/files/signed-photos'
import { useTheme } from '@/core/look/theme'
import { Icon } from '@/ui/icon'
import { Pressable } from '@/ui/pressable'
import { forgetSignedDayPhoto, signDayPhoto } from './day-photos-store'

type Props = {
  /** The file's path in its private bucket. */
  path: string
  /** The picture's size and shape, which its placeholder takes too. */
  style?: StyleProp<ViewStyle>
  resizeMode?: 'cover' | 'contain'
}

/** A photo of a diary page. */
export const JournalImage = (props: Props) => (
  <PrivateImage {...props} sign={signJournalPhoto} forget={forgetSignedPhoto} />
)

const DayImage = (props: Props) => <PrivateImage {...props} sign={signDayPhoto} forget={forgetSignedDayPhoto} />

/** A day's photo, or one of its diary page. */
export const MemoryImage = ({ from = 'day', ...props }: Props & { from?: 'day' | 'diary' }) =>
  from === 'diary' ? <JournalImage {...props} /> : <DayImage {...props} />

type Signing = { sign: (path: string) => Promise<string | null>; forget: (path: string) => void }

function PrivateImage({ path, style, resizeMode = 'cover', sign, forget }: Props & Signing) {
  const palette = useTheme()
  const [held, setHeld] = useState<{ path: string; uri: string | null } | null>(null)
  const [tries, setTries] = useState(0)

  // biome-ignore lint/correctness/useExhaustiveDependencies: every further try signs anew
  useEffect(() => {
    let over = false
    sign(path).then((uri) => {
      if (!over) setHeld({ path, uri })
    })
    return () => {
      over = true
    }
  }, [path, tries, sign])

  const box = [style, { backgroundColor: palette.cardSunken }]
  // What was signed for another photo never stands in for this one.
  if (held?.path !== path) return <View aria-hidden style={box} />
  if (held.uri) {
    return (
      <Image
        source={{ uri: held.uri, cacheKey: path }}
        recyclingKey={path}
        cachePolicy="memory-disk"
        contentFit={resizeMode}
        transition={160}
        onError={() => setHeld({ path, uri: null })}
        // Beside a whole picture its surroundings show, not the placeholder.
        style={(resizeMode === 'cover' ? box : style) as object}
      />
    )
  }
  return (
    <Pressable
      role="button"
      aria-label="Photo did not load. Tap to try again."
      onPress={() => {
        forget(path)
        setHeld(null)
        setTries(tries + 1)
      }}
      style={[box, styles.failed]}
    >
      <Icon name="refresh" size={20} color={palette.inkFaint} />
    </Pressable>
  )
}

const styles = StyleSheet.create({
  failed: { alignItems: 'center', justifyContent: 'center' },
})
