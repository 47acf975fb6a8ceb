import { StyleSheet, View } from 'react-native'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { Icon } from '@/ui/icon'
import { Chip } from '@/ui/notebook-kit'
import { SPEEDS } from './walkie-rules'

type Props = {
  /** Whose note it is and how long; null while nothing plays. */
  words: string | null
  speed: number
  onSpeed: (speed: number) => void
}

export function NowPlaying({ words, speed, onSpeed }: Props) {
  const look = useNotebook()
  return (
    <View style={[styles.bar, { backgroundColor: look.raised }]}>
      <Icon
        name={words ? 'volume-high-outline' : 'volume-mute-outline'}
        size={18}
        color={words ? look.amberText : look.inkFaint}
      />
      <Text
        numberOfLines={1}
        aria-live="polite"
        style={face(look, 'medium', 14, { flex: 1, color: words ? look.ink : look.inkSoft, lineHeight: 20 })}
      >
        {words ?? 'Nothing playing'}
      </Text>
      <View role="group" aria-label="Speed" style={styles.speeds}>
        {SPEEDS.map((one) => (
          <Chip key={one} small label={`${one}x`} selected={one === speed} onPress={() => onSpeed(one)} />
        ))}
      </View>
    </View>
  )
}

const styles = StyleSheet.create({
  bar: {
    minHeight: 46,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 8,
    marginHorizontal: 20,
    paddingVertical: 7,
    paddingLeft: 12,
    paddingRight: 8,
    borderRadius: 14,
  },
  speeds: { flexDirection: 'row', gap: 5 },
})
