/*
 * Draws reaction emoji and their pills, and lets a newly added reaction celebrate wherever it is
 * shown. The two maps at module level link the adding code to the views: reactionLanded notes the
 * time and calls the views already mounted, while a view that mounts shortly afterwards finds the
 * time and celebrates on its own. Counters rather than flags drive the animations, so a second
 * landing plays them again.
 */
import { useEffect, useRef, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import Animated, { useAnimatedStyle, useSharedValue, withSequence, withTiming } from 'react-native-reanimated'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { useT } from '@/core/look/texts'
import { Burst } from '@/ui/motion/bursts'
import { DUR, EASE, timing } from '@/ui/motion/tokens'
import { Pressable } from '@/ui/pressable'
import { AnimatedEmoji } from './animated-emoji'
import { useFirstSight, wasSeen } from './first-sight'

/** A view that is drawn this long after its reaction landed celebrates it all the same. */
const JUST_NOW_MS = 2500
/**
 * Reactions seen for the first time start one after another: the fourth in a row, index 3, waits
 * 360 ms.
 */
const APART_MS = 120

const landedAt = new Map<string, number>()
const views = new Map<string, Set<() => void>>()
const pairOf = (id: string, emoji: string) => `${id}:${emoji}`

/** Lets every view of a reaction celebrate. Called when one is added. */
export function reactionLanded(id: string, emoji: string) {
  const pair = pairOf(id, emoji)
  // Noted even when no view is watching, since the view may only be drawn because of this
  // reaction.
  landedAt.set(pair, Date.now())
  for (const celebrate of views.get(pair) ?? []) celebrate()
}

/**
 * Adds a view's callback to those of its pair and returns the function that removes it, which fits
 * an effect's cleanup.
 */
function watch(pair: string, celebrate: () => void) {
  const watching = views.get(pair) ?? new Set()
  views.set(pair, watching.add(celebrate))
  return () => {
    watching.delete(celebrate)
    // The last view to leave takes the entry with it. The comparison keeps a late cleanup from
    // deleting a newer set under the same pair.
    if (watching.size === 0 && views.get(pair) === watching) views.delete(pair)
  }
}

type EmojiProps = {
  /** What is reacted to. */
  id: string
  emoji: string
  /** The reaction's place in its row. */
  index: number
  size?: number
}

export function ReactionEmoji(props: EmojiProps) {
  const pair = pairOf(props.id, props.emoji)
  // The key remounts the view when the pair changes; otherwise first sight, counters and landing
  // time would carry over from the previous reaction.
  return <Reaction key={pair} pair={pair} {...props} />
}

function Reaction({ pair, emoji, index, size = 18 }: EmojiProps & { pair: string }) {
  const first = useFirstSight(`rx:${pair}`)
  // Read once at mount. A landing one second ago counts; a pair that never landed falls back to 0,
  // which lies far too long ago.
  const [justLanded] = useState(() => Date.now() - (landedAt.get(pair) ?? 0) < JUST_NOW_MS)
  // Plays on first sight or after a landing, while the burst and the swelling below are kept for
  // landings alone.
  const [plays, setPlays] = useState(first || justLanded ? 1 : 0)
  const [celebrations, setCelebrations] = useState(justLanded ? 1 : 0)
  const pop = useSharedValue(1)

  useEffect(
    () =>
      watch(pair, () => {
        setPlays((count) => count + 1)
        setCelebrations((count) => count + 1)
      }),
    [pair],
  )
  // The last celebration that made the emoji swell. It starts at 0, so a view mounted just after a
  // landing swells at once, and an effect that runs again with the same count does nothing.
  const popped = useRef(0)
  useEffect(() => {
    if (celebrations === popped.current) return
    popped.current = celebrations
    pop.set(
      withSequence(withTiming(1.25, timing(DUR.press + 30, EASE.out)), withTiming(1, timing(DUR.quick, EASE.move))),
    )
  }, [celebrations, pop])

  const swells = useAnimatedStyle(() => ({ transform: [{ scale: pop.get() }] }))
  return (
    <Animated.View style={[{ width: size, height: size }, swells]}>
      <AnimatedEmoji
        emoji={emoji}
        size={size}
        play={plays > 0}
        patient={celebrations === 0}
        playKey={plays}
        delay={first && plays === 1 ? index * APART_MS : 0}
        onMoves={() => wasSeen(`rx:${pair}`)}
      />
      <Burst trigger={celebrations} size={size + 10} />
    </Animated.View>
  )
}

type PillProps = Omit<EmojiProps, 'index'> & {
  index?: number
  count?: number
  /** The person's own reaction is among them. */
  mine?: boolean
  onPress?: () => void
  onLongPress?: () => void
}

export function ReactionPill({
  id,
  emoji,
  count = 0,
  mine = false,
  onPress,
  onLongPress,
  index = 0,
  size = 18,
}: PillProps) {
  const look = useNotebook()
  const tr = useT()
  // A count of 0 or 1 is neither spoken nor drawn; from 2 on, the number follows the emoji.
  const what = count > 1 ? `${emoji} ${count}` : emoji
  const colours = mine
    ? { borderColor: look.amber, backgroundColor: look.isNight ? look.raised : look.amberTint }
    : { borderColor: look.line, backgroundColor: look.sheet }
  return (
    <Pressable
      role="button"
      aria-label={tr(mine ? 'emoji.reaction.mine' : 'emoji.reaction.add', { what })}
      hitSlop={{ top: 9, bottom: 9, left: 4, right: 4 }}
      onPress={onPress}
      onLongPress={onLongPress}
      style={({ pressed }) => [styles.pill, colours, { height: size + 8, opacity: pressed ? 0.75 : 1 }]}
    >
      <ReactionEmoji id={id} emoji={emoji} index={index} size={size} />
      {count > 1 && (
        <View style={styles.count}>
          <Text style={face(look, 'semibold', 11.5, { color: look.inkSoft })}>{count}</Text>
        </View>
      )}
    </Pressable>
  )
}

const styles = StyleSheet.create({
  pill: { flexDirection: 'row', alignItems: 'center', paddingHorizontal: 7, borderWidth: 1, borderRadius: 999 },
  count: { marginLeft: 4 },
})
