import { type ReactNode, type TouchEvent, useEffect, useRef, useState } from 'react'
import { ActivityIndicator, StyleSheet, View } from 'react-native'
import Animated, { useAnimatedStyle, useSharedValue, withTiming } from 'react-native-reanimated'
import { useT } from '@/core/look/texts'
import { useTheme } from '@/core/look/theme'
import { Icon } from './icon'
import { DUR, EASE, timing } from './motion/tokens'
import { Pressable } from './pressable'
import { keepScrollPlaces } from './scroll-places'

keepScrollPlaces()

/** How far the badge comes down, and how far of that asks for a refresh. */
const FARTHEST = 96
const ENOUGH = 60
const RESISTANCE = 0.45

type Props = { refreshing: boolean; onRefresh: () => unknown; children?: ReactNode }

/** The browser's own scroll views can't be pulled: this lies round one, and can be reached by keyboard too. */
export function PullToRefresh({ refreshing, onRefresh, children }: Props) {
  const palette = useTheme()
  const t = useT()
  const [focused, setFocused] = useState(false)
  const { pulled, handlers } = usePull(refreshing, onRefresh)
  const badge = [styles.badge, palette.shadow, { backgroundColor: palette.cardRaised, borderColor: palette.border }]
  return (
    <View {...handlers} style={styles.frame}>
      <Pressable
        role="button"
        aria-label={t('load.refresh')}
        aria-busy={refreshing}
        onFocus={() => setFocused(true)}
        onBlur={() => setFocused(false)}
        onPress={() => !refreshing && onRefresh()}
        style={[...badge, styles.key, !focused && styles.unseen]}
      >
        <Icon name="refresh" size={20} color={palette.ink} />
      </Pressable>
      {children}
      <Animated.View aria-hidden style={[...badge, styles.pulled, pulled]}>
        {refreshing ? (
          <ActivityIndicator size="small" color={palette.action} />
        ) : (
          <Icon name="refresh" size={20} color={palette.action} />
        )}
      </Animated.View>
    </View>
  )
}

/** Whether everything that scrolls between what was touched and the frame stands at its top. */
function atTop(from: EventTarget, frame: EventTarget): boolean {
  for (let node = from as HTMLElement | null; node !== frame; node = node.parentElement) {
    // A sheet opened from the page tells the page of its touches, too.
    if (!node) return false
    if (node.scrollTop > 0) return false
    // The browser would otherwise take the same pull for a wish to load the page anew.
    if (node.scrollHeight > node.clientHeight) node.style.overscrollBehaviorY = 'contain'
  }
  return true
}

function usePull(refreshing: boolean, onRefresh: () => unknown) {
  const pull = useSharedValue(0)
  const from = useRef<number | null>(null)
  const to = useRef(0)

  useEffect(() => {
    pull.set(withTiming(refreshing ? ENOUGH : 0, timing(DUR.base, EASE.move)))
  }, [refreshing, pull])

  const release = () => {
    if (from.current === null) return
    from.current = null
    if (to.current >= ENOUGH) onRefresh()
    else pull.set(withTiming(0, timing(DUR.base, EASE.move)))
    to.current = 0
  }
  const handlers = {
    onTouchStart: ({ touches, target, currentTarget }: TouchEvent) => {
      const single = touches.length === 1 && !refreshing
      from.current = single && atTop(target, currentTarget) ? (touches[0]?.clientY ?? null) : null
    },
    onTouchMove: ({ touches }: TouchEvent) => {
      if (from.current === null) return
      const way = (touches[0]?.clientY ?? 0) - from.current
      to.current = Math.max(0, Math.min(FARTHEST, way * RESISTANCE))
      pull.set(to.current)
    },
    onTouchEnd: release,
    onTouchCancel: release,
  }
  const pulled = useAnimatedStyle(() => ({
    opacity: Math.min(1, pull.get() / ENOUGH),
    transform: [{ translateY: pull.get() }, { rotate: `${pull.get() * 3}deg` }],
  }))
  return { pulled, handlers: handlers as unknown as object }
}

const styles = StyleSheet.create({
  frame: { flex: 1, overflow: 'hidden' },
  badge: {
    position: 'absolute',
    alignSelf: 'center',
    width: 40,
    height: 40,
    borderRadius: 20,
    borderWidth: 1,
    alignItems: 'center',
    justifyContent: 'center',
  },
  pulled: { top: -48, pointerEvents: 'none' },
  key: { top: 8, zIndex: 1 },
  unseen: { opacity: 0, pointerEvents: 'none' },
})
