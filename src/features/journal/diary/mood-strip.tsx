/*
 * Draws the moods as chips in a row that scrolls sideways, and hands a press to onPick. The chosen
 * mood belongs to the parent. The strip keeps just two refs, where each chip lies and which one
 * was pressed last, so that its effect scrolls to a mood that came with the page and leaves a
 * pressed one where it is.
 */
import { type ComponentRef, useEffect, useRef } from 'react'
import { ScrollView, StyleSheet } from 'react-native'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { MOOD_EMOJI, MOOD_LABEL, MOODS, type Mood } from '@/features/moods/mood-rules'
import { hasMouse } from '@/platform/pointer'
import { AnimatedEmoji } from '@/ui/emoji/animated-emoji'
import { select } from '@/ui/haptics'
import { PressableScale } from '@/ui/motion/press'

/**
 * The emojis that aren't chosen start one after another: the first after 200 ms, the second after
 * 255, the fifth after 420. The chosen one doesn't wait.
 */
const FIRST_MS = 200
const STAGGER_MS = 55
/** So much of the mood before it shows that there is more on that side. */
const BEFORE_CHOSEN = 60

type Props = { mood: string | null; disabled: boolean; onPick: (mood: Mood | null) => void }

/** The moods in one row, so that the page itself stays within reach. */
export function MoodStrip({ mood, disabled, onPick }: Props) {
  const look = useNotebook()
  const strip = useRef<ComponentRef<typeof ScrollView>>(null)
  const places = useRef<Partial<Record<string, number>>>({})
  const pressed = useRef<string | null>(null)

  // A mood that comes with the page may lie beyond the edge; one that was pressed is in view.
  useEffect(() => {
    // Undefined also for a chip that hasn't been laid out yet; then the row stays where it is.
    const place = mood && mood !== pressed.current ? places.current[mood] : undefined
    // A chip at 300 scrolls the row to 240. One at 18 would give -42, so the row stays at 0.
    if (place !== undefined) strip.current?.scrollTo({ x: Math.max(0, place - BEFORE_CHOSEN), animated: false })
  }, [mood])

  return (
    <ScrollView
      ref={strip}
      horizontal
      showsHorizontalScrollIndicator={hasMouse}
      keyboardShouldPersistTaps="handled"
      style={styles.strip}
      contentContainerStyle={styles.row}
    >
      {MOODS.map((key, place) => {
        // A shut strip dims the other chips but not this one, so the day's mood stays easy to
        // read.
        const chosen = key === mood
        return (
          <PressableScale
            key={key}
            scaleTo={0.94}
            aria-label={MOOD_LABEL[key]}
            aria-selected={chosen}
            disabled={disabled}
            onLayout={({ nativeEvent }) => {
              places.current[key] = nativeEvent.layout.x
            }}
            onPress={() => {
              select()
              pressed.current = key
              // Pressing the chosen mood again takes it back.
              onPick(chosen ? null : key)
            }}
            style={[
              styles.chip,
              {
                backgroundColor: chosen ? look.ink : look.sheet,
                borderColor: chosen ? look.ink : look.lineStrong,
              },
              disabled && !chosen && styles.off,
            ]}
          >
            <AnimatedEmoji
              emoji={MOOD_EMOJI[key]}
              size={22}
              playKey={chosen ? 'chosen' : 'not'}
              delay={chosen ? 0 : FIRST_MS + STAGGER_MS * place}
            />
            <Text style={face(look, 'semibold', 13, { color: chosen ? look.page : look.ink, lineHeight: 17 })}>
              {MOOD_LABEL[key]}
            </Text>
          </PressableScale>
        )
      })}
    </ScrollView>
  )
}

/**
 * The margin of -18 and the padding of 18 cancel out: the first chip starts in line with the rest,
 * yet the row can scroll 18 further out on both sides.
 */
const styles = StyleSheet.create({
  strip: { marginHorizontal: -18, flexGrow: 0 },
  row: { paddingHorizontal: 18, paddingVertical: 2, gap: 8 },
  chip: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 6,
    minHeight: 40,
    paddingLeft: 9,
    paddingRight: 13,
    paddingVertical: 7,
    borderWidth: 1,
    borderRadius: 999,
  },
  off: { opacity: 0.6 },
})
