import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { timeWords } from '@/core/date-words'
import { WEEKDAYS } from '@/core/days'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { Card, Chip, SwitchRow } from '@/ui/notebook-kit'
import { ChipRow, ErrorLine, LinkText } from '@/ui/screen-kit'
import { useReviewTime } from '../use-review-time'

const HOURS = [8, 12, 17, 19, 21]

/** "7 PM", and "19:00" where a phone counts to 24: there an hour alone would be any number. */
function hourWords(hour: number): string {
  const at = new Date(2026, 0, 1, hour)
  const alone = new Intl.DateTimeFormat(undefined, { hour: 'numeric' })
  return alone.resolvedOptions().hour12 ? alone.format(at) : timeWords(at)
}

/** When the review comes. */
export function TimeCard({ uid }: { uid: string }) {
  const look = useNotebook()
  const { settings, put, error } = useReviewTime(uid)
  const [open, setOpen] = useState(false)
  if (!settings) return null
  const { weekday, hour, remind } = settings
  return (
    <Card style={styles.card}>
      <View style={styles.head}>
        <Text style={face(look, 'medium', 14.5, { ...styles.words, lineHeight: 21 })}>
          {`Weekly review: ${WEEKDAYS[weekday]}s at ${hourWords(hour)}${remind ? '' : ', no reminder'}`}
        </Text>
        <LinkText
          label={open ? 'Done' : 'Change'}
          spoken={open ? undefined : 'Change the time of the review'}
          onPress={() => setOpen(!open)}
        />
      </View>
      {open && (
        <>
          <SwitchRow title="Remind me with a notification" value={remind} onChange={(on) => void put({ remind: on })} />
          <ChipRow>
            {WEEKDAYS.map((name, day) => (
              <Chip
                key={name}
                label={name.slice(0, 3)}
                selected={day === weekday}
                onPress={() => void put({ weekday: day })}
              />
            ))}
          </ChipRow>
          <ChipRow>
            {HOURS.map((one) => (
              <Chip key={one} label={hourWords(one)} selected={one === hour} onPress={() => void put({ hour: one })} />
            ))}
          </ChipRow>
        </>
      )}
      <ErrorLine text={error} />
    </Card>
  )
}

const styles = StyleSheet.create({
  card: { gap: 12 },
  head: { flexDirection: 'row', alignItems: 'center', gap: 12 },
  words: { flex: 1 },
})
