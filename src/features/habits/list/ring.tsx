import { useNotebook } from '@/core/look/notebook'
import { type Translator, useT } from '@/core/look/texts'
import { habitHex } from '@/features/habits/looks'
import { DidIt } from '@/ui/notebook-kit'
import type { HabitLine } from './list-rules'

type Props = { line: HabitLine; onPress: () => unknown; onLongPress: () => void }

/** Ticks a habit's day, or counts it up. Held, it asks how the day is to be skipped. */
export function Ring({ line, onPress, onLongPress }: Props) {
  const { status, kind, count } = line
  const color = habitHex(useNotebook(), line.habit.color)
  return (
    <DidIt
      state={status ?? 'todo'}
      label={saying(useT(), line)}
      ring={{ color, size: 48, count: kind === 'count' ? count : undefined }}
      onPress={onPress}
      onLongPress={onLongPress}
    />
  )
}

function saying(t: Translator, { habit: { name }, status, kind, count, target }: HabitLine): string {
  const done = status === 'done'
  if (kind === 'count' && !done) return t('habits.a11y.count', { name, n: count, target })
  if (kind === 'avoid') return t(done ? 'habits.a11y.avoidDone' : 'habits.a11y.avoid', { name })
  return t(done ? 'habits.a11y.done' : 'habits.a11y.mark', { name })
}
