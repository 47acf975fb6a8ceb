import { StyleSheet, View, type ViewStyle } from 'react-native'
import { WEEKDAYS } from '@/core/days'
import { face, type NotebookLook, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { Icon, type IconName } from '@/ui/icon'
import type { PactMark, PactWeekCell } from '../pact-rules'

const CELL = 24
/** In the legend. */
const SMALL = 0.6

/** How a screen reader says each, and its sign. "dot" stands for a day that asked nothing of them. */
const MARKS: Record<PactMark, { spoken: string; sign?: IconName | 'dot' }> = {
  done: { spoken: 'done' },
  skipped: { spoken: 'skipped', sign: 'remove' },
  away: { spoken: 'away', sign: 'pause' },
  frozen: { spoken: 'kept by a freeze', sign: 'snow' },
  missed: { spoken: 'missed', sign: 'close' },
  open: { spoken: 'not yet' },
  future: { spoken: 'still to come' },
  off: { spoken: 'a day off', sign: 'dot' },
  before: { spoken: 'before the pact', sign: 'dot' },
}

function cellLook(look: NotebookLook, mark: PactMark, isToday: boolean): ViewStyle {
  const { green, raised, line, lineStrong, ink } = look
  switch (mark) {
    case 'done':
      return { backgroundColor: green, borderColor: green }
    case 'skipped':
      return { backgroundColor: raised, borderColor: lineStrong }
    case 'away':
      return { backgroundColor: raised, borderColor: line }
    case 'open':
      return isToday ? { borderColor: ink, borderWidth: 2 } : { borderColor: lineStrong }
    case 'missed':
      return { borderColor: lineStrong }
    case 'future':
      return { borderColor: line, opacity: 0.6 }
    case 'frozen':
      return { borderColor: line }
    default:
      return { borderColor: 'transparent' }
  }
}

function Cell({ mark, isToday = false, scale = 1 }: { mark: PactMark; isToday?: boolean; scale?: number }) {
  const look = useNotebook()
  const size = CELL * scale
  const { sign } = MARKS[mark]
  return (
    <View style={[styles.cell, { width: size, height: size, borderRadius: 7 * scale }, cellLook(look, mark, isToday)]}>
      {sign === 'dot' && <View style={[styles.dot, { backgroundColor: look.lineStrong }]} />}
      {sign && sign !== 'dot' && (
        <Icon name={sign} size={14 * scale} color={mark === 'missed' ? look.inkFaint : look.inkSoft} />
      )}
    </View>
  )
}

/** This week of each person, from Sunday. */
export function PactWeek({ rows }: { rows: { id: string; label: string; cells: PactWeekCell[] }[] }) {
  const look = useNotebook()
  const todayAt = rows[0]?.cells.findIndex(({ isToday }) => isToday)
  const spoken = (cells: PactWeekCell[]) => cells.map(({ mark }, day) => `${WEEKDAYS[day]} ${MARKS[mark].spoken}`)
  return (
    rows.length > 0 && (
      <View style={styles.week}>
        {rows.map(({ id, label, cells }) => (
          <View
            key={id}
            accessible
            role="img"
            aria-label={`${label} this week: ${spoken(cells).join(', ')}`}
            style={styles.row}
          >
            <Text numberOfLines={1} style={face(look, 'medium', 12.5, { ...styles.label, color: look.inkSoft })}>
              {/* There is room for a first name. */}
              {label.split(' ')[0]}
            </Text>
            {cells.map(({ date, mark, isToday }) => (
              <View key={date} style={styles.day}>
                <Cell mark={mark} isToday={isToday} />
              </View>
            ))}
          </View>
        ))}
        <View aria-hidden style={styles.row}>
          <View style={styles.label} />
          {WEEKDAYS.map((name, day) => (
            <View key={name} style={styles.day}>
              <Text
                style={face(look, day === todayAt ? 'bold' : 'medium', 11, {
                  lineHeight: 14,
                  color: day === todayAt ? look.ink : look.inkFaint,
                })}
              >
                {name.charAt(0)}
              </Text>
            </View>
          ))}
        </View>
      </View>
    )
  )
}

const LEGEND: [mark: PactMark, word: string][] = [
  ['done', 'done'],
  ['skipped', 'skipped'],
  ['away', 'away'],
  ['frozen', 'freeze'],
  ['missed', 'missed'],
]

/** What the signs of a week mean. */
export function PactWeekKey({ away = false }: { away?: boolean }) {
  const look = useNotebook()
  return (
    <View aria-hidden style={styles.legend}>
      {LEGEND.filter(([mark]) => away || mark !== 'away').map(([mark, word]) => (
        <View key={mark} style={styles.entry}>
          <Cell mark={mark} scale={SMALL} />
          <Text style={face(look, 'regular', 12, { lineHeight: 16, color: look.inkSoft })}>{word}</Text>
        </View>
      ))}
    </View>
  )
}

const styles = StyleSheet.create({
  week: { gap: 6 },
  row: { flexDirection: 'row', alignItems: 'center' },
  label: { width: 56, paddingRight: 6, lineHeight: 17 },
  day: { flex: 1, alignItems: 'center' },
  cell: { alignItems: 'center', justifyContent: 'center', borderWidth: 1.5 },
  dot: { width: 5, height: 5, borderRadius: 3 },
  legend: { flexDirection: 'row', flexWrap: 'wrap', columnGap: 12, rowGap: 4, marginTop: 10 },
  entry: { flexDirection: 'row', alignItems: 'center', gap: 5 },
})
