import { StyleSheet, View } from 'react-native'
import { useLoad } from '@/core/data/use-load'
import { useToday } from '@/core/day/use-today'
import { mondayOf, shiftDay, weekdayOf } from '@/core/days'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { ReportLink } from '@/features/safety/report-link'
import { useHidden } from '@/features/safety/use-hidden'
import { Card } from '@/ui/notebook-kit'
import { SectionLabel, Soft } from '@/ui/screen-kit'
import { loadNotes } from './notes-store'

type Props = { visionId: string; uid: string; nameOf: (id: string) => string }

const THURSDAY = 4

/** Many look back on a week in the days after it: until Thursday what they wrote about it can still be read. */
export function LastWeekNotes({ visionId, uid, nameOf }: Props) {
  const look = useNotebook()
  const today = useToday()
  const weekday = weekdayOf(today)
  const monday = weekday >= 1 && weekday <= THURSDAY ? shiftDay(mondayOf(today), -7) : null
  const hidden = useHidden(uid)
  const { data } = useLoad(
    uid && monday && `team-notes:${uid}:${visionId}:${monday}`,
    () => loadNotes(visionId, monday ?? ''),
    ['team_check_ins'],
  )
  const shown = data?.state === 'ready' ? hidden.shown('team_note', data.value) : []
  if (!monday || shown.length === 0) return null
  const notes = shown
    .map((note) => ({ ...note, name: note.userId === uid ? 'You' : nameOf(note.userId) }))
    .sort((a, b) => Number(b.userId === uid) - Number(a.userId === uid) || a.name.localeCompare(b.name))
  return (
    <>
      <SectionLabel text="Last week" />
      <Card style={styles.card}>
        {notes.map(({ id, userId, name, content, onlyMe }) => (
          <View key={id} style={styles.note}>
            <Text style={face(look, 'bold', 14.5, { lineHeight: 20 })}>{name}</Text>
            <Text selectable style={face(look, 'regular', 15, { lineHeight: 22 })}>
              {content}
            </Text>
            {onlyMe && <Soft size={13} text="Only you can see this note." />}
            {userId !== uid && (
              <ReportLink type="team_note" id={id} name={name} onReported={() => void hidden.reload()} />
            )}
          </View>
        ))}
      </Card>
    </>
  )
}

const styles = StyleSheet.create({ card: { gap: 12 }, note: { gap: 4 } })
