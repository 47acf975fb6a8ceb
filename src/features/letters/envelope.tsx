import { StyleSheet, View } from 'react-native'
import Animated from 'react-native-reanimated'
import Svg, { Path } from 'react-native-svg'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { PressableScale } from '@/ui/motion/press'
import { rise } from '@/ui/motion-kit'

type Props = {
  paper: { bg: string; ink: string; rule: string }
  /** A short text, such as an emoji. */
  stamp: string
  from: string
  subject?: string | null
  line: string
  /** More small words, in place of "Tap to open". */
  meta?: string
  /** One letter. */
  seal: string
  /** Its place among things that appear one after another. */
  index?: number
  onPress: () => void
}

const FLAP = 66

/** A closed letter. */
export function Envelope({ paper, stamp, from, subject, line, meta, seal, index = 0, onPress }: Props) {
  const look = useNotebook()
  const { bg, ink, rule } = paper
  return (
    <Animated.View entering={rise(index)}>
      <PressableScale
        scaleTo={0.985}
        aria-label={[from, subject, line, meta ?? 'Tap to open'].filter(Boolean).join('. ').replaceAll('.. ', '. ')}
        onPress={onPress}
        style={[styles.card, look.shadow, { backgroundColor: bg, borderColor: rule }]}
      >
        <View style={styles.clipped}>
          <Svg width="100%" height={FLAP} viewBox={`0 0 100 ${FLAP}`} preserveAspectRatio="none" style={styles.flap}>
            <Path
              d="M0 0 L50 60 L100 0 Z"
              fill={rule}
              stroke={rule}
              strokeWidth={1.4}
              vectorEffect="non-scaling-stroke"
            />
          </Svg>
          <View style={[styles.stamp, { borderColor: rule, backgroundColor: bg }]}>
            <Text allowFontScaling={false} style={styles.picture}>
              {stamp}
            </Text>
          </View>
          <View
            style={[
              styles.seal,
              look.isNight
                ? { backgroundColor: look.sheet, borderWidth: 1.5, borderColor: look.amber }
                : { backgroundColor: look.amber },
            ]}
          >
            <Text
              allowFontScaling={false}
              style={face(look, 'bold', 13, { lineHeight: 17, color: look.isNight ? look.amberText : look.amberInk })}
            >
              {seal}
            </Text>
          </View>
          <View style={styles.address}>
            <Text numberOfLines={1} style={face(look, 'bold', 16, { lineHeight: 21, color: ink })}>
              {from}
            </Text>
            {!!subject && (
              <Text numberOfLines={1} style={face(look, 'medium', 15, { lineHeight: 20, color: ink })}>
                {subject}
              </Text>
            )}
            <View style={meta ? styles.lines : styles.row}>
              <Text
                numberOfLines={meta ? 2 : 1}
                style={[
                  !meta && styles.line,
                  face(look, 'regular', 12, { lineHeight: 16, color: ink, opacity: meta ? 0.7 : 0.55 }),
                ]}
              >
                {line}
              </Text>
              {meta ? (
                <Text style={face(look, 'regular', 12, { lineHeight: 16, color: ink, opacity: 0.7 })}>{meta}</Text>
              ) : (
                <Text style={face(look, 'bold', 12, { lineHeight: 16, color: ink, opacity: 0.7 })}>Tap to open</Text>
              )}
            </View>
          </View>
        </View>
      </PressableScale>
    </Animated.View>
  )
}

const styles = StyleSheet.create({
  card: { borderWidth: 1, borderRadius: 16 },
  // The shadow lies outside of what is clipped.
  clipped: { borderRadius: 15, overflow: 'hidden' },
  flap: { position: 'absolute', left: 0, top: 0 },
  seal: {
    position: 'absolute',
    top: 46,
    alignSelf: 'center',
    width: 30,
    height: 30,
    borderRadius: 15,
    alignItems: 'center',
    justifyContent: 'center',
  },
  stamp: {
    position: 'absolute',
    top: 12,
    right: 14,
    width: 44,
    height: 52,
    alignItems: 'center',
    justifyContent: 'center',
    borderWidth: 1.5,
    borderStyle: 'dashed',
    borderRadius: 6,
  },
  picture: { fontSize: 22, lineHeight: 28 },
  // Larger text grows down, away from the seal.
  address: { minHeight: 136, justifyContent: 'flex-end', gap: 2, padding: 16, paddingTop: 80 },
  row: { flexDirection: 'row', alignItems: 'center', gap: 12 },
  lines: { gap: 2 },
  line: { flex: 1 },
})
