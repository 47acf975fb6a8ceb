/*
 * Lists nights with their length and source, and under each the separate times slept that day.
 * `entriesOf` puts the sleep log's entries and the measured times of a `SleepNight` into one list,
 * where an id marks what can be removed. A removal goes through a dialog, then `removeNight`, then
 * drops a pending question about that night and calls `reload`, because the list itself comes from
 * the props and isn't changed here.
 */
import { StyleSheet, View } from 'react-native'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { showDialog } from '@/platform/dialog'
import { Card, CardHead, Rule } from '@/ui/notebook-kit'
import { ErrorLine, LinkText, useAction } from '@/ui/screen-kit'
import { joinWords, nightName, sourceWord } from '../frame/words'
import { formatMinutes } from '../health-rules'
import { removeNight } from '../nights-store'
import type { SleepNight } from '../series/types'
import { QUALITY_WORDS } from '../tool-rules'
import { type Placed, timesOf } from '../zone-rules'
import { askNoMore } from './night-to-rate'

const sourceOf = ({ source }: SleepNight) => (source === 'wendlow' ? 'Wendlow' : sourceWord(source))

type Entry = Placed & {
  /** Null for what isn't in the sleep log. */
  id: string | null
  /**
   * Words the row and the dialog's title.
   */
  isNap: boolean
  /**
   * Counts from 1 into `QUALITY_WORDS`; null shows no word.
   */
  quality: number | null
  /**
   * Times that count again once this entry is removed, as the dialog tells.
   */
  corrects: Placed[]
}

/** What was slept on a day, in order: the sleep log's entries, and times that only a watch knows. */
function entriesOf({ span, source, quality, naps = [], logged = [] }: SleepNight): Entry[] {
  // A logged entry is a nap when its id is among the day's naps.
  const log = logged.map((one) => ({ ...one, isNap: naps.some(({ id }) => id === one.id) }))
  const measured = { id: null, corrects: [] }
  // Such a night has its times from the log, so adding its span as well would show it twice.
  const isLogged = source === 'log' || source === 'manual'
  // Without a span there are no times to show, and the night keeps just its line with minutes and
  // source.
  const night = span && !isLogged ? [{ ...span, ...measured, quality, isNap: false }] : []
  // Naps with an id are left out here, since they come in through `logged`.
  const others = naps.filter(({ id }) => id === null).map((nap) => ({ ...nap, ...measured, isNap: true }))
  return [...night, ...log, ...others].sort((a, b) => a.start - b.start)
}

type Props = { nights: SleepNight[]; today: string; reload: () => Promise<unknown> }

/** Every night, newest first, with what was logged for its day. That can be taken off there. */
export function NightsCard({ nights, today, reload }: Props) {
  const look = useNotebook()
  const action = useAction()
  // Opens the dialog; nothing is removed until "Remove" is pressed there.
  const remove = (id: string, { isNap, corrects }: Entry) => {
    // The question goes first, so that the sleep log's card doesn't ask about a night that is
    // gone.
    const after = () => {
      askNoMore(id)
      return reload()
    }
    // False when the entry corrects nothing; the filter below then leaves it out of the message.
    const again = corrects.length > 0 && `What you tapped counts again: ${corrects.map(timesOf).join(', ')}.`
    showDialog({
      title: isNap ? 'Remove this nap?' : 'Remove this night?',
      message: ["It comes off your sleep log and that day's page.", again].filter(Boolean).join(' '),
      buttons: [
        { text: 'Keep it', style: 'cancel' },
        {
          text: 'Remove',
          style: 'destructive',
          // The id names the action, so that an error shows under the entry it belongs to.
          onPress: () => void action.run(id, () => removeNight(id), { after }),
        },
      ],
    })
  }
  const faint = { color: look.inkSoft, lineHeight: 17 }
  return (
    <Card>
      <CardHead title="Every night" />
      {nights.map((night, at) => (
        <View key={night.date}>
          {at > 0 && <Rule />}
          <View style={styles.night}>
            <View style={styles.row}>
              <Text style={face(look, 'regular', 14, styles.name)}>{nightName(night.date, today)}</Text>
              <Text style={face(look, 'semibold', 14.5, { lineHeight: 19 })}>{formatMinutes(night.minutes)}</Text>
              <Text style={face(look, 'regular', 12.5, { ...styles.source, ...faint })}>{sourceOf(night)}</Text>
            </View>
            {entriesOf(night).map((entry) => {
              // Without an id there is no "Remove", and the start serves as the key. A quality of
              // 1 shows the first word, at index 0.
              const { id, isNap, quality } = entry
              const times = timesOf(entry)
              return (
                <View key={id ?? entry.start}>
                  <View style={[styles.entry, id && (night.logged?.length ?? 0) > 1 && styles.apart]}>
                    <Text style={face(look, 'regular', 12.5, { ...styles.times, ...faint })}>
                      {joinWords(isNap && 'Nap', times, quality !== null && QUALITY_WORDS[quality - 1])}
                    </Text>
                    {id && (
                      <LinkText
                        tone="quiet"
                        label="Remove"
                        style={styles.remove}
                        spoken={`Remove: ${nightName(night.date, today)}, ${times}`}
                        disabled={action.busy !== null}
                        onPress={() => remove(id, entry)}
                      />
                    )}
                  </View>
                  {id && action.errorAt === id && <ErrorLine text={action.error} />}
                </View>
              )
            })}
          </View>
        </View>
      ))}
    </Card>
  )
}

const styles = StyleSheet.create({
  night: { paddingVertical: 1, gap: 3 },
  // Large letters need a second line for where the night comes from.
  row: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', columnGap: 10 },
  entry: { flexDirection: 'row', alignItems: 'center', columnGap: 10 },
  // As high as a finger needs, where one "Remove" stands below the other.
  apart: { minHeight: 44, paddingVertical: 4 },
  times: { flex: 1 },
  remove: { alignSelf: 'center' },
  name: { flexGrow: 1, lineHeight: 19 },
  source: { minWidth: 100, marginLeft: 'auto', textAlign: 'right' },
})
