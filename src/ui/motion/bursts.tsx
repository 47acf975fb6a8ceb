/*
 * Plays two short effects: emoji that fly up over the page, and a ring with dots that bursts in
 * the middle of its holder. A shower can be called from outside React: the call goes through a
 * module variable to the mounted layer, which keeps the flying drops in state and removes them by
 * timer. A burst is driven by a prop instead, and one progress value moves its ring and dots
 * together. Both do nothing when the device asks for reduced motion.
 */
import { useEffect, useRef, useState } from 'react'
import { StyleSheet, useWindowDimensions, View } from 'react-native'
import Animated, {
  type SharedValue,
  useAnimatedStyle,
  useReducedMotion,
  useSharedValue,
  withDelay,
  withTiming,
} from 'react-native-reanimated'
import { useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { usePageFrame } from '@/platform/page-frame'
import { EASE, STAGGER, timing } from './tokens'

type Point = { x: number; y: number }
type Shower = (emoji: string, origin?: Partial<Point>) => void
/**
 * `x` and `y` are the start within the layer, `dx` and `dy` the whole way travelled from there,
 * `turn` is in degrees, `delay` and `ms` in milliseconds.
 */
type Drop = Point & {
  id: number
  emoji: string
  dx: number
  dy: number
  turn: number
  size: number
  delay: number
  ms: number
}

const PARTY = ['🎉', '❤', '🔥', '😂', '👏']
const DROPS = 10

/**
 * Set by the mounted `ShowerLayer`; while it is null, a call to `show` is dropped, not kept for
 * later.
 */
let listener: Shower | null = null
/**
 * Counts on across showers, so that drops of overlapping showers never share a React key.
 */
let lastDrop = 0

export const emojiShower = {
  /** Lets a party emoji fly up from a point of the window; any other text does nothing. */
  show(emoji: string, origin?: Partial<Point>) {
    // The heart often comes with the variation selector U+FE0F, which `PARTY` leaves out. It is
    // stripped for the comparison only; the layer gets the emoji as it was passed.
    if (PARTY.includes(emoji.replaceAll('\uFE0F', ''))) listener?.(emoji, origin)
  },
}

/**
 * The sideways spread follows the page up to a limit: a width of 320 gives at most 112 to either
 * side, a width of 390 the full 130. Each drop rises by 180 to 420.
 */
function makeDrops(emoji: string, { x, y }: Point, pageWidth: number): Drop[] {
  return Array.from({ length: DROPS }, (_, place) => {
    lastDrop += 1
    return {
      id: lastDrop,
      emoji,
      x,
      y,
      dx: (Math.random() - 0.5) * Math.min(260, 0.7 * pageWidth),
      dy: -(180 + Math.random() * 240),
      turn: (Math.random() - 0.5) * 60,
      size: 18 + Math.random() * 18,
      delay: place * STAGGER,
      ms: 1150 + Math.random() * 450,
    }
  })
}

/** Draws the showers over the whole page. Mounted once, inside the toast's host. */
export function ShowerLayer() {
  const [drops, setDrops] = useState<Drop[]>([])
  const { height } = useWindowDimensions()
  const { left, width } = usePageFrame()
  const still = useReducedMotion()

  useEffect(() => {
    const shower: Shower = (emoji, origin) => {
      if (still) return
      // `origin.x` is measured from the window but the layer from the page, hence the subtraction:
      // 500 in a page that begins at 200 becomes 300. Each missing coordinate falls back by
      // itself.
      const start = { x: origin?.x === undefined ? 0.74 * width : origin.x - left, y: origin?.y ?? height - 170 }
      const fresh = makeDrops(emoji, start, width)
      // The slowest drop decides when the whole shower goes, with 60 ms to spare.
      const landed = Math.max(...fresh.map((drop) => drop.delay + drop.ms)) + 60
      // Adds to what still flies, so a second shower doesn't cut off the first.
      setDrops((flying) => [...flying, ...fresh])
      // Not cleared when the window changes: these drops still have to go.
      setTimeout(() => setDrops((flying) => flying.filter((drop) => !fresh.includes(drop))), landed)
    }
    listener = shower
    return () => {
      // Another layer may have registered since; only its own entry is taken back.
      if (listener === shower) listener = null
    }
  }, [left, width, height, still])

  if (drops.length === 0) return null
  return (
    <View style={styles.layer} aria-hidden>
      {drops.map((drop) => (
        <DropView key={drop.id} drop={drop} />
      ))}
    </View>
  )
}

function DropView({ drop }: { drop: Drop }) {
  const { emoji, x, y, dx, dy, turn, size, delay, ms } = drop
  const progress = useSharedValue(0)

  useEffect(() => {
    progress.set(withDelay(delay, withTiming(1, timing(ms, EASE.move))))
  }, [progress, delay, ms])

  const flight = useAnimatedStyle(() => {
    const p = progress.get()
    // The first fifth of the way fades in and grows, the rest fades out: at p = 0.1 the opacity is
    // 0.5 and the scale 0.65, at p = 0.6 they are 0.5 and 0.88.
    const growing = p < 0.2
    return {
      opacity: growing ? p / 0.2 : 1 - (p - 0.2) / 0.8,
      transform: [
        { translateX: dx * p },
        { translateY: dy * p },
        { rotate: `${turn * p}deg` },
        { scale: growing ? 0.3 + 3.5 * p : 1 - 0.2 * p },
      ],
    }
  })
  return (
    <Animated.View style={[styles.drop, { left: x - size / 2, top: y - size / 2, width: size, height: size }, flight]}>
      <Text allowFontScaling={false} style={{ fontSize: 0.82 * size, lineHeight: size }}>
        {emoji}
      </Text>
    </Animated.View>
  )
}

/**
 * Fixed offsets make the ring of dots look uneven yet the same each time. Dot 1 sits at 0.79 +
 * 0.28 radians, reaches 1.24 times the distance and is 4 wide. The angles also serve as keys, so
 * they must stay distinct.
 */
const DOTS = Array.from({ length: 8 }, (_, place) => ({
  angle: (place / 8) * 2 * Math.PI + (place % 2 ? 0.28 : -0.12),
  reach: 1 + (place % 3) * 0.24,
  size: 3 + (place % 3),
  odd: place % 2 === 1,
}))

type BurstProps = { trigger?: unknown; size?: number }

/** A ring and eight dots that spring from the middle of their holder, each time `trigger` changes to something. */
export function Burst({ trigger, size = 28 }: BurstProps) {
  const still = useReducedMotion()
  // Lists are full of bursts that never play: they cost nothing until they do.
  const [played, setPlayed] = useState(Boolean(trigger))
  // Set during render, so that `Sparks` mounts without an effect in between; it then stays mounted
  // when `trigger` is emptied.
  if (trigger && !played) setPlayed(true)
  return still || !played ? null : <Sparks trigger={trigger} size={size} />
}

function Sparks({ trigger, size }: { trigger: unknown; size: number }) {
  const { amber } = useNotebook()
  // Rests at 1, where ring and dots are fully transparent.
  const progress = useSharedValue(1)
  /** A list that has rested begins its effects anew: nothing bursts twice. */
  const last = useRef<unknown>(undefined)

  useEffect(() => {
    // An empty trigger leaves `last` as it is: 1, 0, 1 bursts once, while 1, 2 bursts twice.
    if (!trigger || trigger === last.current) return
    last.current = trigger
    // Back to the start first, or a finished burst would have no way left to go.
    progress.set(0)
    progress.set(withTiming(1, timing(520)))
  }, [trigger, progress])

  const ring = useAnimatedStyle(() => {
    const p = progress.get()
    return { opacity: 0.9 * (1 - p), transform: [{ scale: 0.4 + 1.3 * p }] }
  })
  // The parent has no size of its own and sits in the holder's middle, so half the size to the
  // left and up centres the ring.
  const box = { left: -size / 2, top: -size / 2, width: size, height: size, borderRadius: size / 2 }
  return (
    <View style={styles.middle} aria-hidden>
      <View>
        <Animated.View style={[styles.ring, box, { borderColor: amber }, ring]} />
        {DOTS.map((dot) => (
          <Dot key={dot.angle} dot={dot} distance={0.78 * size * dot.reach} progress={progress} />
        ))}
      </View>
    </View>
  )
}

type DotProps = { dot: (typeof DOTS)[number]; distance: number; progress: SharedValue<number> }

function Dot({ dot, distance, progress }: DotProps) {
  const { amber, inkFaint, isNight } = useNotebook()
  // At night the even dots are outlines, one unit larger than their filled form.
  const hollow = isNight && !dot.odd
  const size = dot.size + (hollow ? 1 : 0)
  const across = Math.cos(dot.angle) * distance
  const down = Math.sin(dot.angle) * distance
  const flight = useAnimatedStyle(() => {
    const p = progress.get()
    return {
      opacity: 1 - p,
      transform: [{ translateX: across * p }, { translateY: down * p }, { scale: 1 - 0.6 * p }],
    }
  })
  const paint = hollow ? { borderWidth: 1.25, borderColor: amber } : { backgroundColor: dot.odd ? inkFaint : amber }
  const box = { left: -size / 2, top: -size / 2, width: size, height: size, borderRadius: size / 2 }
  return <Animated.View style={[styles.dot, box, paint, flight]} />
}

/**
 * Both layers let touches through to what lies beneath.
 */
const styles = StyleSheet.create({
  layer: { ...StyleSheet.absoluteFill, pointerEvents: 'none' },
  drop: { position: 'absolute', alignItems: 'center', justifyContent: 'center' },
  middle: { ...StyleSheet.absoluteFill, alignItems: 'center', justifyContent: 'center', pointerEvents: 'none' },
  ring: { position: 'absolute', borderWidth: 1.5 },
  dot: { position: 'absolute' },
})
