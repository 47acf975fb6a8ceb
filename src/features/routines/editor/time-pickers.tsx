import { StyleSheet, View } from 'react-native'
import { hourLabel, parseTime, storedTime } from '@/core/days'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { QuietButton } from '@/ui/notebook-kit'
import { Chip, ChipRow, LinkText, Soft } from '@/ui/screen-kit'
import { type RoutinePart, timeWords } from '../routine-rules'
import { shiftTime } from './draft-rules'

type Hours = Record<RoutinePart, number[]>

const REMIND_HOURS: Hours = { morning: [6, 7, 8, 9], evening: [20, 21, 22, 23], anytime: [9, 12, 15, 18] }
const RAMADAN_HOURS: Hours = { morning: [3, 4, 5, 6], evening: [18, 20, 21, 22], anytime: [10, 14, 17, 21] }

type Props = {
  part: RoutinePart
  /** "07:30", or null for none. */
  at: string | null
  onChange: (at: string | null) => void
}

type ReminderProps = Props & { onRemind: () => void; notificationsOff: boolean }

/** When a routine is reminded of. */
export function ReminderPicker({ part, at, onChange, onRemind, notificationsOff }: ReminderProps) {
  const look = useNotebook()
  return (
    <View style={styles.column}>
      {parseTime(at) ? (
        <>
          <Text style={face(look, 'bold', 24, { letterSpacing: -0.5, lineHeight: 30 })}>{timeWords(at)}</Text>
          <Quarters at={at} onChange={onChange} />
          <Hours of={REMIND_HOURS[part]} at={at} onChange={onChange} />
          <LinkText label="No reminder" tone="quiet" onPress={() => onChange(null)} />
        </>
      ) : (
        <QuietButton label="Remind me" icon="notifications-outline" onPress={onRemind} style={styles.button} />
      )}
      {notificationsOff && (
        <Soft text="Notifications are off for Wendlow. Turn them on in your phone's settings to get this reminder." />
      )}
    </View>
  )
}

/** When it is reminded of instead, while Ramadan times are on. */
export function RamadanPicker({ part, at, onChange }: Props) {
  const look = useNotebook()
  return (
    <View style={styles.column}>
      <View>
        <Text style={face(look, 'regular', 14.5, { lineHeight: 20 })}>
          In Ramadan, remind me at
          {at && <Text style={face(look, 'semibold', 14.5)}> {timeWords(at)}</Text>}
        </Text>
        <Soft text="Only used while Ramadan times are on." />
      </View>
      {at && <Quarters small at={at} onChange={onChange} />}
      <Hours small of={RAMADAN_HOURS[part]} at={at} onChange={onChange} />
      {at && <LinkText label="No Ramadan time" tone="quiet" onPress={() => onChange(null)} />}
    </View>
  )
}

type RowProps = Omit<Props, 'part'> & { small?: boolean }

const Quarters = ({ at, onChange, small }: RowProps) => (
  <ChipRow>
    <Chip small={small} label="15 min earlier" onPress={() => onChange(shiftTime(at, -15))} />
    <Chip small={small} label="15 min later" onPress={() => onChange(shiftTime(at, 15))} />
  </ChipRow>
)

const Hours = ({ of, at, onChange, small }: RowProps & { of: number[] }) => (
  <ChipRow>
    {of.map((hour) => (
      <Chip
        key={hour}
        small={small}
        label={hourLabel(hour)}
        selected={at === storedTime(hour, 0)}
        onPress={() => onChange(storedTime(hour, 0))}
      />
    ))}
  </ChipRow>
)

const styles = StyleSheet.create({ column: { gap: 10 }, button: { alignSelf: 'flex-start' } })
