import { StyleSheet, View } from 'react-native'
import { momentWords } from '@/core/date-words'
import { useToday } from '@/core/day/use-today'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { bump, tap } from '@/ui/haptics'
import { Icon } from '@/ui/icon'
import { Pressable } from '@/ui/pressable'
import { lengthWords, type WalkieNote } from './walkie-rules'

type Props = {
  note: WalkieNote
  name: string
  isPlaying: boolean
  onPress: () => void
  /** For one's own: takes it back. */
  onHold?: () => void
  /** For those of others, where the server takes reports of them. */
  onReport?: () => void
}

export function NoteRow({ note, name, isPlaying, onPress, onHold, onReport }: Props) {
  const look = useNotebook()
  const facts = `${lengthWords(note.durationMs)}, ${momentWords(note.createdAt, useToday())}`
  return (
    <View style={[styles.row, isPlaying && { backgroundColor: look.raised }]}>
      <Pressable
        role="button"
        aria-label={`${name}, ${facts}`}
        aria-selected={isPlaying}
        onPress={() => {
          tap()
          onPress()
        }}
        onLongPress={
          onHold &&
          (() => {
            bump()
            onHold()
          })
        }
        style={({ pressed }) => [styles.note, pressed && styles.pressed]}
      >
        <Icon
          name={isPlaying ? 'pause-circle' : 'play-circle'}
          size={34}
          color={isPlaying ? look.amberText : look.ink}
        />
        <View style={styles.words}>
          <Text numberOfLines={1} style={face(look, 'semibold', 15, { lineHeight: 20 })}>
            {name}
          </Text>
          <Text numberOfLines={1} style={face(look, 'regular', 13, { color: look.inkSoft, lineHeight: 18 })}>
            {facts}
          </Text>
        </View>
      </Pressable>
      {onReport && (
        <Pressable
          role="button"
          aria-label={`Report this walkie note from ${name}`}
          onPress={() => {
            tap()
            onReport()
          }}
          style={({ pressed }) => [styles.flag, pressed && styles.pressed]}
        >
          <Icon name="flag-outline" size={17} color={look.inkFaint} />
        </Pressable>
      )}
    </View>
  )
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', marginVertical: 1, borderRadius: 12 },
  note: {
    flex: 1,
    minHeight: 54,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 10,
    paddingHorizontal: 8,
    paddingVertical: 6,
    borderRadius: 12,
  },
  words: { flex: 1 },
  flag: { width: 44, height: 44, alignItems: 'center', justifyContent: 'center', borderRadius: 22 },
  pressed: { opacity: 0.6 },
})
