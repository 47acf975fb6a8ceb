import { Image } from 'expo-image'
import { useEffect, useEffectEvent, useState } from 'react'
import { type StyleProp, StyleSheet, type ViewStyle } from 'react-native'
import { useTheme } from '@/core/look/theme'
import { pictureAddress } from '@/platform/files'

type Props = {
  /** The address of a file on this phone, kept by the app or only just picked. */
  uri: string
  resizeMode?: 'cover' | 'contain'
  /** What a screen reader says; without it the control around the picture speaks. */
  label?: string
  style?: StyleProp<ViewStyle>
  /** The phone doesn't have the file any more. */
  onGone?: () => void
}

/** A picture that hasn't been sent anywhere yet. */
export function LocalPicture({ uri, resizeMode = 'cover', label, style, onGone }: Props) {
  const palette = useTheme()
  const [held, setHeld] = useState<{ uri: string; address: string } | null>(null)
  const gone = useEffectEvent(() => onGone?.())
  useEffect(() => {
    pictureAddress(uri).then(
      (address) => setHeld({ uri, address }),
      () => gone(),
    )
  }, [uri])
  return (
    <Image
      source={held?.uri === uri ? held.address : null}
      contentFit={resizeMode}
      onError={onGone}
      accessible={label !== undefined}
      accessibilityLabel={label}
      style={StyleSheet.flatten([resizeMode === 'cover' && { backgroundColor: palette.cardSunken }, style]) as object}
    />
  )
}
