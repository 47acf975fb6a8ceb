import { type GestureResponderEvent, StyleSheet, useWindowDimensions, View } from 'react-native'
import Svg, { Path } from 'react-native-svg'
import { dateWords } from '@/core/date-words'
import { face, type NotebookLook, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { select } from '@/ui/haptics'
import { dayState } from './day-card'
import { dayAt, placeOf, stepFrom, WEEKS } from './history-rules'
import type { DayLog } from './page-store'

const GAP = 3
const ROUND = 3
const SMALLEST = 10
/** What the squares leave of the screen's width: its sides, the gaps and the weekdays. */
const BESIDE = 100
const WIDEST = 390

/** How a day's square is drawn. */
export function squareLooks(look: NotebookLook, color: string) {
  return {
    done: { fill: color, stroke: color, strokeWidth: 0 },
    skipped: { fill: look.isNight ? 'none' : `${color}33`, stroke: `${color}66`, strokeWidth: 1 },
    open: { fill: look.sheet, stroke: look.line, strokeWidth: 1 },
  }
}
type Look = keyof ReturnType<typeof squareLooks>

type Props = {
  logs: DayLog[]
  today: string
  /** The habit's colour. */
  color: string
  selected: string | null
  onSelect: (day: string | null) => void
}

/**
 * The last 17 weeks, a column for each. It is one picture with one area to press: squares this small can't be hit singly,
 * and a hundred buttons would be slow. With a keyboard or a screen reader one steps from day to day.
 */
export function HistoryGrid({ logs, today, color, selected, onSelect }: Props) {
  const look = useNotebook()
  const width = Math.min(WIDEST, useWindowDimensions().width)
  const side = Math.max(SMALLEST, Math.floor((width - BESIDE) / WEEKS))
  const step = side + GAP

  const byDay = new Map(logs.map((log) => [log.date, log]))
  const paths: Record<Look, string> = { done: '', skipped: '', open: '' }
  for (let column = 0; column < WEEKS; column++) {
    for (let row = 0; row < 7; row++) {
      const day = dayAt(column, row, today)
      if (!day) continue
      const status = byDay.get(day)?.status
      const kind = status === 'done' || status === 'skipped' ? status : 'open'
      paths[kind] += square(column * step, row * step, side, kind === 'done' ? 0 : 0.5)
    }
  }
  const looks = squareLooks(look, color)
  const chosen = selected ? placeOf(selected, today) : null

  const press = ({ nativeEvent }: GestureResponderEvent) => {
    const day = dayAt((nativeEvent.locationX + GAP / 2) / step, (nativeEvent.locationY + GAP / 2) / step, today)
    if (!day) return
    select()
    onSelect(day === selected ? null : day)
  }
  const move = (by: -1 | 1) => onSelect(stepFrom(selected, by, today))
  const size = { width: WEEKS * step - GAP, height: 7 * step - GAP }
  return (
    <View style={styles.row}>
      <View aria-hidden style={{ gap: GAP }}>
        {['', 'M', '', 'W', '', 'F', ''].map((letter, row) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: always seven rows, each in its place
          <View key={row} style={[styles.weekday, { height: side }]}>
            <Text allowFontScaling={false} style={face(look, 'medium', 10, { lineHeight: 12, color: look.inkSoft })}>
              {letter}
            </Text>
          </View>
        ))}
      </View>
      <View
        accessible
        focusable
        role="slider"
        aria-label="Days of the last 17 weeks"
        aria-valuemin={0}
        aria-valuemax={WEEKS * 7 - 1}
        aria-valuenow={chosen ? chosen.column * 7 + chosen.row : 0}
        aria-valuetext={
          selected ? `${dateWords(selected, 'longDay')}, ${dayState(byDay.get(selected))}` : 'No day chosen'
        }
        accessibilityActions={[{ name: 'increment' }, { name: 'decrement' }]}
        onAccessibilityAction={({ nativeEvent }) => move(nativeEvent.actionName === 'increment' ? 1 : -1)}
        {...arrowKeys(move)}
        onStartShouldSetResponder={() => true}
        onResponderRelease={press}
        style={size}
      >
        <Svg {...size} style={styles.picture}>
          {(['open', 'skipped', 'done'] as const).map((kind) => (
            <Path key={kind} d={paths[kind]} {...looks[kind]} />
          ))}
          {chosen && (
            <Path
              d={square(chosen.column * step, chosen.row * step, side, 0.75)}
              fill="none"
              stroke={look.ink}
              strokeWidth={1.5}
            />
          )}
        </Svg>
      </View>
    </View>
  )
}

/** A browser's arrow keys do what a phone's screen reader does by a swipe. */
const arrowKeys = (move: (by: -1 | 1) => void) => ({
  onKeyDown: (event: { key?: string; preventDefault?: () => void }) => {
    const by = event.key === 'ArrowLeft' || event.key === 'ArrowUp' ? -1 : /^Arrow/.test(event.key ?? '') ? 1 : 0
    if (by === 0) return
    event.preventDefault?.()
    move(by)
  },
})

/** A rounded square, drawn so far inside its edges that its line isn't cut. */
function square(left: number, top: number, side: number, inset: number): string {
  const edge = side - 2 * (ROUND + inset)
  const corner = (x: number, y: number) => `a${ROUND} ${ROUND} 0 0 1 ${x * ROUND} ${y * ROUND}`
  return (
    `M${left + inset + ROUND} ${top + inset}h${edge}${corner(1, 1)}v${edge}${corner(-1, 1)}` +
    `h${-edge}${corner(-1, -1)}v${-edge}${corner(1, -1)}z`
  )
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', justifyContent: 'space-between' },
  weekday: { justifyContent: 'center' },
  picture: { pointerEvents: 'none' },
})
