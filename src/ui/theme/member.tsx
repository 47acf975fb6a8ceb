import { Image } from 'expo-image'
import { StyleSheet, View } from 'react-native'
import { publicUrl } from '@/core/files/signed-photos'
import { Text } from '@/core/look/text'
import { useTheme } from '@/core/look/theme'
import { Icon } from '@/ui/icon'
import { initials } from './initials'
import { Chip } from './labels'

const circle = (size: number) => ({ width: size, height: size, borderRadius: size / 2 })

/** Pictures somebody who posts without a name. */
export function MemberMark({ size = 36 }: { size?: number }) {
  const palette = useTheme()
  return (
    <View
      accessible
      role="img"
      aria-label="A member"
      style={[styles.mark, circle(size), { backgroundColor: palette.cardSunken, borderColor: palette.borderStrong }]}
    >
      <Icon name="person-outline" size={Math.round(size * 0.5)} color={palette.inkFaint} />
    </View>
  )
}

type ToggleProps = { on: boolean; onChange: (on: boolean) => void; note?: string }

/** Chooses whether a post goes out under the person's name. */
export function MemberToggle({ on, onChange, note }: ToggleProps) {
  const palette = useTheme()
  return (
    <View style={styles.toggle}>
      <View style={styles.row}>
        <Chip
          label="Post as a member"
          active={on}
          icon={on ? 'checkmark' : 'person-outline'}
          onPress={() => onChange(!on)}
        />
      </View>
      {!!note && <Text style={[styles.note, { color: palette.inkMid }]}>{note}</Text>}
    </View>
  )
}

type AvatarProps = { name: string; url?: string | null; size?: number; member?: boolean }

/** The simple avatar of community screens. */
export function Avatar({ name, url, size = 36, member = false }: AvatarProps) {
  const palette = useTheme()
  if (member) return <MemberMark size={size} />
  if (url) {
    const address = publicUrl(url)
    return (
      <Image
        source={{ uri: address }}
        recyclingKey={address}
        contentFit="cover"
        alt=""
        style={[circle(size), { backgroundColor: palette.cardSunken }]}
      />
    )
  }
  return (
    <View
      aria-hidden
      style={[styles.mark, circle(size), { backgroundColor: palette.actionSoft, borderColor: palette.borderStrong }]}
    >
      <Text
        allowFontScaling={false}
        style={{ fontSize: size * 0.38, lineHeight: size * 0.5, fontWeight: '700', color: palette.actionSoftInk }}
      >
        {initials(name)}
      </Text>
    </View>
  )
}

const styles = StyleSheet.create({
  mark: { alignItems: 'center', justifyContent: 'center', borderWidth: 1, overflow: 'hidden' },
  toggle: { gap: 6 },
  row: { flexDirection: 'row' },
  note: { fontSize: 12, lineHeight: 17 },
})
