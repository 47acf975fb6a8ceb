import { Sheet } from '@/ui/motion-kit'
import { QuietButton } from '@/ui/notebook-kit'
import { Chip, ChipRow, SheetTitle, Soft } from '@/ui/screen-kit'

const MINUTES = [15, 30, 45, 60, 90]

type Props = {
  visible: boolean
  /** The screen was open for minutes alone: the time since then may be right. */
  justNow: boolean
  onClose: () => void
  /** None for the time since the workout began. */
  onChoose: (minutes: number | null) => void
}

/** Asks how long a workout was, where the time since its start can't be right. */
export const LengthSheet = ({ visible, justNow, onClose, onChoose }: Props) => (
  <Sheet visible={visible} onClose={onClose} style={{ gap: 14 }}>
    <SheetTitle text="How long was it?" />
    <Soft text="So the day says how long you trained, not how long this screen was open." />
    <ChipRow>
      {MINUTES.map((minutes) => (
        <Chip key={minutes} label={`${minutes} min`} onPress={() => onChoose(minutes)} />
      ))}
    </ChipRow>
    {justNow && (
      <QuietButton label="It was just now" style={{ alignSelf: 'flex-start' }} onPress={() => onChoose(null)} />
    )}
  </Sheet>
)
