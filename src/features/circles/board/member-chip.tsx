import { ActivityIndicator, StyleSheet, View } from 'react-native'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { Icon } from '@/ui/icon'
import { Pressable } from '@/ui/pressable'
import type { BoardRow } from '../run-rules'

type Props = {
  row: BoardRow
  name: string
  /** Without it they can't be nudged. */
  onNudge?: () => void
  /** Who is being nudged. */
  nudging: string | null
}

/** A member on the board. */
export function MemberChip({ row: { userId, doneToday, away, streak }, name, onNudge, nudging }: Props) {
  const look = useNotebook()
  const isGone = away && !doneToday
  const ink = isGone ? look.inkFaint : doneToday ? look.green : look.ink
  const icon = doneToday ? 'checkmark-circle' : isGone ? 'pause' : 'ellipse-outline'
  const state = doneToday ? 'done today' : isGone ? 'away' : 'not yet today'
  const run = streak > 1 && !isGone ? streak : null
  return (
    <View
      style={[
        styles.chip,
        doneToday
          ? { backgroundColor: look.greenTint, borderColor: look.greenTint }
          : { backgroundColor: look.sheet, borderColor: look.lineStrong },
      ]}
    >
      <View
        accessible
        accessibilityRole="text"
        aria-label={`${name}, ${state}${run ? `, ${run} ${run === 1 ? 'day' : 'days'} in a row` : ''}`}
        style={styles.who}
      >
        <Icon name={icon} size={16} color={ink} />
        <Text numberOfLines={1} style={face(look, 'semibold', 13, { ...styles.name, color: isGone ? ink : look.ink })}>
          {name}
        </Text>
        {run && <Text style={face(look, 'bold', 13, { ...styles.line, color: look.amberText })}>{run}</Text>}
        {isGone && (
          <Text style={face(look, 'regular', 13, { ...styles.line, color: ink, fontStyle: 'italic' })}>Away</Text>
        )}
      </View>
      {onNudge && (
        <Pressable
          role="button"
          aria-label={`Nudge ${name}`}
          aria-busy={nudging === userId}
          aria-disabled={nudging !== null}
          disabled={nudging !== null}
          hitSlop={{ top: 13, bottom: 13, left: 6, right: 10 }}
          onPress={onNudge}
          style={({ pressed }) => [pressed && styles.pressed, nudging !== null && nudging !== userId && styles.off]}
        >
          <Text
            style={[
              face(look, 'semibold', 13, { ...styles.line, color: look.amberText }),
              nudging === userId && styles.hidden,
            ]}
          >
            Nudge
          </Text>
          {nudging === userId && (
            <ActivityIndicator size="small" color={look.amberText} style={StyleSheet.absoluteFill} />
          )}
        </Pressable>
      )}
    </View>
  )
}

const styles = StyleSheet.create({
  chip: {
    maxWidth: '100%',
    flexDirection: 'row',
    alignItems: 'center',
    gap: 10,
    borderWidth: 1,
    borderRadius: 999,
    paddingHorizontal: 11,
    paddingVertical: 7,
  },
  who: { flexShrink: 1, flexDirection: 'row', alignItems: 'center', gap: 6 },
  name: { flexShrink: 1, lineHeight: 18 },
  line: { flexShrink: 0, lineHeight: 18 },
  pressed: { opacity: 0.6 },
  off: { opacity: 0.5 },
  hidden: { opacity: 0 },
})
