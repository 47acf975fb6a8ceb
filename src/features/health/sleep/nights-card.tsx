import { StyleSheet, View } from 'react-native'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { showDialog } from '@/platform/dialog'
import { Card, CardHead, Rule } from '@/ui/notebook-kit'
import { ErrorLine, LinkText, useAction } from '@/ui/screen-kit'
import { joinWords, nightName, sourceWord } from '../frame/words'
import { clock, formatMinutes } from '../health-rules'
import { removeNight } from '../nights-store'
import type { SleepNight } from '../series/types'
import { QUALITY_WORDS } from '../tool-rules'

const sourceOf = ({ source }: SleepNight) => (source === 'wendlow' ? 'Wendlow' : sourceWord(source))

/** Every night with its times, newest first. One from the sleep log can be taken off it. */
export function NightsCard({ nights, today }: { nights: SleepNight[]; today: string }) {
  const look = useNotebook()
  const action = useAction()
  const remove = (id: string) =>
    showDialog({
      title: 'Remove this night?',
      message: "It comes off your sleep log and that day's page.",
      buttons: [
        { text: 'Keep it', style: 'cancel' },
        { text: 'Remove', style: 'destructive', onPress: () => void action.run(id, () => removeNight(id)) },
      ],
    })
  const faint = { color: look.inkSoft, lineHeight: 17 }
  return (
    <Card>
      <CardHead title="Every night" />
      {nights.map((night, at) => {
        const { date, minutes, start, end, quality, logId } = night
        const times = start && end ? `${clock(start)} to ${clock(end)}` : null
        const about = joinWords(times, quality ? QUALITY_WORDS[quality - 1] : null)
        return (
          <View key={date}>
            {at > 0 ? <Rule /> : <View style={styles.first} />}
            <View style={styles.night}>
              <View style={styles.row}>
                <Text style={face(look, 'regular', 14, styles.name)}>{nightName(date, today)}</Text>
                <Text style={face(look, 'semibold', 14.5, { lineHeight: 19 })}>{formatMinutes(minutes)}</Text>
                <Text style={face(look, 'regular', 12.5, { ...styles.source, ...faint })}>{sourceOf(night)}</Text>
              </View>
              {(about || logId) && (
                <View style={styles.row}>
                  <Text style={face(look, 'regular', 12.5, { ...styles.name, ...faint })}>{about}</Text>
                  {logId && (
                    <LinkText
                      tone="quiet"
                      label="Remove"
                      spoken={`Remove: ${nightName(date, today)}`}
                      disabled={action.busy !== null}
                      onPress={() => remove(logId)}
                    />
                  )}
                </View>
              )}
              {logId && action.errorAt === logId && <ErrorLine text={action.error} />}
            </View>
          </View>
        )
      })}
    </Card>
  )
}

const styles = StyleSheet.create({
  first: { height: 12 },
  night: { paddingVertical: 1, gap: 3 },
  // Large letters need a second line for where the night comes from.
  row: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', columnGap: 10 },
  name: { flexGrow: 1, lineHeight: 19 },
  source: { minWidth: 100, marginLeft: 'auto', textAlign: 'right' },
})
