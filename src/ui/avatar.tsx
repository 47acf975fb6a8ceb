import { Image } from 'expo-image'
import { useEffect, useState } from 'react'
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native'
import { onLineBack } from '@/core/data/use-line'
import { publicUrl } from '@/core/files/signed-photos'
import { face, type NotebookLook, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { t } from '@/core/look/texts'
import { PICTURE_FADE_MS } from '@/platform/picture-fade'
import { initialOf, isAvatarMark } from './avatar-mark'
import { tap } from './haptics'
import { Icon } from './icon'
import { MarkGlyph } from './mark-glyph'
import { Pressable } from './pressable'
import { useWithinPress } from './within-press'

export { AVATAR_MARKS, type AvatarMark, isAvatarMark } from './avatar-mark'
export { MarkGlyph } from './mark-glyph'

type Person = {
  /** The address or storage path of the photo. */
  url?: string | null
  mark?: unknown
  name?: string | null
  size?: number
  /** Pictures an unnamed member, whatever else is given. */
  anonymous?: boolean
}

type Props = Person & { onPress?: () => void; style?: StyleProp<ViewStyle> }

/** Where people are named, the person is "You". */
const pictureOf = (name: string) => (name === 'You' ? t('avatar.mine') : t('avatar.of', { name }))

/** How a person is pictured: by a photo, else by a drawn mark, else by an initial. */
export function Avatar({ onPress, style, ...person }: Props) {
  const { name, size = 40, anonymous = false } = person
  const look = useNotebook()
  // A row that is pressed says the name itself.
  const isNamed = useWithinPress()
  const label = anonymous ? t('avatar.member') : name ? pictureOf(name) : t('avatar.profile')
  const circle = [styles.circle, { width: size, height: size, borderRadius: size / 2, borderColor: look.lineStrong }]

  if (!onPress) {
    return (
      <View
        {...(isNamed ? { 'aria-hidden': true } : { accessible: true, role: 'img', 'aria-label': label })}
        style={[circle, styles.clipped, style]}
      >
        <Picture {...person} size={size} />
      </View>
    )
  }
  return (
    <Pressable
      role="button"
      aria-label={label}
      hitSlop={8}
      onPress={() => {
        tap()
        onPress()
      }}
      style={({ pressed }) => [{ borderRadius: size / 2 }, style, pressed && styles.pressed]}
    >
      <View style={[circle, styles.clipped]}>
        <Picture {...person} size={size} />
      </View>
    </Pressable>
  )
}

function Picture({ url, mark, name, size = 40, anonymous = false }: Person) {
  const look = useNotebook()
  const [failed, setFailed] = useState('')
  const photo = !anonymous && url ? publicUrl(url) : ''
  // Perhaps only the line was bad.
  useEffect(() => (failed ? onLineBack(() => setFailed('')) : undefined), [failed])
  if (photo && photo !== failed) {
    return (
      <Image
        source={{ uri: photo }}
        recyclingKey={photo}
        cachePolicy="memory-disk"
        contentFit="cover"
        transition={PICTURE_FADE_MS}
        onError={() => setFailed(photo)}
        style={[styles.filling, { backgroundColor: look.raised }]}
      />
    )
  }
  if (anonymous) {
    return (
      <View style={[styles.filling, { backgroundColor: look.page }]}>
        <Icon name="person-outline" size={size * 0.46} color={look.inkFaint} />
      </View>
    )
  }
  if (isAvatarMark(mark)) {
    return (
      <View style={[styles.filling, { backgroundColor: look.sheet }]}>
        <MarkGlyph mark={mark} size={Math.round(size * 0.58)} />
      </View>
    )
  }
  return (
    <View style={[styles.filling, { backgroundColor: look.isNight ? look.raised : look.amberTint }]}>
      {/* The letter belongs to the circle, which doesn't grow with the system's text. */}
      <Text allowFontScaling={false} style={letter(look, size)}>
        {initialOf(name)}
      </Text>
    </View>
  )
}

const letter = (look: NotebookLook, size: number) =>
  face(look, 'bold', Math.round(size * 0.4), {
    lineHeight: Math.round(size * 0.5),
    color: look.isNight ? look.ink : look.amberText,
  })

const styles = StyleSheet.create({
  circle: { borderWidth: 1 },
  clipped: { overflow: 'hidden' },
  filling: { flex: 1, alignItems: 'center', justifyContent: 'center' },
  pressed: { opacity: 0.8, transform: [{ scale: 0.96 }] },
})
