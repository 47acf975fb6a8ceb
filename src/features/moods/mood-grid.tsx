import { StyleSheet, View } from 'react-native'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { AnimatedEmoji } from '@/ui/emoji/animated-emoji'
import { tap } from '@/ui/haptics'
import { PressableScale } from '@/ui/motion/press'
import { MOOD_EMOJI, MOOD_LABEL, MOODS, type Mood } from './mood-rules'

const STAGGER_MS = 55

type Props = {
  onPick: (mood: Mood) => void
  /** While it is saved the others step back. */
  saving?: Mood | null
  /** When the first emoji moves, in milliseconds. */
  delay: number
}

/** The sixteen moods, four in a row. */
export function MoodGrid({ onPick, saving = null, delay }: Props) {
  const look = useNotebook()
  return (
    <View style={styles.grid}>
      {MOODS.map((mood, place) => (
        <PressableScale
          key={mood}
          scaleTo={0.92}
          aria-label={`I feel ${MOOD_LABEL[mood]}`}
          aria-busy={saving === mood}
          disabled={saving !== null}
          onPress={() => {
            tap()
            onPick(mood)
          }}
          style={[
            styles.tile,
            saving === mood && { borderColor: look.ink, backgroundColor: look.raised },
            saving !== null && saving !== mood && styles.aside,
          ]}
        >
          <AnimatedEmoji emoji={MOOD_EMOJI[mood]} size={28} delay={delay + STAGGER_MS * place} />
          <Text
            numberOfLines={1}
            adjustsFontSizeToFit
            minimumFontScale={0.7}
            maxFontSizeMultiplier={1.15}
            style={face(look, 'medium', 11.5, { color: look.inkSoft, lineHeight: 15, textAlign: 'center' })}
          >
            {MOOD_LABEL[mood]}
          </Text>
        </PressableScale>
      ))}
    </View>
  )
}

const styles = StyleSheet.create({
  grid: { flexDirection: 'row', flexWrap: 'wrap' },
  tile: {
    width: '25%',
    alignItems: 'center',
    gap: 2,
    paddingVertical: 4,
    borderWidth: 1.5,
    borderColor: 'transparent',
    borderRadius: 14,
  },
  aside: { opacity: 0.5 },
})
