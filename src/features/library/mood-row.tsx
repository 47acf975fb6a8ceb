import { StyleSheet } from 'react-native'
import { useNotebook } from '@/core/look/notebook'
import { MOOD_EMOJI, MOOD_LABEL } from '@/features/moods/mood-rules'
import { AnimatedEmoji } from '@/ui/emoji/animated-emoji'
import { select } from '@/ui/haptics'
import { PressableScale } from '@/ui/motion/press'
import { ScrollRow } from '@/ui/screen/rows'
import { NOTE_MOODS, type NoteMood } from './item-rules'

type Props = {
  chosen: NoteMood | null
  /** A tap on the chosen one takes it away. */
  onChoose: (mood: NoteMood | null) => void
  /** As of `ScrollRow`. */
  edge?: number
}

/** How a thought or a kept line felt: thirteen moods beside each other. */
export function MoodRow({ chosen, onChoose, edge }: Props) {
  const look = useNotebook()
  return (
    <ScrollRow edge={edge} gap={6} chosen={chosen ? NOTE_MOODS.indexOf(chosen) : -1} label="How it felt">
      {NOTE_MOODS.map((mood) => {
        const isChosen = mood === chosen
        return (
          <PressableScale
            key={mood}
            scaleTo={0.9}
            aria-label={MOOD_LABEL[mood]}
            aria-selected={isChosen}
            onPress={() => {
              select()
              onChoose(isChosen ? null : mood)
            }}
            style={[
              styles.mood,
              isChosen
                ? { borderColor: look.amber, backgroundColor: look.amberTint }
                : { borderColor: look.lineStrong, backgroundColor: look.sheet },
            ]}
          >
            <AnimatedEmoji emoji={MOOD_EMOJI[mood]} size={22} play={isChosen} />
          </PressableScale>
        )
      })}
    </ScrollRow>
  )
}

const styles = StyleSheet.create({
  mood: { width: 44, height: 44, alignItems: 'center', justifyContent: 'center', borderWidth: 1.5, borderRadius: 22 },
})
