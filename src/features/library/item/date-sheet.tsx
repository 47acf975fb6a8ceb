import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { useToday } from '@/core/day/use-today'
import { monthOf, shiftDay } from '@/core/days'
import { Sheet } from '@/ui/motion-kit'
import { Chip } from '@/ui/notebook-kit'
import { ChipRow, MonthGrid, MonthMover, SheetTitle } from '@/ui/screen-kit'

type Picking = {
  title: string
  value: string | null
  /** Null stands for no date, which is offered only where there is one to take away. */
  onPick: (day: string | null) => void
  canClear?: boolean
  /** The first day that can be picked. */
  first?: string | null
}

/** Asks for a day up to today. It tells what was picked, and closing it is the caller's. */
export const DateSheet = ({ visible, onClose, ...picking }: Picking & { visible: boolean; onClose: () => void }) => (
  <Sheet visible={visible} onClose={onClose}>
    <Days key={`${picking.title} ${picking.value}`} {...picking} />
  </Sheet>
)

function Days({ title, value, onPick, canClear = false, first }: Picking) {
  const today = useToday()
  const yesterday = shiftDay(today, -1)
  const [month, setMonth] = useState(monthOf(value ?? today))
  const quick = [
    { label: 'Today', day: today },
    { label: 'Yesterday', day: yesterday },
  ].filter(({ day }) => !first || day >= first)
  return (
    <>
      <SheetTitle text={title} />
      <View style={styles.month}>
        <MonthMover value={month} onChange={setMonth} max={monthOf(today)} />
      </View>
      <MonthGrid month={month} today={today} chosen={value} first={first ?? undefined} last={today} onPick={onPick} />
      <ChipRow style={styles.quick}>
        {quick.map(({ label, day }) => (
          <Chip key={day} label={label} selected={day === value} onPress={() => onPick(day)} />
        ))}
        {canClear && value && <Chip label="No date" icon="close" onPress={() => onPick(null)} />}
      </ChipRow>
    </>
  )
}

const styles = StyleSheet.create({ month: { marginTop: 12 }, quick: { marginTop: 12 } })
