import { useEffect, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import Animated, { useAnimatedStyle, useSharedValue, withTiming } from 'react-native-reanimated'
import { scheduleOnRN } from 'react-native-worklets'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { DUR, EASE, timing } from '@/ui/motion-kit'
import { QuietButton } from '@/ui/notebook-kit'
import { onceStill } from '@/ui/once-still'

type Props = { count: number; marking: boolean; onAllRead: () => void }

/** Stands above the notices while some are new, and then folds away under the header. */
export function UnreadBar({ count, marking, onAllRead }: Props) {
  const look = useNotebook()
  const any = count > 0
  const [shown, setShown] = useState(count)
  if (any && count !== shown) setShown(count)
  const room = useSharedValue(0)
  const open = useSharedValue(1)
  const seen = useSharedValue(1)
  const folding = useAnimatedStyle(() => ({
    opacity: seen.get(),
    height: room.get() > 0 ? room.get() * open.get() : 'auto',
  }))

  useEffect(() => {
    const gone = (finished?: boolean) => {
      'worklet'
      if (finished) scheduleOnRN(setShown, 0)
    }
    const away = timing(DUR.calm, EASE.move)
    seen.set(any ? 1 : withTiming(0, away))
    if (any) return open.set(1)
    // The second tap of a double tap would open the notice that moves there.
    return onceStill(() => open.set(withTiming(0, away, gone)))
  }, [any, open, seen])

  if (shown === 0) return null
  return (
    <Animated.View aria-hidden={!any} style={[styles.fold, folding]}>
      <View style={styles.bar} onLayout={({ nativeEvent }) => room.set(nativeEvent.layout.height)}>
        <Text aria-live="polite" style={face(look, 'medium', 14, { ...styles.count, color: look.inkSoft })}>
          {shown} unread
        </Text>
        <QuietButton
          label="Mark all read"
          icon="checkmark-done"
          disabled={marking || !any}
          onPress={onAllRead}
          style={styles.all}
        />
      </View>
    </Animated.View>
  )
}

const styles = StyleSheet.create({
  fold: { overflow: 'hidden' },
  bar: {
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'space-between',
    gap: 12,
    paddingHorizontal: 18,
    paddingBottom: 8,
  },
  count: { flexShrink: 1, lineHeight: 19 },
  all: { paddingVertical: 8, paddingHorizontal: 12 },
})
