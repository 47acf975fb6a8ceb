import { ActivityIndicator, StyleSheet, View } from 'react-native'
import Animated from 'react-native-reanimated'
import { dateNear } from '@/core/date-words'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { appear } from '@/ui/motion-kit'
import { Card, InkAction } from '@/ui/notebook-kit'
import { useIntoView } from '@/ui/screen/use-into-view'
import { ErrorLine } from '@/ui/screen-kit'
import { IconButton } from '../list/icon-button'
import type { DayStatus } from '../ticks-store'
import type { DayLog } from './page-store'

const STATES: Record<string, string> = { done: 'Done', skipped: 'Skipped', missed: 'Missed' }

/** What is said of a day. */
export const dayState = (log: DayLog | undefined): string => (log && STATES[log.status]) ?? 'Nothing logged'

type Props = {
  day: string
  today: string
  log: DayLog | undefined
  /** The day is near enough to be set. */
  open: boolean
  saving: boolean
  error: string | null
  onSet: (status: DayStatus) => void
  onClose: () => void
}

const CHOICES: { label: string; status: DayStatus }[] = [
  { label: 'Kept', status: 'done' },
  { label: 'Skipped', status: 'skipped' },
  { label: 'Clear', status: null },
]

/** One day of the history, and what can still be said of it. */
export function DayCard({ day, today, log, open, saving, error, onSet, onClose }: Props) {
  const look = useNotebook()
  const card = useIntoView(day)
  const words = dateNear(day, today, 'longDay')
  const offered = CHOICES.filter(({ status }) => (status === null ? log !== undefined : status !== log?.status))
  return (
    <Animated.View entering={appear()} style={styles.room}>
      <View ref={card}>
        <Card>
          <View style={styles.head}>
            <View style={styles.words}>
              <Text role="heading" aria-level={2} style={face(look, 'bold', 16, { lineHeight: 21 })}>
                {words}
              </Text>
              <Text style={face(look, 'regular', 14.5, { lineHeight: 20, color: look.inkSoft })}>{dayState(log)}</Text>
            </View>
            <IconButton icon="close" a11y="Close the day" onPress={onClose} />
          </View>
          {log?.note && <Text style={face(look, 'regular', 14.5, { lineHeight: 20, marginTop: 6 })}>{log.note}</Text>}
          {open && (
            <View style={styles.choices}>
              {saving ? (
                <ActivityIndicator size="small" color={look.inkSoft} />
              ) : (
                offered.map(({ label, status }) => (
                  <InkAction
                    key={label}
                    label={label}
                    spoken={`${label}, ${words}`}
                    quiet={status !== 'done'}
                    onPress={() => onSet(status)}
                  />
                ))
              )}
            </View>
          )}
          <ErrorLine text={error} />
        </Card>
      </View>
    </Animated.View>
  )
}

const styles = StyleSheet.create({
  room: { marginTop: 16 },
  head: { flexDirection: 'row', alignItems: 'flex-start', gap: 12 },
  words: { flex: 1 },
  choices: { minHeight: 33, flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: 10, marginTop: 14 },
})
