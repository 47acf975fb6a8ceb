import { useEffect, useEffectEvent, useSyncExternalStore } from 'react'
import { StyleSheet, View } from 'react-native'
import { useNow } from '@/core/day/use-today'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { bump, tap } from '@/ui/haptics'
import { Icon } from '@/ui/icon'
import { Gliding, rise } from '@/ui/motion-kit'
import { Chip, ProgressBar } from '@/ui/notebook-kit'
import { Pressable } from '@/ui/pressable'
import { formatRest, restLeft } from './rest-rules'
import type { WorkoutLog } from './workout-log'

/** Nobody rests that long: the workout was left lying there. */
const FORGOTTEN_S = 3600

/**
 * Counts down the rest between two sets, and on beyond it. It asks the workout itself: the page still draws its last buttons
 * once that is gone, and the phone would buzz for nobody.
 */
export function RestTimer({ log }: { log: WorkoutLog }) {
  const { restStartedAt, restTarget } = useSyncExternalStore(log.subscribe, log.state, log.state)
  if (restStartedAt === null) return null
  return (
    <Rest
      key={restStartedAt}
      startedAt={restStartedAt}
      target={restTarget}
      onAddTime={log.addRest}
      onDismiss={log.endRest}
    />
  )
}

type Props = {
  /** In milliseconds. */
  startedAt: number
  /** In seconds. */
  target: number
  onAddTime: (seconds: number) => void
  onDismiss: () => void
}

function Rest({ startedAt, target, onAddTime, onDismiss }: Props) {
  const look = useNotebook()
  const left = restLeft(startedAt, target, useNow(250))
  const ended = left <= 0
  const over = left < 0
  const ink = over ? look.danger : look.amber
  const isForgotten = left <= -FORGOTTEN_S
  const atEnd = useEffectEvent(() => {
    if (isForgotten) onDismiss()
    else if (ended) bump()
  })
  // biome-ignore lint/correctness/useExhaustiveDependencies: time that was added may be over at once, and is told anew
  useEffect(() => atEnd(), [ended, isForgotten, target])
  if (isForgotten) return null

  return (
    <Gliding
      entering={rise()}
      role="timer"
      aria-label="Rest"
      style={[styles.card, { backgroundColor: look.sheet, borderColor: look.lineStrong }]}
    >
      <ProgressBar pct={((target - left) / Math.max(1, target)) * 100} height={3} color={ink} />
      <View style={styles.row}>
        <Icon name="hourglass-outline" size={20} color={ink} />
        <View style={styles.words}>
          <Text style={face(look, 'bold', 22, { ...styles.time, color: over ? look.danger : look.ink })}>
            {formatRest(left)}
          </Text>
          <Text style={face(look, 'regular', 13, { color: look.inkSoft, lineHeight: 17 })}>
            {over ? 'over your rest' : `resting, ${formatRest(target)} target`}
          </Text>
        </View>
        <Chip label="+30s" onPress={() => onAddTime(30)} />
        <Pressable
          role="button"
          aria-label="End the rest"
          hitSlop={12}
          onPress={() => {
            tap()
            onDismiss()
          }}
        >
          <Icon name="close" size={20} color={look.inkSoft} />
        </Pressable>
      </View>
    </Gliding>
  )
}

const styles = StyleSheet.create({
  card: { borderWidth: 1, borderRadius: 16, overflow: 'hidden' },
  row: { flexDirection: 'row', alignItems: 'center', gap: 12, paddingHorizontal: 14, paddingVertical: 8 },
  words: { flex: 1 },
  time: { lineHeight: 26, fontVariant: ['tabular-nums'] },
})
