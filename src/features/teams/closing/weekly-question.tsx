import { StyleSheet } from 'react-native'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { success } from '@/ui/haptics'
import { Card, CardHead, Chip } from '@/ui/notebook-kit'
import { ChipRow, ErrorLine, Soft, useLastPress } from '@/ui/screen-kit'
import { ASK_HOUR, DEFAULT_ASK_WEEKDAY, WEEKDAY_NAMES } from '../closing-rules'
import { setAskWeekday } from '../closing-store'
import type { TeamVision } from '../team-rules'
import { useSaved } from './use-saved'

type Props = { vision: TeamVision /** The owner or a co-lead. */; canEdit: boolean }

const FROM_MONDAY = [1, 2, 3, 4, 5, 6, 0]
const HOUR = `${ASK_HOUR - 12} pm`

/** On which day everybody in a goal is asked what moved. */
export function WeeklyQuestion({ vision, canEdit }: Props) {
  const look = useNotebook()
  const [saved, show] = useSaved(vision, vision.askWeekday)
  const days = useLastPress<number | null>(`weekly question ${vision.id}`, { stored: (_id, picked) => show(picked) })
  const day = days.shown(vision.id, saved)
  if (!canEdit && day === null) return null

  const pick = async (picked: number | null) => {
    if (picked === day) return
    const stored = await days.press(vision.id, day, picked, (next) => setAskWeekday(vision.id, next))
    if (stored === picked) success()
  }
  return (
    <Card style={styles.card}>
      <CardHead title="The weekly question" />
      <Text role="heading" aria-level={3} style={face(look, 'bold', 17, { lineHeight: 23 })}>
        What moved for you this week?
      </Text>
      <Soft
        text={
          day === null
            ? `Off. Pick a day and everyone is asked once that day at ${HOUR}, if they allow reminders. Answers are this week's notes.`
            : `Asked every ${WEEKDAY_NAMES[day]} at ${HOUR}, if you allow reminders. Answers are this week's notes. Missing a week shows nothing to anyone.`
        }
      />
      {canEdit && (
        <ChipRow style={styles.days}>
          <Chip label="Off" selected={day === null} onPress={() => void pick(null)} />
          {FROM_MONDAY.map((weekday) => (
            <Chip
              key={weekday}
              label={WEEKDAY_NAMES[weekday]?.slice(0, 3) ?? ''}
              selected={day === weekday}
              onPress={() => void pick(weekday)}
            />
          ))}
        </ChipRow>
      )}
      {canEdit && day === null && <Soft size={13} text={`Most teams pick ${WEEKDAY_NAMES[DEFAULT_ASK_WEEKDAY]}.`} />}
      <ErrorLine text={days.errorOf(vision.id)} />
    </Card>
  )
}

const styles = StyleSheet.create({ card: { gap: 8 }, days: { marginTop: 4 } })
