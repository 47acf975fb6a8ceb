import { useIsFocused } from 'expo-router'
import { type ComponentRef, type ReactNode, useEffect, useEffectEvent, useRef, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { GestureDetector, GestureHandlerRootView, usePanGesture } from 'react-native-gesture-handler'
import Animated, {
  type SharedValue,
  useAnimatedStyle,
  useSharedValue,
  withSpring,
  withTiming,
} from 'react-native-reanimated'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import { scheduleOnRN } from 'react-native-worklets'
import { useNotebook } from '@/core/look/notebook'
import { t } from '@/core/look/texts'
import { useTheme } from '@/core/look/theme'
import { useKeyboardHeight } from '@/platform/keyboard'
import { pageWidth } from '@/platform/page-frame'
import { BarBelow } from '@/ui/bar-below'
import { type Ground, OnGround } from '@/ui/ground'
import { Close } from '@/ui/notebook/close'
import { Pressable } from '@/ui/pressable'
import { RecycledRow } from '@/ui/recycled-row'
import { useOutOfReach } from './out-of-reach'
import { lieOver } from './over-screen'
import { OverWindow } from './over-window'
import { SheetBody, type SheetBodyProps } from './sheet-body'
import { SheetManners } from './sheet-manners'
import { ToastLayer } from './toast'
import { DUR, EASE, SPRING, timing } from './tokens'

/** Out of sight until the panel's height is known. */
const FAR = 2000
const GONE_AFTER = 260
/** A drag that asked to close and got another answer (a question whether to throw words away) leaves the panel low. */
const BACK_UP_AFTER = 600

type Props = SheetBodyProps & {
  visible: boolean
  /** Asks the caller to turn `visible` off; the sheet never hides itself. */
  onClose: () => void
  /** What a screen reader calls the sheet; else its first heading. */
  label?: string
  /** For content that lays itself out: a list, or a form that begins anew at each opening and draws its own `SheetBody`. */
  bare?: boolean
  /** Covers the whole screen, for a `Page` to read or write on. */
  full?: boolean
}

/** The app's one bottom sheet. */
export function Sheet({ visible, children, ...rest }: Props) {
  const [mounted, setMounted] = useState(visible)
  if (visible && !mounted) setMounted(true)
  // What was shown last goes down with the panel: the caller has often forgotten it by then.
  const [last, setLast] = useState(children)
  if (visible && last !== children) setLast(children)
  if (!mounted) return null
  return (
    <SheetWindow visible={visible} onGone={() => setMounted(false)} {...rest}>
      {visible ? children : last}
    </SheetWindow>
  )
}

function SheetWindow({ visible, onClose, onGone, label, bare, full, ...body }: Props & { onGone: () => void }) {
  const palette = useTheme()
  const { scrim, page } = useNotebook()
  const insets = useSafeAreaInsets()
  const keyboard = useKeyboardHeight()
  const panel = useRef<ComponentRef<typeof View>>(null)
  // A notice, a widget or a link may open a page over the sheet's own.
  const inView = useIsFocused()
  const up = visible && inView
  const { height, dim, offset, measure } = useSlide(visible, onGone)
  // On its way down it takes no second press of "Save".
  useOutOfReach(panel, !visible)
  useEffect(() => (inView ? lieOver() : undefined), [inView])

  const backdrop = useAnimatedStyle(() => ({ opacity: dim.get() }))
  const underKeyboard = useAnimatedStyle(() => ({ height: keyboard.get() }))
  const slide = useAnimatedStyle(() => ({ transform: [{ translateY: offset.get() }] }))
  return (
    <OverWindow away={!inView} animationType="none" onRequestClose={onClose} aria-label={label}>
      <GestureHandlerRootView style={styles.window}>
        <SheetManners panel={panel} up={up} onClose={onClose} />
        <Animated.View style={[StyleSheet.absoluteFill, { backgroundColor: scrim }, backdrop]}>
          {!full && (
            <Pressable
              role="button"
              aria-label={t('common.close')}
              disabled={!visible}
              onPress={onClose}
              style={styles.scrim}
            />
          )}
        </Animated.View>
        <View style={[styles.room, !full && { paddingTop: insets.top + 24 }]}>
          <Animated.View
            ref={panel}
            tabIndex={-1}
            onLayout={(event) => measure(event.nativeEvent.layout.height)}
            style={[
              styles.panel,
              full
                ? [styles.full, { backgroundColor: page }]
                : [styles.rounded, { backgroundColor: palette.card, borderColor: palette.border }],
              !visible && styles.leaving,
              slide,
            ]}
          >
            {!full && <Grab up={visible} height={height} offset={offset} onClose={onClose} />}
            <OnSheet ground={full ? 'page' : 'card'}>
              {bare || full ? (
                <View style={[styles.bare, full && pageWidth]}>{body.children}</View>
              ) : (
                <SheetBody {...body} />
              )}
            </OnSheet>
            {!full && <Animated.View style={underKeyboard} />}
          </Animated.View>
        </View>
        <ToastLayer up={up} atTop />
      </GestureHandlerRootView>
    </OverWindow>
  )
}

/** What lies on the sheet doesn't lie on the page or card from which it was opened. */
export function OnSheet({ ground, children }: { ground: Ground; children: ReactNode }) {
  return (
    <OnGround.Provider value={ground}>
      <Close.Provider value={false}>
        <BarBelow.Provider value={0}>
          <RecycledRow value={null}>{children}</RecycledRow>
        </BarBelow.Provider>
      </Close.Provider>
    </OnGround.Provider>
  )
}

/** Slides the panel up once it is measured, and down when `visible` turns off. */
function useSlide(visible: boolean, onGone: () => void) {
  const height = useSharedValue(0)
  const dim = useSharedValue(0)
  const offset = useSharedValue(FAR)
  const measured = useRef(0)
  const opened = useRef(false)
  const gone = useEffectEvent(onGone)

  const open = () => {
    if (opened.current || measured.current === 0) return
    opened.current = true
    offset.set(measured.current)
    offset.set(withTiming(0, timing(380)))
    dim.set(withTiming(1, timing(DUR.base, EASE.move)))
  }
  const slideIn = useEffectEvent(open)

  useEffect(() => {
    if (visible) {
      slideIn()
      return
    }
    const wasOpen = opened.current
    opened.current = false
    if (wasOpen) {
      dim.set(withTiming(0, timing(200, EASE.move)))
      offset.set(withTiming(measured.current || 800, timing(DUR.base, EASE.in)))
    }
    const timer = setTimeout(() => gone(), wasOpen ? GONE_AFTER : 0)
    return () => clearTimeout(timer)
  }, [visible, dim, offset])

  const measure = (tall: number) => {
    measured.current = tall
    height.set(tall)
    if (visible) open()
  }
  return { height, dim, offset, measure }
}

type GrabProps = { up: boolean; height: SharedValue<number>; offset: SharedValue<number>; onClose: () => void }

/** The strip that drags the sheet down. */
function Grab({ up, height, offset, onClose }: GrabProps) {
  const { borderStrong } = useTheme()
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined)
  useEffect(() => {
    if (!up) clearTimeout(timer.current)
    return () => clearTimeout(timer.current)
  }, [up])

  const ask = () => {
    timer.current = setTimeout(() => offset.set(withSpring(0, SPRING.settle)), BACK_UP_AFTER)
    onClose()
  }
  const drag = usePanGesture({
    activeOffsetY: 6,
    onUpdate: ({ translationY }) => {
      offset.set(Math.max(0, translationY))
    },
    onDeactivate: ({ translationY, velocityY, canceled }) => {
      if (!canceled && (translationY > 0.3 * height.get() || velocityY > 900)) scheduleOnRN(ask)
      else offset.set(withSpring(0, SPRING.settle))
    },
  })
  return (
    <GestureDetector gesture={drag}>
      <View style={styles.grab} aria-hidden>
        <View style={[styles.bar, { backgroundColor: borderStrong }]} />
      </View>
    </GestureDetector>
  )
}

const styles = StyleSheet.create({
  window: { flex: 1 },
  scrim: { flex: 1, outlineOffset: -4 },
  room: { flex: 1, justifyContent: 'flex-end', alignItems: 'center', pointerEvents: 'box-none' },
  panel: { width: '100%', flexShrink: 1, outlineWidth: 0 },
  leaving: { pointerEvents: 'none' },
  full: { flex: 1 },
  rounded: {
    maxWidth: 640,
    borderWidth: 1,
    borderBottomWidth: 0,
    borderTopLeftRadius: 24,
    borderTopRightRadius: 24,
  },
  grab: { height: 26, alignItems: 'center', justifyContent: 'center' },
  bar: { width: 38, height: 4, borderRadius: 2 },
  // Its content may be higher than the sheet, and then gives way.
  bare: { flexShrink: 1, flexGrow: 1 },
})
