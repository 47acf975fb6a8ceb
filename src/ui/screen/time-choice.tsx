import { View } from 'react-native'
import { hourLabel } from '@/core/days'
import { Chip } from '@/ui/notebook/chip'
import { ChipRow, ScrollRow } from './rows'

/** A day's hours as people live it: the morning first, the night at the end. */
export const DAY_HOURS = Array.from({ length: 24 }, (_, hour) => (hour + 6) % 24)

const QUARTERS = [0, 15, 30, 45]

type Props = {
  /** What the time is for, for a screen reader. */
  label: string
  hour: number | null
  onHour: (hour: number) => void
  hours?: readonly number[]
  /** With it the quarters of the hour are offered too. */
  onMinute?: (minute: number) => void
  minute?: number
  /** How an hour is written, where a screen has its own way. */
  write?: (hour: number) => string
  /** The room between the row and the edge of what it stands on. */
  edge?: number
  disabled?: boolean
}

/** Chooses a time of day from hours in a row that opens at the chosen one. */
export function TimeChoice({
  label,
  hour,
  onHour,
  hours = DAY_HOURS,
  minute = 0,
  onMinute,
  write = hourLabel,
  edge,
  disabled,
}: Props) {
  return (
    <View style={{ gap: 8 }}>
      <ScrollRow label={label} edge={edge} chosen={Math.max(0, hours.indexOf(hour ?? -1))}>
        {hours.map((choice) => (
          <Chip
            key={choice}
            label={write(choice)}
            selected={choice === hour}
            disabled={disabled}
            onPress={() => onHour(choice)}
          />
        ))}
      </ScrollRow>
      {onMinute && (
        <ChipRow>
          {QUARTERS.map((choice) => (
            <Chip
              key={choice}
              label={`:${String(choice).padStart(2, '0')}`}
              selected={choice === minute}
              disabled={disabled}
              onPress={() => onMinute(choice)}
            />
          ))}
        </ChipRow>
      )}
    </View>
  )
}
