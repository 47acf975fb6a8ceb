import { StyleSheet, View } from 'react-native'
import { clockTime } from '@/core/days'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { deleteCheckin, ENERGY_LABEL } from '@/features/moods/checkin-store'
import { isMood, MOOD_LABEL, moodEmoji } from '@/features/moods/mood-rules'
import { useDeletedCheckins } from '@/features/moods/use-deleted-checkins'
import { showDialog } from '@/platform/dialog'
import { AnimatedEmoji } from '@/ui/emoji/animated-emoji'
import { Card, CardHead, Chip } from '@/ui/notebook-kit'
import { WillSyncTag } from '@/ui/offline-notices'
import { Pressable } from '@/ui/pressable'
import { RowError } from '@/ui/screen-kit'
import type { DayCheckin } from './day-rules'

const HOLD_MS = 350

/** The day's check-ins. Holding one deletes it. */
export function FeltCard({ checkins, onDeleted }: { checkins: DayCheckin[]; onDeleted: (id: string) => void }) {
  const deleted = useDeletedCheckins(onDeleted)
  const remove = (id: string) => deleted.press(id, false, true, () => deleteCheckin(id))
  const ask = (id: string) =>
    showDialog({
      title: 'Delete this check in?',
      buttons: [
        { text: 'Keep it', style: 'cancel' },
        { text: 'Delete', style: 'destructive', onPress: () => remove(id) },
      ],
    })
  return (
    <Card>
      <CardHead title="How you felt" />
      <View style={styles.rows}>
        {checkins.map((checkin, place) => (
          <View key={checkin.id}>
            <Checkin
              checkin={checkin}
              first={place === 0}
              leaving={deleted.isWriting(checkin.id)}
              onHold={() => ask(checkin.id)}
            />
            <RowError text={deleted.errorOf(checkin.id)} />
          </View>
        ))}
      </View>
    </Card>
  )
}

type Props = { checkin: DayCheckin; first: boolean; leaving: boolean; onHold: () => void }

function Checkin({ checkin: { mood, energy, tags, note, at, waiting, willSync }, first, leaving, onHold }: Props) {
  const look = useNotebook()
  const isShut = waiting || leaving
  return (
    <Pressable
      accessibilityHint={isShut ? undefined : 'Hold to delete'}
      onLongPress={isShut ? undefined : onHold}
      delayLongPress={HOLD_MS}
      style={({ pressed }) => [
        styles.row,
        !first && { borderTopWidth: 1, borderTopColor: look.line },
        ((pressed && !isShut) || leaving) && styles.pressed,
      ]}
    >
      <AnimatedEmoji emoji={moodEmoji(mood) ?? '🙂'} size={26} play={false} />
      <View style={styles.words}>
        <View style={styles.line}>
          <Text style={face(look, 'semibold', 15, styles.mood)}>
            {isMood(mood) ? MOOD_LABEL[mood] : mood}
            {energy && (
              <Text style={face(look, 'regular', 13, { color: look.inkSoft })}>{`  ${ENERGY_LABEL[energy]}`}</Text>
            )}
          </Text>
          {willSync ? (
            <WillSyncTag />
          ) : (
            <Text style={face(look, 'medium', 12, { lineHeight: 16, color: look.inkSoft })}>{clockTime(at)}</Text>
          )}
        </View>
        {tags.length > 0 && (
          <View style={styles.tags}>
            {tags.map((tag) => (
              <Chip key={tag} small label={tag} />
            ))}
          </View>
        )}
        {!!note && <Text style={face(look, 'regular', 14, { lineHeight: 20, color: look.inkSoft })}>{note}</Text>}
      </View>
    </Pressable>
  )
}

const styles = StyleSheet.create({
  rows: { marginTop: -10, marginBottom: -6 },
  row: { flexDirection: 'row', gap: 12, minHeight: 46, paddingVertical: 10 },
  pressed: { opacity: 0.7 },
  words: { flex: 1, gap: 7 },
  line: { flexDirection: 'row', alignItems: 'center', gap: 12, minHeight: 26 },
  mood: { flex: 1, lineHeight: 20 },
  tags: { flexDirection: 'row', flexWrap: 'wrap', gap: 6 },
})
