/*
 * Shows a label, a choice of hours and a note below, if there is one. It keeps no state: the hour
 * comes from the caller and a pick goes back through onPick.
 */
import { StyleSheet } from 'react-native'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { formatHour } from '@/features/notifications/writing-rules'
import { appear, Gliding } from '@/ui/motion-kit'
import { TimeChoice } from '@/ui/screen-kit'

/**
 * 0 to 23, midnight first.
 */
const ALL_HOURS = Array.from({ length: 24 }, (_, hour) => hour)

type Props = {
  label: string
  hour: number
  /**
   * Offered in the order given, so a list may run past midnight, as 23, 0 does.
   */
  hours?: number[]
  /** What the choice leads to, where that isn't plain. */
  note?: string | null
  onPick: (hour: number) => void
}

/**
 * The note is announced politely when it changes, since picking an hour can alter it.
 */
export function HourPicker({ label, hour, hours = ALL_HOURS, note, onPick }: Props) {
  const look = useNotebook()
  return (
    <Gliding entering={appear()} style={styles.picker}>
      <Text style={face(look, 'medium', 13.5, { ...styles.label, color: look.inkSoft })}>{label}</Text>
      <TimeChoice label={label} hour={hour} hours={hours} write={formatHour} onHour={onPick} />
      {!!note && (
        <Text aria-live="polite" style={face(look, 'regular', 13, { ...styles.note, color: look.inkSoft })}>
          {note}
        </Text>
      )}
    </Gliding>
  )
}

const styles = StyleSheet.create({
  picker: { marginTop: 10 },
  label: { lineHeight: 18, marginBottom: 6 },
  note: { lineHeight: 18, marginTop: 6 },
})
