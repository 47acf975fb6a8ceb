import { useRef, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { withValue } from '@/core/data/answer'
import { oneAtATime } from '@/core/data/one-at-a-time'
import { useLoad } from '@/core/data/use-load'
import { without } from '@/core/without'
import { select, warn } from '@/ui/haptics'
import { Card } from '@/ui/notebook-kit'
import { LinkText, Soft } from '@/ui/screen-kit'
import { LoadError } from '@/ui/states'
import { FaithCircle } from '../faith-circle'
import { PRAYERS, type Prayer } from '../faith-keys'
import { loadPrayers, type PrayerMark, setPrayer } from '../faith-store'
import { isFriday } from '../islamic-dates'
import { fastDayOn } from '../ramadan/ramadan-rules'
import { useFaith } from '../use-faith'
import { placeOf, prayerLabel, prayerTimes, timeIn, timeSettings } from './prayer-times'

type State = PrayerMark['state'] | null
type Marks = Partial<Record<Prayer, State>>
type Pressed = { of: string; marks: Marks; failed: Marks }
const CIRCLE = { prayed: 'filled', not_today: 'rest' } as const

type Props = { uid: string; date: string }

/** A day's five prayers, each marked by a tap, with their times where the person has said where they are. */
export function PrayerRow({ uid, date }: Props) {
  const faith = useFaith(uid)
  const isOn = faith.data?.state === 'ready' && faith.data.value.settings.prayerOn
  const key = `prayers:${uid}:${date}`
  const load = useLoad(isOn ? key : null, () => loadPrayers(uid, date, date), ['prayer_log'], `prayers:${date}`)
  /** What was pressed and isn't stored yet, over what the server told, and what couldn't be. */
  const [pressed, setPressed] = useState<Pressed>({ of: key, marks: {}, failed: {} })
  if (pressed.of !== key) setPressed({ of: key, marks: {}, failed: {} })
  const [inTurn] = useState(oneAtATime)
  const newest = useRef(new Map<string, object>())
  if (faith.data?.state !== 'ready' || !isOn) return null
  if (load.failed && load.data?.state !== 'ready') {
    return <LoadError compact title="Couldn't load your prayers" onRetry={load.reload} />
  }
  if (load.data?.state !== 'ready') return null

  const { settings, years } = faith.data.value
  const ofDay = load.data.value.filter((row) => row.date === date)
  const stored = Object.fromEntries(ofDay.map(({ prayer, state }) => [prayer, state])) as Marks
  const marks = { ...stored, ...pressed.marks }
  const place = placeOf(settings)
  const inRamadan = years.some((year) => fastDayOn(year, date) !== null)
  const day = place && prayerTimes(date, place, timeSettings(place, settings, inRamadan))

  const mark = async (prayer: Prayer, to: State) => {
    select()
    const press = {}
    newest.current.set(`${date} ${prayer}`, press)
    const show = (change: (now: Pressed) => Partial<Pressed>) =>
      setPressed((now) => (now.of === key ? { ...now, ...change(now) } : now))
    show(({ marks, failed }) => ({ marks: { ...marks, [prayer]: to }, failed: without(failed, prayer) }))
    const saved = (await inTurn(() => setPrayer(uid, date, prayer, to))).state === 'ready'
    if (saved) {
      load.change((shown) =>
        withValue(shown, (rows) => [
          ...rows.filter((row) => row.date !== date || row.prayer !== prayer),
          ...(to ? [{ date, prayer, state: to }] : []),
        ]),
      )
    }
    // A later press of the same prayer decides what shows, and whether it failed.
    if (newest.current.get(`${date} ${prayer}`) !== press) return
    if (!saved) warn()
    show(({ marks, failed }) => ({
      marks: without(marks, prayer),
      failed: saved ? failed : { ...failed, [prayer]: to },
    }))
  }

  const again = () => {
    for (const prayer of PRAYERS) {
      const to = pressed.failed[prayer]
      if (to !== undefined) void mark(prayer, to)
    }
  }

  return (
    <Card>
      <View style={styles.row}>
        {PRAYERS.map((prayer) => {
          const state = marks[prayer] ?? null
          return (
            <FaithCircle
              key={prayer}
              state={state ? CIRCLE[state] : 'empty'}
              label={prayerLabel(prayer, date, settings.jumuahOn)}
              under={state === 'not_today' ? 'Not today' : day && timeIn(day.times[prayer], day.tz)}
              onPress={() => void mark(prayer, state ? null : 'prayed')}
              onHold={() => void mark(prayer, state === 'not_today' ? null : 'not_today')}
            />
          )
        })}
      </View>
      {day && settings.jumuahOn && isFriday(date) && (
        <Soft size={13} text="Your mosque sets the Jumu'ah time" style={styles.note} />
      )}
      {Object.keys(pressed.failed).length > 0 && Object.keys(pressed.marks).length === 0 && (
        <LinkText tone="quiet" icon="refresh" label="Didn't save. Try again" onPress={again} />
      )}
    </Card>
  )
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', flexWrap: 'wrap', justifyContent: 'space-between', rowGap: 10 },
  note: { marginTop: 10, textAlign: 'center' },
})
