import { StyleSheet } from 'react-native'
import { Text } from '@/core/look/text'
import { type Translator, useT } from '@/core/look/texts'
import { useTheme, useThemeMode } from '@/core/look/theme'
import { habitHex } from '@/features/habits/looks'
import { Icon } from '@/ui/icon'
import { PressableScale } from '@/ui/motion/press'
import type { HabitLine } from './list-rules'

const LONG_PRESS_MS = 300

type Props = { line: HabitLine; onPress: () => void; onLongPress: () => void }

/** Ticks a habit's day, or counts it up. Held, it asks how the day is to be skipped. */
export function Ring({ line, onPress, onLongPress }: Props) {
  const { status, kind, count } = line
  const palette = useTheme()
  const { isDark } = useThemeMode()
  const color = habitHex(palette, line.habit.color)
  const done = status === 'done'
  const skipped = status === 'skipped'
  const fill = isDark || !status ? 'transparent' : done ? color : `${color}22`
  const edge = done ? color : skipped ? `${color}66` : palette.borderStrong
  const ink = done && !isDark ? palette.cardRaised : status ? color : palette.inkFaint
  return (
    <PressableScale
      scaleTo={0.88}
      hitSlop={6}
      role="button"
      aria-label={saying(useT(), line)}
      onPress={onPress}
      onLongPress={onLongPress}
      delayLongPress={LONG_PRESS_MS}
      style={[styles.ring, { borderColor: edge, backgroundColor: fill }]}
    >
      {kind === 'count' && !status ? (
        <Text style={[styles.count, { color: count > 0 ? palette.ink : palette.inkFaint }]}>{count}</Text>
      ) : (
        <Icon name={skipped ? 'remove' : 'checkmark'} size={24} color={ink} />
      )}
    </PressableScale>
  )
}

function saying(t: Translator, { habit: { name }, status, kind, count, target }: HabitLine): string {
  const done = status === 'done'
  if (kind === 'count' && !done) return t('habits.a11y.count', { name, n: count, target })
  if (kind === 'avoid') return t(done ? 'habits.a11y.avoidDone' : 'habits.a11y.avoid', { name })
  return t(done ? 'habits.a11y.done' : 'habits.a11y.mark', { name })
}

const styles = StyleSheet.create({
  ring: { width: 48, height: 48, alignItems: 'center', justifyContent: 'center', borderWidth: 2.5, borderRadius: 24 },
  count: { fontSize: 18, lineHeight: 23, fontWeight: '700', fontVariant: ['tabular-nums'] },
})
