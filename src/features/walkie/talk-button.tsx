import { useEffect, useState } from 'react'
import { ActivityIndicator, StyleSheet, View } from 'react-native'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { Icon } from '@/ui/icon'
import { PressableScale } from '@/ui/motion/press'
import type { useTalking } from './use-talking'
import { useTight } from './use-tight'
import { LONGEST_MS, lengthWords } from './walkie-rules'

type Props = {
  talking: ReturnType<typeof useTalking>
  /** A tap begins and another ends; else one talks for as long as one holds it. */
  isTap: boolean
  /** Nothing is known of the place yet. */
  disabled: boolean
}

/** A finger that trembles over the edge still talks. */
const HOLDS_ON = 80

export function TalkButton({ talking, isTap, disabled }: Props) {
  const look = useNotebook()
  const { state, start, stop, lift } = talking
  const recording = typeof state === 'object' ? state : null
  const isSending = state === 'sending'
  const isOff = disabled || isSending
  const ms = useElapsed(recording)
  const way = isTap
    ? { label: recording ? 'Stop and send' : 'Tap to talk', onPress: recording ? stop : start }
    : // Without a long press of its own, the browser's ends the press after half a second.
      { label: 'Hold to talk', onPressIn: start, onPressOut: lift, onLongPress: () => {} }
  const { label, ...presses } = way
  // On a short screen with large letters the notes above need the room.
  const { isShort } = useTight()
  return (
    <View style={styles.block}>
      <View style={[styles.ring, { borderColor: recording ? look.danger : 'transparent' }]}>
        <PressableScale
          role="button"
          aria-label={label}
          aria-busy={isSending}
          aria-disabled={isOff}
          disabled={isOff}
          pressRetentionOffset={HOLDS_ON}
          {...presses}
          style={[
            styles.button,
            isShort && styles.small,
            { backgroundColor: recording ? look.danger : look.ink, opacity: isOff ? 0.5 : 1 },
          ]}
        >
          {isSending ? <ActivityIndicator color={look.page} /> : <Icon name="mic" size={32} color={look.page} />}
        </PressableScale>
      </View>
      <Text style={face(look, recording ? 'semibold' : 'regular', 13.5, { ...styles.line, color: look.inkSoft })}>
        {recording
          ? `${lengthWords(Math.max(1000, ms))} of ${lengthWords(LONGEST_MS)}`
          : isTap
            ? 'Tap to talk, tap again to send'
            : 'Hold to talk, let go to send'}
      </Text>
    </View>
  )
}

function useElapsed(recording: { seconds: () => number } | null): number {
  const [ms, setMs] = useState(0)
  useEffect(() => {
    if (!recording) return
    const timer = setInterval(() => setMs(Math.min(LONGEST_MS, recording.seconds() * 1000)), 200)
    return () => {
      clearInterval(timer)
      setMs(0)
    }
  }, [recording])
  return ms
}

const styles = StyleSheet.create({
  block: { alignItems: 'center', gap: 6 },
  ring: { padding: 4, borderWidth: 3, borderRadius: 50 },
  button: { width: 76, height: 76, alignItems: 'center', justifyContent: 'center', borderRadius: 38 },
  small: { width: 56, height: 56 },
  line: { lineHeight: 19, textAlign: 'center', fontVariant: ['tabular-nums'] },
})
