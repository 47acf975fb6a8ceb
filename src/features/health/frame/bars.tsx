import { StyleSheet, View } from 'react-native'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { useFontScale } from '@/platform/text-size'

type Props = {
  /** One a day, oldest first. Null is a day without a number, and only a dot. */
  values: (number | null)[]
  /** The last one, today, stands out. */
  highlightLast?: boolean
  /** Of the tallest bar. */
  height?: number
  /** Written above each bar, where there is room for it. */
  label?: (value: number) => string
  /** What the picture is for a screen reader. */
  name?: string
}

const MOST_LABELLED = 10
const LABEL = 16
const STUB = 3

/** A small chart of the last days. */
export function Bars({ values, highlightLast = true, height = 64, label, name = 'The last days as bars' }: Props) {
  const look = useNotebook()
  const fontScale = useFontScale()
  const dense = values.length > MOST_LABELLED
  const labelled = label !== undefined && !dense
  const top = Math.max(1, ...values.map((value) => value ?? 0))
  return (
    <View
      role="img"
      aria-label={name}
      style={[styles.row, { gap: dense ? 2 : 6, height: height + (labelled ? LABEL * fontScale : 0) }]}
    >
      {values.map((value, at) => {
        const strong = highlightLast && at === values.length - 1
        return (
          // biome-ignore lint/suspicious/noArrayIndexKey: the days keep their places
          <View key={at} style={styles.column}>
            {value === null ? (
              <View style={[styles.dot, { backgroundColor: look.lineStrong }]} />
            ) : (
              <>
                {labelled && (
                  <Text
                    numberOfLines={1}
                    style={face(look, strong ? 'semibold' : 'regular', 10.5, {
                      ...styles.label,
                      color: strong ? look.ink : look.inkSoft,
                    })}
                  >
                    {label(value)}
                  </Text>
                )}
                <View
                  style={[
                    styles.bar,
                    {
                      width: dense ? '82%' : '62%',
                      height: STUB + ((height - STUB) * value) / top,
                      backgroundColor: strong ? look.ink : look.inkFaint,
                      opacity: strong ? 1 : 0.55,
                    },
                  ]}
                />
              </>
            )}
          </View>
        )
      })}
    </View>
  )
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'flex-end' },
  column: { flex: 1, alignItems: 'center', justifyContent: 'flex-end' },
  label: { lineHeight: LABEL, textAlign: 'center' },
  bar: { borderRadius: 2.5 },
  dot: { width: 3, height: 3, borderRadius: 1.5 },
})
