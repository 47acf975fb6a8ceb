import { StyleSheet, View } from 'react-native'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { Icon } from '@/ui/icon'
import { Chip } from '@/ui/notebook-kit'
import { useTight } from './use-tight'
import { SPEEDS } from './walkie-rules'

type Props = {
  /** Whose note it is, and how long; null while nothing plays. */
  note: { name: string; length: string } | null
  speed: number
  onSpeed: (speed: number) => void
}

export function NowPlaying({ note, speed, onSpeed }: Props) {
  const look = useNotebook()
  // Two lines then, whether something plays or not: nothing moves when it begins.
  const { isNarrow } = useTight()
  return (
    <View style={[styles.bar, { backgroundColor: look.raised }]}>
      <Icon
        name={note ? 'volume-high-outline' : 'volume-mute-outline'}
        size={18}
        color={note ? look.amberText : look.inkFaint}
      />
      <View aria-live="polite" style={[styles.words, isNarrow && styles.lines]}>
        <Text
          numberOfLines={isNarrow && !note ? 2 : 1}
          style={face(look, 'medium', 14, { flexShrink: 1, color: note ? look.ink : look.inkSoft, lineHeight: 20 })}
        >
          {note?.name ?? 'Nothing playing'}
        </Text>
        {/* A long name leaves it its room. */}
        {note && (
          <Text style={face(look, 'medium', 14, { lineHeight: 20 })}>
            {isNarrow ? note.length : `, ${note.length}`}
          </Text>
        )}
      </View>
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
  words: { flex: 1, flexDirection: 'row' },
  lines: { flexDirection: 'column' },
  speeds: { flexDirection: 'row', gap: 5 },
})
