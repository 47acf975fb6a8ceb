import { StyleSheet, View } from 'react-native'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { Chip } from '@/ui/notebook-kit'
import { opening } from '@/ui/screen/open-path'
import { ChipRow, LinkText, StepButton } from '@/ui/screen-kit'
import { clampPages, QURAN_PAGES_MAX } from '../faith-keys'
import { type FaithSettings, saveRamadanDay } from '../faith-store'
import { placeOf, prayerTimes, timeIn, timeSettings } from '../prayers/prayer-times'
import { useMarks } from '../use-marks'
import { type Fasting, fastDayOn, nightOn, type RamadanDay, type RamadanYear } from './ramadan-rules'

type Marks = Omit<RamadanDay, 'onDate'>
type Props = {
  uid: string
  year: RamadanYear
  day: RamadanDay
  settings: FaithSettings
  /** Tells what is stored by now. */
  onMarked: (marked: Partial<Marks>) => void
}

const FASTS: [Fasting, string][] = [
  ['fasted', 'Fasted'],
  ['not_today', 'Not today'],
]

/** A date's fast, its evening prayer and its pages. Nothing has to be filled in. */
export function DayControls({ uid, year, day, settings, onMarked }: Props) {
  const look = useNotebook()
  const date = day.onDate
  const { marks, mark, failed } = useMarks<Marks>(`ramadan ${uid} ${date}`, {
    stored: day,
    onMarked,
    write: (field, to) => saveRamadanDay(uid, date, { [field]: to }),
  })
  const { fasting, taraweeh, quranPages } = marks
  const pages = quranPages ?? 0
  const isFast = fastDayOn(year, date) !== null
  const turnTo = (count: number) => void mark('quranPages', clampPages(count))

  return (
    <View style={styles.controls}>
      {isFast && (
        <ChipRow>
          {FASTS.map(([key, label]) => (
            <Chip
              key={key}
              label={label}
              selected={fasting === key}
              onPress={() => void mark('fasting', fasting === key ? null : key)}
            />
          ))}
        </ChipRow>
      )}
      {isFast && <FastTimes date={date} settings={settings} />}
      {nightOn(year, date) !== null && (
        <ChipRow>
          <Chip
            icon={taraweeh ? 'checkmark' : 'ellipse-outline'}
            label="Taraweeh"
            selected={taraweeh}
            onPress={() => void mark('taraweeh', !taraweeh)}
          />
        </ChipRow>
      )}
      {isFast && (
        <View style={styles.row}>
          <Text style={face(look, 'regular', 14.5, { flex: 1, lineHeight: 20 })}>Quran pages today</Text>
          <StepButton
            goesOn
            icon="remove"
            label="One page less"
            disabled={pages <= 0}
            onPress={() => turnTo(pages - 1)}
          />
          <Text aria-live="polite" style={face(look, 'semibold', 16, styles.pages)}>
            {pages}
          </Text>
          <StepButton
            goesOn
            icon="add"
            label="One page more"
            disabled={pages >= QURAN_PAGES_MAX}
            onPress={() => turnTo(pages + 1)}
          />
        </View>
      )}
      {Object.keys(failed).length > 0 && (
        <LinkText
          tone="quiet"
          icon="refresh"
          label="Didn't save. Try again"
          onPress={() => {
            for (const [field, value] of Object.entries(failed)) void mark(field as keyof Marks, value)
          }}
        />
      )}
    </View>
  )
}

function FastTimes({ date, settings }: { date: string; settings: FaithSettings }) {
  const open = opening('/faith?city=1')
  const place = placeOf(settings)
  if (!place || !open) return null
  const day = prayerTimes(date, place, timeSettings(place, settings, true))
  const label = day
    ? `Suhoor ends ${timeIn(day.times.fajr, day.tz)}, iftar ${timeIn(day.times.maghrib, day.tz)}`
    : 'Times show here once they are ready.'
  return <LinkText tone="quiet" label={label} onPress={open} />
}

const styles = StyleSheet.create({
  controls: { gap: 12 },
  row: { flexDirection: 'row', alignItems: 'center', gap: 8 },
  pages: { minWidth: 30, textAlign: 'center', lineHeight: 22 },
})
