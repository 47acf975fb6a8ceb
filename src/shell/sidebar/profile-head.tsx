import { StyleSheet, View } from 'react-native'
import { Text } from '@/core/look/text'
import { useT } from '@/core/look/texts'
import { useTheme } from '@/core/look/theme'
import { hasPath } from '@/core/paths'
import type { TodayProfile } from '@/features/today/today-store'
import { Avatar } from '@/ui/avatar'
import { Lamp } from '@/ui/motion/lamp'
import { PressableScale } from '@/ui/motion/press'

type Props = { profile: TodayProfile | null; opens: number; onOpen: (username: string) => void }

export function ProfileHead({ profile, opens, onOpen }: Props) {
  const palette = useTheme()
  const t = useT()
  const username = profile?.username ?? ''
  const name = profile?.display_name || username || 'You'
  const canOpen = username !== '' && hasPath(`/u/${username}`)
  return (
    <PressableScale disabled={!canOpen} onPress={() => onOpen(username)} style={styles.head}>
      <View style={styles.line}>
        <Lamp size={22} swingKey={opens} swingDeg={9} />
        <Text style={[styles.product, { color: palette.inkMid }]}>Wendlow</Text>
      </View>
      <View style={styles.line}>
        <Avatar url={profile?.avatar_url} mark={profile?.avatar_mark} name={name} size={52} />
        <View style={styles.words}>
          <Text numberOfLines={1} style={[styles.name, { color: palette.ink }]}>
            {name}
          </Text>
          {username !== '' && (
            <Text style={[styles.handle, { color: palette.inkMid }]}>
              @{username}
              {canOpen && (
                <Text
                  style={[styles.handle, { color: palette.actionSoftInk }]}
                >{`  ${unbroken(t('sidebar.viewProfile'))}`}</Text>
              )}
            </Text>
          )}
        </View>
      </View>
    </PressableScale>
  )
}

/** Beside a long name the words go to the next line together. */
const unbroken = (text: string) => text.replaceAll(' ', '\u00a0')

const styles = StyleSheet.create({
  head: { gap: 14, paddingHorizontal: 18 },
  line: { flexDirection: 'row', alignItems: 'center', gap: 12 },
  product: { fontSize: 15, lineHeight: 20, fontWeight: '700' },
  words: { flex: 1, gap: 2 },
  name: { fontSize: 19, lineHeight: 24, fontWeight: '700', letterSpacing: -0.3 },
  handle: { fontSize: 13, lineHeight: 18 },
})
