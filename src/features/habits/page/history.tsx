import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import Svg, { Rect } from 'react-native-svg'
import { dateNear } from '@/core/date-words'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { ErrorLine, SectionLabel, useAction } from '@/ui/screen-kit'
import { habitHex } from '../looks'
import { setPastStatus, UNTICK_WORDS } from '../rule-ticks'
import { canBackfill, type DayStatus } from '../ticks-store'
import { DayCard } from './day-card'
import { HistoryGrid, squareLooks } from './history-grid'
import type { numbersOf } from './history-rules'
import type { DayLog, ShownHabit } from './page-store'

type Props = {
  uid: string
  habit: ShownHabit
  logs: DayLog[]
  numbers: ReturnType<typeof numbersOf>
  today: string
  onWritten: (day: string, status: DayStatus) => void
}

/** The last weeks as a picture, and the day that is pressed in it. */
export function History({ uid, habit, logs, numbers: { rateWords, skipped }, today, onWritten }: Props) {
  const look = useNotebook()
  const action = useAction()
  const [selected, setSelected] = useState<string | null>(null)
  const color = habitHex(look, habit.color)
  const looks = squareLooks(look, color)

  const set = (date: string, status: DayStatus) =>
    action.run(date, () => setPastStatus({ uid, habitId: habit.id, date, status, today }), {
      failed: { ...UNTICK_WORDS, otherwise: "That didn't save. Check your connection and try again." },
      feel: status === 'done' ? 'success' : 'none',
      after: () => onWritten(date, status),
    })
  return (
    <>
      <SectionLabel text="Last 17 weeks" />
      <Text style={face(look, 'regular', 14, { ...styles.hint, color: look.inkSoft })}>
        Tap any square to see that day.{rateWords && ` Kept ${rateWords}.`}
      </Text>
      <HistoryGrid logs={logs} today={today} color={color} selected={selected} onSelect={setSelected} />
      {action.errorAt && action.errorAt !== selected && (
        <ErrorLine text={`${dateNear(action.errorAt, today, 'longDay')}: ${action.error}`} />
      )}
      {selected && (
        <DayCard
          day={selected}
          today={today}
          log={logs.find(({ date }) => date === selected)}
          open={canBackfill(selected, today, habit.created_at)}
          saving={action.busy !== null}
          error={action.errorAt === selected ? action.error : null}
          onSet={(status) => set(selected, status)}
          onClose={() => setSelected(null)}
        />
      )}
      <View style={styles.legend}>
        <Meaning look={looks.done} words="done" />
        {skipped && <Meaning look={looks.skipped} words="skipped" />}
        <Meaning look={looks.open} words="nothing logged" />
      </View>
    </>
  )
}

function Meaning({ look, words }: { look: { fill: string; stroke: string; strokeWidth: number }; words: string }) {
  const notebook = useNotebook()
  return (
    <View style={styles.meaning}>
      <Svg width={13} height={13}>
        <Rect x={0.5} y={0.5} width={12} height={12} rx={3} {...look} />
      </Svg>
      <Text style={face(notebook, 'regular', 13, { lineHeight: 18, color: notebook.inkSoft })}>{words}</Text>
    </View>
  )
}

const styles = StyleSheet.create({
  hint: { lineHeight: 20, marginBottom: 12 },
  legend: { flexDirection: 'row', flexWrap: 'wrap', columnGap: 16, rowGap: 6, marginTop: 14 },
  meaning: { flexDirection: 'row', alignItems: 'center', gap: 6 },
})
