import { StyleSheet, View } from 'react-native'
import { useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { musclesLine } from './library'
import { type DbExercise, MUSCLE_WORD } from './words'

/** The muscles of an exercise; those that do most of the work are filled. */
export function MuscleTags({ x, max = 4 }: { x: DbExercise; max?: number }) {
  const look = useNotebook()
  return (
    <View accessible aria-label={musclesLine(x)} style={styles.row}>
      {[...x.primary, ...x.secondary].slice(0, max).map((muscle) => {
        const primary = x.primary.includes(muscle)
        const edge = primary ? look.amberTint : look.line
        return (
          <View
            key={muscle}
            style={[styles.tag, { borderColor: edge }, primary && { backgroundColor: look.amberTint }]}
          >
            <Text style={[styles.word, { color: primary ? look.amberText : look.inkSoft }]}>{MUSCLE_WORD[muscle]}</Text>
          </View>
        )
      })}
    </View>
  )
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', flexWrap: 'wrap', gap: 5 },
  tag: { borderWidth: 1, borderRadius: 999, paddingHorizontal: 8, paddingVertical: 1 },
  word: { fontSize: 11.5, lineHeight: 16, fontWeight: '600' },
})
