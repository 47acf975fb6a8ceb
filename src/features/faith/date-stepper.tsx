import { dateWords } from '@/core/date-words'
import { shiftDay } from '@/core/days'
import { Mover } from '@/ui/screen/step-button'

type Props = { date: string; from: string; to: string; onChange: (date: string) => void }

/** Moves a date by a day, within its bounds. Held down, a button goes on to one that lies further away. */
export const DateStepper = ({ date, from, to, onChange }: Props) => (
  <Mover
    goesOn
    text={dateWords(date, 'shortDayAndYear')}
    back="Day before"
    canBack={date > from}
    onBack={() => onChange(shiftDay(date, -1))}
    forward="Day after"
    canForward={date < to}
    onForward={() => onChange(shiftDay(date, 1))}
  />
)
