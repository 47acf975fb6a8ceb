import { Sheet } from '@/ui/motion-kit'
import { Chip, ChipRow, SheetTitle, Soft } from '@/ui/screen-kit'
import { platesFor, platesLine } from '../lift-rules'

const BARS = [20, 15]

type Props = {
  /** None closes the sheet. */
  kg: number | null
  bar: number
  onBar: (kg: number) => void
  onClose: () => void
}

/** What to put on a bar for a weight. */
export function PlatesSheet({ kg, bar, onBar, onClose }: Props) {
  const target = kg ?? 0
  const { perSide, loadedKg, exact } = platesFor(target, bar)
  const alone = target < bar ? 'Less than the bar on its own.' : 'Just the bar.'
  return (
    <Sheet visible={kg !== null} onClose={onClose} style={{ gap: 12 }}>
      <SheetTitle text={`Plates for ${target} kg`} />
      <Soft size={14.5} text={perSide.length > 0 ? `Each side: ${platesLine(perSide)}` : alone} />
      {!exact && target > bar && <Soft size={14.5} text={`Closest you can load: ${loadedKg} kg`} />}
      <Soft text="Bar" />
      <ChipRow>
        {BARS.map((one) => (
          <Chip key={one} label={`${one} kg`} selected={one === bar} onPress={() => onBar(one)} />
        ))}
      </ChipRow>
    </Sheet>
  )
}
