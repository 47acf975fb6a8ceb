import { useEffect, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import type { Recorded, Recording } from '@/platform/audio'
import { tap } from '@/ui/haptics'
import { Icon } from '@/ui/icon'
import { Pressable } from '@/ui/pressable'
import { SendButton } from '@/ui/screen-kit'
import { clock } from './composer-rules'

type Props = {
  recording: Recording
  /** It has ended already, and waits. */
  said: Recorded | null
  onCancel: () => void
  onSend: () => void
}

/** In place of the field while somebody speaks. */
export function RecordingRow({ recording, said, onCancel, onSend }: Props) {
  const look = useNotebook()
  const seconds = useSeconds(recording)
  return (
    <>
      <Pressable
        role="button"
        aria-label="Delete the recording"
        hitSlop={2}
        onPress={() => {
          tap()
          onCancel()
        }}
        style={({ pressed }) => [styles.bin, pressed && styles.pressed]}
      >
        <Icon name="trash-outline" size={22} color={look.danger} />
      </Pressable>
      <View style={[styles.pill, { backgroundColor: look.sheet, borderColor: look.lineStrong }]}>
        <View style={[styles.dot, { backgroundColor: said ? look.inkFaint : look.danger }]} />
        <Text style={face(look, 'semibold', 15, styles.time)}>{clock(said?.seconds ?? seconds)}</Text>
        <Text numberOfLines={1} aria-live="polite" style={face(look, 'regular', 15, { color: look.inkSoft })}>
          {said ? 'Recorded' : 'Recording'}
        </Text>
      </View>
      <SendButton onPress={onSend} label="Send the recording" />
    </>
  )
}

function useSeconds(recording: Recording): number {
  const [seconds, setSeconds] = useState(0)
  useEffect(() => {
    const timer = setInterval(() => setSeconds(Math.floor(recording.seconds())), 250)
    return () => clearInterval(timer)
  }, [recording])
  return seconds
}

const styles = StyleSheet.create({
  bin: { width: 42, height: 42, alignItems: 'center', justifyContent: 'center', borderRadius: 21 },
  pressed: { opacity: 0.6 },
  pill: {
    flex: 1,
    minHeight: 42,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 9,
    paddingHorizontal: 16,
    borderWidth: 1,
    borderRadius: 21,
  },
  dot: { width: 9, height: 9, borderRadius: 5 },
  time: { minWidth: 38, fontVariant: ['tabular-nums'] },
})
