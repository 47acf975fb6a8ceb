import { StyleSheet, View } from 'react-native'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { EmojiTile } from '@/ui/emoji/emoji-tile'
import { Seal } from '@/ui/notebook-kit'
import { habitEmoji, habitHex } from '../looks'
import type { ShownHabit } from './page-store'

const FREQUENCIES: Record<string, string> = { weekly: 'Weekly', custom_days: 'Custom days' }

type Props = { habit: ShownHabit; cue: string | null; streak: number; weekly: boolean }

export function HabitHead({ habit, cue, streak, weekly }: Props) {
  const look = useNotebook()
  const color = habitHex(look, habit.color)
  const badge = look.isNight
    ? { backgroundColor: 'transparent', borderWidth: 1.5, borderColor: `${color}66` }
    : { backgroundColor: `${color}22` }
  return (
    <View style={styles.row}>
      <EmojiTile emoji={habitEmoji(habit.icon)} size={56} style={[styles.badge, badge]} />
      <View style={styles.words}>
        <Text numberOfLines={2} style={face(look, 'bold', 19, { lineHeight: 24, letterSpacing: -0.3 })}>
          {habit.name}
        </Text>
        <Text style={face(look, 'regular', 14, { lineHeight: 19, color: look.inkSoft })}>
          {FREQUENCIES[habit.frequency ?? ''] ?? 'Daily'}
        </Text>
        {cue && (
          <Text
            numberOfLines={2}
            style={face(look, 'regular', 14, { lineHeight: 19, fontStyle: 'italic', color: look.inkSoft })}
          >
            {cue}
          </Text>
        )}
      </View>
      {streak > 0 && <Seal value={streak} label={!weekly ? 'in a row' : streak === 1 ? 'week' : 'weeks'} />}
    </View>
  )
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', gap: 14, marginBottom: 18 },
  badge: { borderRadius: 28 },
  words: { flex: 1, gap: 1 },
})
