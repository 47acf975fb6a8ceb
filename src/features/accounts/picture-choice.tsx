import { ActivityIndicator, StyleSheet, View } from 'react-native'
import Animated from 'react-native-reanimated'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { useT } from '@/core/look/texts'
import { AVATAR_MARKS, Avatar } from '@/ui/avatar'
import { Icon } from '@/ui/icon'
import { appear } from '@/ui/motion/tokens'
import { Pressable } from '@/ui/pressable'

type Picture = { photo: string | null; mark: string | null; name: string }

type PhotoProps = Picture & { size?: number; label: string; uploading: boolean; onPress: () => void }

/** The person's picture, which can be pressed to choose a photo. */
export function PhotoButton({ photo, mark, name, size = 96, label, uploading, onPress }: PhotoProps) {
  const look = useNotebook()
  return (
    <Pressable
      role="button"
      aria-label={label}
      aria-busy={uploading}
      onPress={onPress}
      style={({ pressed }) => [styles.photo, { borderRadius: size / 2 }, pressed && styles.pressed]}
    >
      <Avatar url={photo} mark={mark} name={name} size={size} />
      <View style={[styles.badge, { backgroundColor: look.ink, borderColor: look.page }]}>
        {uploading ? (
          <ActivityIndicator size="small" color={look.page} style={styles.spinner} />
        ) : (
          <Icon name="camera" size={15} color={look.page} />
        )}
      </View>
    </Pressable>
  )
}

type MarkProps = Picture & {
  /** Null until it is known whether there are any: the row keeps its room. */
  offered: boolean | null
  onChoose: (mark: string | null) => void
}

/** The letter and the drawn marks, for whoever wants no photo. */
export function MarkChoice({ photo, mark, name, offered, onChoose }: MarkProps) {
  const look = useNotebook()
  const t = useT()
  if (offered === null) return <View style={styles.room} />
  return (
    <Animated.View entering={appear()} style={styles.choice}>
      {offered && (
        <View role="radiogroup" style={styles.row}>
          {[null, ...AVATAR_MARKS].map((one) => {
            const on = !photo && mark === one
            return (
              <Pressable
                key={one}
                role="radio"
                aria-checked={on}
                aria-label={one ? t('onb.markA11y', { mark: one }) : t('onb.myLetter')}
                onPress={() => onChoose(one)}
                style={[styles.ring, { borderColor: on ? look.ink : 'transparent' }]}
              >
                <Avatar mark={one} name={name} size={40} />
              </Pressable>
            )
          })}
        </View>
      )}
      <Text style={face(look, 'regular', 13, { color: look.inkSoft, lineHeight: 18, textAlign: 'center' })}>
        {t(offered ? 'onb.markHint' : 'onb.photoOptional')}
      </Text>
    </Animated.View>
  )
}

const styles = StyleSheet.create({
  photo: { alignSelf: 'center' },
  pressed: { opacity: 0.8 },
  badge: {
    position: 'absolute',
    right: -2,
    bottom: -2,
    width: 32,
    height: 32,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: 16,
    borderWidth: 2,
  },
  spinner: { transform: [{ scale: 0.8 }] },
  room: { height: 90 },
  choice: { paddingTop: 10, paddingBottom: 14, gap: 4 },
  row: { flexDirection: 'row', justifyContent: 'center' },
  ring: { padding: 2, borderWidth: 2, borderRadius: 24 },
})
