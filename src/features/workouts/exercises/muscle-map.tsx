import { Fragment } from 'react'
import { StyleSheet, View } from 'react-native'
import { Path, Svg } from 'react-native-svg'
import { face, type NotebookLook, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { Soft } from '@/ui/screen-kit'
import { BACK, BODY, FRONT, HEAD, HIGH, type Region, WIDE } from './body-shapes'
import { levelOf, type MuscleLoad, type WorkLevel, workedLine } from './muscle-load'
import { MUSCLE_WORD } from './words'

const OTHER_SIDE = `translate(${WIDE} 0) scale(-1 1)`

const LEGEND = ['rested', 'a little', 'worked', 'most'] as const

/** By day the colour deepens with the work, by night an outline grows thicker: filled, all would glow alike. */
const SHADE = [1, 0.32, 0.62, 1]
const LINE = [0, 1, 2, 3.2] as const

const paint = (level: WorkLevel, look: NotebookLook) => {
  if (level === 0) return { fill: look.line }
  return look.isNight
    ? { fill: 'none', stroke: look.amber, strokeWidth: LINE[level] }
    : { fill: look.amber, fillOpacity: SHADE[level] }
}

/** Which muscles worked, on the body's front and back, with the most worked ones by name. */
export function MuscleMap({ load, empty = 'Nothing trained yet.' }: { load: MuscleLoad; empty?: string }) {
  return (
    <View style={styles.map}>
      <View style={styles.figures}>
        <Figure shapes={FRONT} load={load} label={spoken('Front', FRONT, load)} />
        <Figure shapes={BACK} load={load} label={spoken('Back', BACK, load)} />
      </View>
      <Legend />
      <Soft text={workedLine(load) || empty} style={styles.line} />
    </View>
  )
}

function spoken(side: string, shapes: Region[], load: MuscleLoad): string {
  const worked = shapes.filter(({ muscle }) => levelOf(load, muscle) > 0)
  const words = worked.map(({ muscle }) => MUSCLE_WORD[muscle].toLowerCase())
  return words.length > 0 ? `${side}, worked: ${words.join(', ')}` : `${side}, nothing worked`
}

export function Figure({ shapes, load, label }: { shapes: Region[]; load: MuscleLoad; label: string }) {
  const look = useNotebook()
  const skin = { fill: look.raised, stroke: look.lineStrong, strokeWidth: 1 }
  return (
    <View accessible role="img" aria-label={label}>
      <Svg width={110} height={220} viewBox={`0 0 ${WIDE} ${HIGH}`}>
        <Path d={HEAD} {...skin} />
        <Path d={BODY} {...skin} />
        {shapes.map(({ muscle, path, twin }) => {
          const colours = paint(levelOf(load, muscle), look)
          return (
            <Fragment key={muscle}>
              <Path d={path} {...colours} />
              {twin && <Path d={path} transform={OTHER_SIDE} {...colours} />}
            </Fragment>
          )
        })}
      </Svg>
    </View>
  )
}

function Legend() {
  const look = useNotebook()
  return (
    <View style={styles.legend}>
      {LEGEND.map((word, place) => {
        const level = place as WorkLevel
        const worked = look.isNight
          ? { borderColor: look.amber, borderWidth: LINE[level] }
          : { backgroundColor: look.amber, opacity: SHADE[level] }
        return (
          <View key={word} style={styles.key}>
            <View style={[styles.swatch, level === 0 ? { backgroundColor: look.line } : worked]} />
            <Text style={face(look, 'regular', 12, { color: look.inkSoft, lineHeight: 16 })}>{word}</Text>
          </View>
        )
      })}
    </View>
  )
}

const styles = StyleSheet.create({
  map: { gap: 12 },
  figures: { flexDirection: 'row', justifyContent: 'center', gap: 24 },
  legend: { flexDirection: 'row', flexWrap: 'wrap', justifyContent: 'center', columnGap: 14, rowGap: 4 },
  key: { flexDirection: 'row', alignItems: 'center', gap: 5 },
  swatch: { width: 13, height: 13, borderRadius: 4 },
  line: { textAlign: 'center' },
})
