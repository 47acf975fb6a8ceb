import { StyleSheet, View } from 'react-native'
import { withValue } from '@/core/data/answer'
import { useLoad } from '@/core/data/use-load'
import { select } from '@/ui/haptics'
import { Card } from '@/ui/notebook-kit'
import { LinkText, Soft } from '@/ui/screen-kit'
import { LoadError } from '@/ui/states'
import { FaithCircle } from '../faith-circle'
import { PRAYERS, type Prayer } from '../faith-keys'
import { loadPrayers, type PrayerMark, setPrayer } from '../faith-store'
import { isFriday } from '../islamic-dates'
import { fastDayOn } from '../ramadan/ramadan-rules'
import { useFaith } from '../use-faith'
import { useMarks } from '../use-marks'
import { placeOf, prayerLabel, prayerTimes, timeIn, timeSettings } from './prayer-times'

type State = PrayerMark['state'] | null
type Marks = Record<Prayer, State>
const CIRCLE = { prayed: 'filled', not_today: 'rest' } as const

type Props = { uid: string; date: string }

/** A day's five prayers, each marked by a tap, with their times where the person has said where they are. */
export function PrayerRow({ uid, date }: Props) {
  const faith = useFaith(uid)
  const isOn = faith.data?.state === 'ready' && faith.data.value.settings.prayerOn
  const key = `prayers:${uid}:${date}`
  const load = useLoad(isOn ? key : null, () => loadPrayers(uid, date, date), ['prayer_log'], `prayers:${date}`)
  const ofDay = load.data?.state === 'ready' ? load.data.value.filter((row) => row.date === date) : []
  const stateOf = (prayer: Prayer) => ofDay.find((row) => row.prayer === prayer)?.state ?? null
  const show = (marked: Partial<Marks>) =>
    load.change((shown) =>
      withValue(shown, (rows) => [
        ...rows.filter(({ prayer }) => !(prayer in marked)),
        ...PRAYERS.flatMap((prayer) => (marked[prayer] ? [{ date, prayer, state: marked[prayer] }] : [])),
      ]),
    )
  const { marks, mark, failed } = useMarks<Marks>(`prayers ${uid} ${date}`, {
    stored: Object.fromEntries(PRAYERS.map((prayer) => [prayer, stateOf(prayer)])) as Marks,
    onMarked: show,
    write: (prayer, to) => setPrayer(uid, date, prayer, to),
  })
  if (faith.data?.state !== 'ready' || !isOn) return null
  if (load.failed && load.data?.state !== 'ready') {
    return <LoadError compact title="Couldn't load your prayers" onRetry={load.reload} />
  }
  if (load.data?.state !== 'ready') return null

  const { settings, years } = faith.data.value
  const place = placeOf(settings)
  const inRamadan = years.some((year) => fastDayOn(year, date) !== null)
  const day = place && prayerTimes(date, place, timeSettings(place, settings, inRamadan))

  const press = (prayer: Prayer, to: State) => {
    select()
    void mark(prayer, to)
  }
  const again = () => {
    for (const prayer of PRAYERS) {
      const to = failed[prayer]
      if (to !== undefined) press(prayer, to)
    }
  }

  return (
    <Card>
      <View style={styles.row}>
        {PRAYERS.map((prayer) => {
          const state = marks[prayer]
          return (
            <FaithCircle
              key={prayer}
              state={state ? CIRCLE[state] : 'empty'}
              label={prayerLabel(prayer, date, settings.jumuahOn)}
              under={state === 'not_today' ? 'Not today' : day && timeIn(day.times[prayer], day.tz)}
              onPress={() => press(prayer, state ? null : 'prayed')}
              onHold={() => press(prayer, state === 'not_today' ? null : 'not_today')}
            />
          )
        })}
      </View>
      {day && settings.jumuahOn && isFriday(date) && (
        <Soft size={13} text="Your mosque sets the Jumu'ah time" style={styles.note} />
      )}
      {Object.keys(failed).length > 0 && (
        <LinkText tone="quiet" icon="refresh" label="Didn't save. Try again" onPress={again} />
      )}
    </Card>
  )
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', flexWrap: 'wrap', justifyContent: 'space-between', rowGap: 10 },
  note: { marginTop: 10, textAlign: 'center' },
})
