import { StyleSheet, View } from 'react-native'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { kindLook } from '@/features/health/exercise-types'
import { Icon } from '@/ui/icon'
import { PressableScale } from '@/ui/motion/press'
import { Card } from '@/ui/notebook-kit'
import { WillSyncTag } from '@/ui/offline-notices'
import { opening } from '@/ui/screen/open-path'
import { Soft } from '@/ui/screen-kit'
import { sessionDetail, type TodaySession } from './activity-rules'

/** Something that was done today. A walk opens with its route. */
export function SessionCard({ session }: { session: TodaySession & { isWaiting?: true } }) {
  const look = useNotebook()
  const { id, kind, note, isWaiting } = session
  const open = kind === 'walk' && !isWaiting ? opening(`/walks/${id}`) : undefined
  const card = (
    <Card style={styles.card}>
      <View style={[styles.icon, { backgroundColor: look.raised }]}>
        <Icon name={kindLook(kind).icon} size={18} color={look.inkSoft} />
      </View>
      <View style={styles.words}>
        <Text style={face(look, 'semibold', 15, { lineHeight: 20 })}>
          {session.label?.trim() || kindLook(kind).label}
        </Text>
        <Soft size={13} text={sessionDetail(session)} />
        {!!note && (
          <Text
            numberOfLines={3}
            style={face(look, 'regular', 14, { ...styles.below, lineHeight: 20, color: look.inkSoft })}
          >
            {note}
          </Text>
        )}
        {isWaiting && (
          <View style={styles.below}>
            <WillSyncTag />
          </View>
        )}
      </View>
      {open && <Icon name="chevron-forward" size={16} color={look.inkFaint} style={styles.arrow} />}
    </Card>
  )
  if (!open) return card
  return (
    <PressableScale scaleTo={0.98} onPress={open}>
      {card}
    </PressableScale>
  )
}

const styles = StyleSheet.create({
  card: { flexDirection: 'row', gap: 12, paddingVertical: 14, marginBottom: 10 },
  icon: { width: 38, height: 38, borderRadius: 11, alignItems: 'center', justifyContent: 'center' },
  words: { flex: 1 },
  below: { marginTop: 6 },
  arrow: { alignSelf: 'center' },
})
