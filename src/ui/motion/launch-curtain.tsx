import { useEffect, useRef, useState } from 'react'
import { Image, StatusBar, StyleSheet } from 'react-native'
import Animated, {
  ReduceMotion,
  type SharedValue,
  useAnimatedStyle,
  useReducedMotion,
  useSharedValue,
  withDelay,
  withTiming,
} from 'react-native-reanimated'
import Svg, { Path } from 'react-native-svg'
import { useNotebook } from '@/core/look/notebook'
import { t } from '@/core/look/texts'
import { overWindow } from '@/platform/page-frame'
import { hideSplash } from '@/platform/splash'
import { Pressable } from '@/ui/pressable'
import { swing } from './lamp'
import { DUR, EASE, timing } from './tokens'

const splash = require('../../../assets/pictures/splash.png')

const NIGHT = '#131114'
const ICON = 288
/** Where the picture's bulb and its hook stand, as parts of its height. */
const BULB = 0.7
const HOOK = '50% 15%'

/** A fade that reduced motion leaves as it is: there it is the whole scene. */
const fade = (duration: number) => withTiming(0, { duration, reduceMotion: ReduceMotion.Never })

/** Covers the app until it is ready, then lifts with a short scene. */
export function LaunchCurtain({ ready }: { ready: boolean }) {
  const [gone, setGone] = useState(false)
  return gone ? null : <Curtain ready={ready} onGone={() => setGone(true)} />
}

function Curtain({ ready, onGone }: { ready: boolean; onGone: () => void }) {
  const { page, isNight } = useNotebook()
  const still = useReducedMotion()
  const [size, setSize] = useState<Size | null>(null)
  const [onPaper, setOnPaper] = useState(false)
  const timers = useRef<ReturnType<typeof setTimeout>[]>([])
  const started = useRef(false)
  const rotation = useSharedValue(0)
  const beam = useSharedValue(0)
  const paper = useSharedValue(0)
  const lampOut = useSharedValue(0)
  const curtain = useSharedValue(1)

  const after = (ms: number, then: () => void) => {
    timers.current.push(setTimeout(then, ms))
  }
  const stopTimers = () => {
    for (const timer of timers.current) clearTimeout(timer)
  }

  const play = () => {
    if (still) {
      curtain.set(fade(200))
      after(220, onGone)
      return
    }
    swing(rotation, 2.4)
    beam.set(withDelay(140, withTiming(1, timing(560))))
    paper.set(withDelay(560, withTiming(1, timing(420, EASE.move))))
    lampOut.set(withDelay(980, withTiming(1, timing(DUR.calm, EASE.in))))
    curtain.set(withDelay(1180, withTiming(0, timing(DUR.quick + 60, EASE.move))))
    after(640, () => setOnPaper(true))
    after(1440, onGone)
  }
  const skip = () => {
    if (!ready) return
    stopTimers()
    curtain.set(fade(120))
    after(130, onGone)
  }

  // biome-ignore lint/correctness/useExhaustiveDependencies: the scene starts once, whichever of the two comes last
  useEffect(() => {
    if (!ready || !size || started.current) return
    started.current = true
    play()
  }, [ready, size])
  // biome-ignore lint/correctness/useExhaustiveDependencies: only on leaving
  useEffect(() => stopTimers, [])

  const lifting = useAnimatedStyle(() => ({ opacity: curtain.get() }))
  const papering = useAnimatedStyle(() => ({ opacity: paper.get() }))
  return (
    <Animated.View style={[overWindow, styles.curtain, lifting]}>
      <StatusBar barStyle={onPaper && !isNight ? 'dark-content' : 'light-content'} />
      <Pressable
        role="button"
        aria-label={t('launch.a11y')}
        onPress={skip}
        onLayout={({ nativeEvent: { layout } }) => setSize({ width: layout.width, height: layout.height })}
        style={styles.stage}
      >
        {size && (
          <>
            <Beam size={size} beam={beam} />
            <Animated.View style={[StyleSheet.absoluteFill, { backgroundColor: page }, papering]} />
            <HungLamp size={size} rotation={rotation} lampOut={lampOut} />
          </>
        )}
      </Pressable>
    </Animated.View>
  )
}

type Size = { width: number; height: number }

/** The light that grows downwards from the bulb. */
function Beam({ size: { width, height }, beam }: { size: Size; beam: SharedValue<number> }) {
  const bulb = (height - ICON) / 2 + ICON * BULB
  const half = 0.105 * ICON
  const growing = useAnimatedStyle(() => ({
    opacity: beam.get(),
    transform: [{ scaleY: 0.15 + 0.85 * beam.get() }],
  }))
  return (
    <Animated.View style={[StyleSheet.absoluteFill, { transformOrigin: [width / 2, bulb, 0] }, growing]}>
      <Svg width={width} height={height}>
        <Path
          d={`M${width / 2 - half} ${bulb} H${width / 2 + half} L${1.15 * width} ${height} H${-0.15 * width} Z`}
          fill="rgba(250,224,180,0.15)"
        />
      </Svg>
    </Animated.View>
  )
}

type LampProps = { size: Size; rotation: SharedValue<number>; lampOut: SharedValue<number> }

function HungLamp({ size: { width, height }, rotation, lampOut }: LampProps) {
  const hanging = useAnimatedStyle(() => ({
    opacity: 1 - lampOut.get(),
    transform: [{ translateY: -10 * lampOut.get() }, { rotate: `${rotation.get()}deg` }],
  }))
  return (
    <Animated.View style={[styles.lamp, { left: (width - ICON) / 2, top: (height - ICON) / 2 }, hanging]}>
      {/* From here on this lamp stands where the phone's own start picture stood. */}
      <Image source={splash} fadeDuration={0} onLoadEnd={hideSplash} style={styles.picture} />
    </Animated.View>
  )
}

const styles = StyleSheet.create({
  curtain: { backgroundColor: NIGHT, zIndex: 100, elevation: 100 },
  stage: { flex: 1, overflow: 'hidden' },
  lamp: { position: 'absolute', width: ICON, height: ICON, transformOrigin: HOOK },
  picture: { width: ICON, height: ICON },
})
