import { useEffect, useRef, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import Animated, { useAnimatedStyle, useSharedValue, withDelay, withTiming } from 'react-native-reanimated'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import { capitals, face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { t } from '@/core/look/texts'
import { useKeyboardHeight } from '@/platform/keyboard'
import { Pressable } from '@/ui/pressable'
import { keptLift } from './kept-lift'
import { Lamp } from './lamp'
import { type MomentCard, receiveMoments } from './raise-moments'
import { Seal } from './seal'
import { ABOVE_TABS, overKeyboard } from './toast'
import { DUR, EASE, TRAVEL, timing } from './tokens'

const PLAIN = { stay: 3200, lamp: 40, swing: 6, seal: 54, title: 15.5 }
const MILESTONE = { stay: 4400, lamp: 44, swing: 8, seal: 66, title: 16.5 }

/** Shows the celebration cards. Mounted once, above the app and below the toasts. */
export function KeptHost() {
  const [card, setCard] = useState<MomentCard | null>(null)
  useEffect(() => receiveMoments(setCard), [])
  return card && <CardLayer card={card} onGone={() => setCard((now) => (now === card ? null : now))} />
}

function CardLayer({ card, onGone }: { card: MomentCard; onGone: () => void }) {
  const insets = useSafeAreaInsets()
  const keyboard = useKeyboardHeight()
  const shown = useSharedValue(0)
  const height = useRef(0)
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined)
  const { stay } = card.milestone ? MILESTONE : PLAIN

  const lift = () => {
    if (height.current > 0) keptLift.set(withTiming(height.current + 10, timing(DUR.base)))
  }
  const hide = () => {
    clearTimeout(timer.current)
    shown.set(withTiming(0, timing(DUR.base, EASE.in)))
    keptLift.set(withTiming(0, timing(DUR.base, EASE.in)))
    timer.current = setTimeout(onGone, DUR.base + 20)
  }

  // biome-ignore lint/correctness/useExhaustiveDependencies: each card has its own full stay, from its arrival
  useEffect(() => {
    shown.set(withDelay(160, withTiming(1, timing(DUR.calm))))
    lift()
    timer.current = setTimeout(hide, stay)
    return () => clearTimeout(timer.current)
  }, [card])
  useEffect(() => () => keptLift.set(0), [])

  const rising = useAnimatedStyle(() => ({
    opacity: shown.get(),
    transform: [{ translateY: (1 - shown.get()) * (TRAVEL.enter + 4) - overKeyboard(keyboard.get()) }],
  }))
  return (
    <View style={[styles.layer, { paddingBottom: insets.bottom + ABOVE_TABS }]}>
      <Animated.View
        aria-live="polite"
        style={[styles.place, rising]}
        onLayout={(event) => {
          height.current = event.nativeEvent.layout.height
          lift()
        }}
      >
        <Card card={card} onPress={hide} />
      </Animated.View>
    </View>
  )
}

function Card({ card, onPress }: { card: MomentCard; onPress: () => void }) {
  const look = useNotebook()
  const { value, unit, mark, title, sub, milestone } = card
  const size = milestone ? MILESTONE : PLAIN
  const kicker = milestone ? (card.kicker ?? t('kept.milestone')) : null
  return (
    <Pressable
      role="button"
      aria-label={`${title}. ${sub} Tap to close.`}
      onPress={onPress}
      style={[
        styles.card,
        look.shadow,
        { backgroundColor: look.sheet, borderColor: milestone ? look.amber : look.lineStrong },
      ]}
    >
      <Lamp size={size.lamp} swingDeg={size.swing} switchOnMount style={styles.lamp} />
      <View style={styles.words}>
        {kicker && (
          <Text
            style={face(look, 'bold', 11, {
              lineHeight: 15,
              letterSpacing: 1.2,
              textTransform: capitals,
              color: look.amberText,
            })}
          >
            {kicker}
          </Text>
        )}
        <Text numberOfLines={2} style={face(look, 'bold', size.title, { lineHeight: 21 })}>
          {title}
        </Text>
        <Text numberOfLines={2} style={face(look, 'regular', 13.5, { lineHeight: 19, color: look.inkSoft })}>
          {sub}
        </Text>
      </View>
      {(value > 0 || mark) && <Seal value={value} label={unit} size={size.seal} mark={mark} />}
    </Pressable>
  )
}

const styles = StyleSheet.create({
  layer: {
    ...StyleSheet.absoluteFill,
    justifyContent: 'flex-end',
    alignItems: 'center',
    paddingHorizontal: 14,
    pointerEvents: 'box-none',
  },
  place: { width: '100%', maxWidth: 560 },
  card: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 12,
    paddingVertical: 14,
    paddingHorizontal: 14,
    borderWidth: 1,
    borderRadius: 18,
  },
  // The drawing fills only the middle of its box.
  lamp: { marginHorizontal: -8 },
  words: { flex: 1, gap: 2 },
})
