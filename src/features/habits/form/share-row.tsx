import { StyleSheet, View } from 'react-native'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { useT } from '@/core/look/texts'
import { tap } from '@/ui/haptics'
import { Icon } from '@/ui/icon'
import { Pressable } from '@/ui/pressable'
import { Soft } from '@/ui/screen-kit'

type Props = { isPublic: boolean; onChange: (isPublic: boolean) => void }

/** Whether the habit shows on the person's profile. */
export function ShareRow({ isPublic, onChange }: Props) {
  const t = useT()
  const look = useNotebook()
  return (
    <Pressable
      role="switch"
      aria-checked={isPublic}
      aria-label={t('habits.form.share')}
      onPress={() => {
        tap()
        onChange(!isPublic)
      }}
      style={[styles.row, { borderColor: look.line }]}
    >
      <View style={[styles.badge, { backgroundColor: look.raised }]}>
        <Icon name={isPublic ? 'earth' : 'lock-closed'} size={17} color={look.inkSoft} />
      </View>
      <View style={styles.words}>
        <Text style={face(look, 'semibold', 15, { lineHeight: 20 })}>{t('habits.form.share')}</Text>
        <Soft size={13} text={t(isPublic ? 'habits.form.sharePublic' : 'habits.form.sharePrivate')} />
      </View>
      <View style={[styles.track, { backgroundColor: isPublic ? look.amber : look.lineStrong }]}>
        <View style={[styles.knob, { backgroundColor: look.sheet }, isPublic && styles.on]} />
      </View>
    </Pressable>
  )
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', gap: 11, padding: 11, borderWidth: 1, borderRadius: 14 },
  badge: { width: 36, height: 36, alignItems: 'center', justifyContent: 'center', borderRadius: 18 },
  words: { flex: 1 },
  track: { width: 44, height: 26, padding: 3, borderRadius: 13 },
  knob: { width: 20, height: 20, borderRadius: 10 },
  on: { alignSelf: 'flex-end' },
})
