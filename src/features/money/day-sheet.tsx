/*
 * Lets a day be picked by two shortcuts or by moving from day to day, up to today. It keeps no day
 * itself: each choice goes to `onDay` and comes back as `day`.
 */
import { shiftDay } from '@/core/days'
import { Sheet } from '@/ui/motion-kit'
import { QuietButton } from '@/ui/notebook-kit'
import { Chip, ChipRow, DayMover, SheetTitle } from '@/ui/screen-kit'

type Props = { visible: boolean; day: string; today: string; onDay: (day: string) => void; onClose: () => void }

/** On which day something was spent. */
export function DaySheet({ visible, day, today, onDay, onClose }: Props) {
  const yesterday = shiftDay(today, -1)
  // A shortcut reports its day and closes the sheet. DayMover calls `onDay` alone, so one can go
  // on moving.
  const choose = (chosen: string) => () => {
    onDay(chosen)
    onClose()
  }
  return (
    <Sheet
      visible={visible}
      onClose={onClose}
      style={{ gap: 18 }}
      foot={<QuietButton label="Done" onPress={onClose} />}
    >
      <SheetTitle text="Which day was it?" />
      <ChipRow>
        <Chip label="Today" selected={day === today} onPress={choose(today)} />
        <Chip label="Yesterday" selected={day === yesterday} onPress={choose(yesterday)} />
      </ChipRow>
      <DayMover value={day} max={today} onChange={onDay} />
    </Sheet>
  )
}
