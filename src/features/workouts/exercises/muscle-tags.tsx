import { StyleSheet, View } from 'react-native'
import { Text } from '@/core/look/text'
import { useTheme } from '@/core/look/theme'
import { musclesLine } from './library'
import { type DbExercise, MUSCLE_WORD } from './words'

/** The muscles of an exercise; those that do most of the work are filled. */
export function MuscleTags({ x, max = 4 }: { x: DbExercise; max?: number }) {
  const palette = useTheme()
  return (
    <View accessible aria-label={musclesLine(x)} style={styles.row}>
      {[...x.primary, ...x.secondary].slice(0, max).map((muscle) => {
        const primary = x.primary.includes(muscle)
        const edge = primary ? palette.actionSoft : palette.border
        return (
          <View
            key={muscle}
            style={[styles.tag, { borderColor: edge }, primary && { backgroundColor: palette.actionSoft }]}
          >
            <Text style={[styles.word, { color: primary ? palette.actionSoftInk : palette.inkMid }]}>
              {MUSCLE_WORD[muscle]}
            </Text>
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
