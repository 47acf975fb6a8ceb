import { useEffect, useRef, useState } from 'react'
import { ActivityIndicator, StyleSheet, View } from 'react-native'
import Animated, { FadeInDown, ReduceMotion } from 'react-native-reanimated'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import { Text } from '@/core/look/text'
import { useTheme } from '@/core/look/theme'
import { onAppState } from '@/platform/app-state'
import { applyUpdate, fetchUpdate, updatesEnabled, useUpdatePending } from '@/platform/updates'
import { success } from '@/ui/haptics'
import { Icon } from '@/ui/icon'
import { Pressable } from '@/ui/pressable'

/** So soon after the start a restart disturbs nobody. */
const QUIET_MS = 20_000

/** Fetches updates of the app's code, and offers a restart once one has arrived. */
export function UpdateBanner() {
  return updatesEnabled ? <Updates /> : null
}

function Updates() {
  const pending = useUpdatePending()
  const started = useRef(0)
  const reloading = useRef(false)

  useEffect(() => {
    if (started.current === 0) started.current = Date.now()
    const look = () => void fetchUpdate().catch(() => {})
    look()
    return onAppState((state) => state === 'active' && look())
  }, [])

  useEffect(() => {
    if (!pending || reloading.current || Date.now() - started.current > QUIET_MS) return
    reloading.current = true
    applyUpdate().catch(() => {
      reloading.current = false
    })
  }, [pending])

  return pending ? <UpdateCard /> : null
}

/** Floats above the tab bar until it is tapped. */
function UpdateCard() {
  const palette = useTheme()
  const insets = useSafeAreaInsets()
  const [restarting, setRestarting] = useState(false)

  const restart = () => {
    success()
    setRestarting(true)
    applyUpdate().catch(() => setRestarting(false))
  }

  return (
    <Animated.View
      entering={FadeInDown.springify().damping(14).reduceMotion(ReduceMotion.System)}
      style={[styles.place, { bottom: 74 + insets.bottom }]}
    >
      <Pressable
        role="button"
        aria-busy={restarting}
        disabled={restarting}
        onPress={restart}
        style={[styles.card, palette.shadow, { backgroundColor: palette.card, borderColor: palette.border }]}
      >
        <Icon name="sparkles" size={20} color={palette.action} />
        <View style={styles.words}>
          <Text numberOfLines={1} style={[styles.title, { color: palette.ink }]}>
            Update ready
          </Text>
          <Text numberOfLines={1} style={[styles.line, { color: palette.inkMid }]}>
            Tap to restart and get the latest
          </Text>
        </View>
        {restarting ? (
          <ActivityIndicator size="small" color={palette.inkMid} />
        ) : (
          <Icon name="refresh" size={20} color={palette.action} />
        )}
      </Pressable>
    </Animated.View>
  )
}

const styles = StyleSheet.create({
  place: { position: 'absolute', left: 12, right: 12, pointerEvents: 'box-none' },
  card: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 12,
    paddingHorizontal: 16,
    paddingVertical: 12,
    borderWidth: 1,
    borderRadius: 16,
  },
  words: { flex: 1, gap: 1 },
  title: { fontSize: 15, lineHeight: 20, fontWeight: '700' },
  line: { fontSize: 12.5, lineHeight: 17 },
})
