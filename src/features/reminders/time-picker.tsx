import { useState } from 'react'
import { View } from 'react-native'
import { nextDays } from '@/core/date-words'
import { useNow, useToday } from '@/core/day/use-today'
import { instantOf } from '@/features/habits/reminder-rules'
import { Chip, PrintedButton } from '@/ui/notebook-kit'
import { type Action, ChipRow, ErrorLine, SectionLabel, Soft, TimeChoice } from '@/ui/screen-kit'
import { timeProblem, whenLabel } from './time-rules'

type Props = {
  label: string
  /** There is something to set. */
  canSet: boolean
  action: Action
  onSet: (at: Date) => void
}

/** A day of the next seven, and a time. */
export function TimePicker({ label, canSet, action, onSet }: Props) {
  const now = new Date(useNow())
  const days = nextDays(useToday())
  const [day, setDay] = useState<string | null>(null)
  const [hour, setHour] = useState<number | null>(null)
  const [minute, setMinute] = useState(0)
  const at = day !== null && hour !== null ? instantOf(day, { hour, minute }) : null
  const problem = at && timeProblem(at, now)
  return (
    <View style={{ gap: 10 }}>
      <View>
        <SectionLabel text="Day" />
        <ChipRow>
          {days.map(({ iso, label }, later) => (
            <Chip
              key={iso}
              label={['Today', 'Tomorrow'][later] ?? label}
              selected={iso === day}
              onPress={() => setDay(iso)}
            />
          ))}
        </ChipRow>
      </View>
      <View>
        <SectionLabel text="Time" />
        <TimeChoice label="Time" edge={20} hour={hour} onHour={setHour} minute={minute} onMinute={setMinute} />
      </View>
      {problem ? <ErrorLine text={problem} /> : at && <Soft text={whenLabel(at, now)} />}
      <PrintedButton
        wide
        label={label}
        loading={action.busy === 'picked'}
        disabled={!at || !!problem || !canSet || action.busy !== null}
        onPress={() => at && onSet(at)}
      />
    </View>
  )
}
