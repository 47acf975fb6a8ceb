import { StyleSheet, View } from 'react-native'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { showDialog } from '@/platform/dialog'
import { Card, CardHead, Rule } from '@/ui/notebook-kit'
import { ErrorLine, LinkText, useAction } from '@/ui/screen-kit'
import { type Fast, removeFast } from '../fasts-store'
import { dayName, joinWords } from '../frame/words'
import { formatMinutes } from '../health-rules'

const minutesOf = ({ started_at, ended_at }: Fast) =>
  Math.round((Date.parse(ended_at ?? '') - Date.parse(started_at)) / 60_000)

type Props = { fasts: Fast[]; today: string; reload: () => Promise<unknown> }

export function PastFasts({ fasts, today, reload }: Props) {
  const look = useNotebook()
  const action = useAction()
  const remove = (id: string) =>
    showDialog({
      title: 'Remove this fast?',
      message: "It comes off your list and that day's page.",
      buttons: [
        { text: 'Keep it', style: 'cancel' },
        {
          text: 'Remove',
          style: 'destructive',
          onPress: () => void action.run(id, () => removeFast(id), { after: reload }),
        },
      ],
    })
  return (
    <Card>
      <CardHead title="Past fasts" />
      {fasts.map((fast, at) => (
        <View key={fast.id}>
          {at > 0 && <Rule />}
          <View style={styles.row}>
            <View style={styles.words}>
              <Text style={face(look, 'semibold', 14.5, { lineHeight: 19 })}>
                Fasted {formatMinutes(minutesOf(fast))}
              </Text>
              {fast.local_date && (
                <Text style={face(look, 'regular', 12.5, { color: look.inkSoft, lineHeight: 17 })}>
                  {dayName(fast.local_date, today)}
                </Text>
              )}
            </View>
            <LinkText
              tone="quiet"
              label="Remove"
              spoken={joinWords(
                `Remove: ${formatMinutes(minutesOf(fast))}`,
                fast.local_date && dayName(fast.local_date, today),
              )}
              disabled={action.busy !== null}
              onPress={() => remove(fast.id)}
              style={styles.middle}
            />
          </View>
          {action.errorAt === fast.id && <ErrorLine text={action.error} />}
        </View>
      ))}
    </Card>
  )
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', gap: 14 },
  words: { flex: 1 },
  middle: { alignSelf: 'center' },
})
