import { type ComponentRef, useEffect, useEffectEvent, useRef, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import Animated, {
  useAnimatedStyle,
  useReducedMotion,
  useSharedValue,
  withSequence,
  withTiming,
} from 'react-native-reanimated'
import { useT } from '@/core/look/texts'
import { tap } from '@/ui/haptics'
import { emojiShower } from '@/ui/motion/bursts'
import { DUR, EASE, timing } from '@/ui/motion/tokens'
import { Pressable } from '@/ui/pressable'
import { AnimatedEmoji } from './animated-emoji'
import { emojiOnly } from './emoji-text'
import { useFirstSight, wasSeen } from './first-sight'

const SIZES = [104, 80, 64]
const RIPPLE = 90

type Props = {
  text: string
  /** The message's id: its emoji then play the first time they are seen, and not again when scrolled back to. */
  id?: string
  /** The message has just arrived, or is being sent. */
  fresh?: boolean
  size?: number
}

/** A message of nothing but one to three emoji, large and moving. Anything else draws nothing. */
export function EmojiOnly({ text, id, fresh = false, size }: Props) {
  const emoji = emojiOnly(text)
  // A list that recycles its rows hands this view another message: that one starts anew.
  return emoji && <BigRow key={id ? `${id} ${text}` : text} emoji={emoji} id={id} fresh={fresh} size={size} />
}

export function BigEmoji({ emoji, size = 104 }: { emoji: string; size?: number }) {
  return <EmojiOnly text={emoji} size={size} />
}

type RowProps = Omit<Props, 'text' | 'fresh'> & { emoji: string[]; fresh: boolean }

function BigRow({ emoji, id, fresh, size = SIZES[emoji.length - 1] }: RowProps) {
  const tr = useT()
  const key = id && `big:${id}`
  const first = useFirstSight(key)
  const [plays, setPlays] = useState(first || !id ? 1 : 0)
  const place = useRef<ComponentRef<typeof View>>(null)
  const shower = () => showerFrom(place.current, emoji[0] ?? '')
  const landing = useLanding(fresh, shower)

  const press = () => {
    tap()
    setPlays(plays + 1)
    shower()
  }
  return (
    <Animated.View style={[styles.landing, landing]}>
      <Pressable role="button" aria-label={tr('emoji.playAgain', { emoji: emoji.join(' ') })} onPress={press}>
        <View ref={place} style={styles.row}>
          {emoji.map((one, i) => (
            <AnimatedEmoji
              // biome-ignore lint/suspicious/noArrayIndexKey: the same emoji may stand twice, and they never change places
              key={i}
              emoji={one}
              size={size}
              play={plays > 0}
              patient={plays === 1 && !fresh}
              playKey={plays}
              delay={plays === 1 ? i * RIPPLE : 0}
              onMoves={() => wasSeen(key)}
            />
          ))}
        </View>
      </Pressable>
    </Animated.View>
  )
}

function showerFrom(view: ComponentRef<typeof View> | null, emoji: string) {
  if (!view) return emojiShower.show(emoji)
  view.measureInWindow((x, y, width, height) => {
    emojiShower.show(emoji, width > 0 ? { x: x + width / 2, y: y + height / 2 } : undefined)
  })
}

/** A fresh message rises into its place, overshoots a little and settles; then the shower goes up. */
function useLanding(fresh: boolean, onLanded: () => void) {
  const still = useReducedMotion()
  const [rises] = useState(fresh && !still)
  const landed = useEffectEvent(onLanded)
  const value = useSharedValue(rises ? 0 : 1)

  useEffect(() => {
    if (!rises) return
    value.set(
      withSequence(withTiming(1.06, timing(DUR.base + 40, EASE.out)), withTiming(1, timing(DUR.quick, EASE.move))),
    )
    const timer = setTimeout(() => landed(), DUR.base)
    return () => clearTimeout(timer)
  }, [rises, value])

  return useAnimatedStyle(() => {
    const v = value.get()
    return {
      opacity: Math.min(1, 1.6 * v),
      transform: [{ translateY: (1 - Math.min(1, v)) * 18 }, { scale: 0.55 + 0.45 * v }],
    }
  })
}

const styles = StyleSheet.create({
  landing: { alignSelf: 'flex-start' },
  row: { flexDirection: 'row' },
})
