/*
 * Shows one year as a grid of coloured squares, with a card to step between years, a row of lenses
 * that choose the colouring, some numbers and a legend. The loaded year runs through
 * withoutDeleted, withSavedPages and withWaitingPages, in this order, before it is drawn. Two maps
 * come of it: days, which decides what a tap opens, and a coloured one that follows the lens. Year
 * and lens are held by the screen, while the open day is held further down, beside the grid.
 */
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { useLoad } from '@/core/data/use-load'
import { useOutbox } from '@/core/data/use-outbox'
import { useToday } from '@/core/day/use-today'
import { monthName } from '@/core/days'
import { face, kicker, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { useUserId } from '@/core/session/session'
import { usePrayedDays } from '@/features/faith/prayers/use-prayed-days'
import { Sheet } from '@/ui/motion-kit'
import { Card, CardHead, Chip, PageHeader, SkeletonCard } from '@/ui/notebook-kit'
import { Page } from '@/ui/page'
import { ChipRow, go, ScrollRow, StepButton } from '@/ui/screen-kit'
import { useGonePages } from '../gone-pages'
import { useKeptPages } from '../kept-pages'
import { DayPeek } from './day-peek'
import { YearGrid } from './year-grid'
import { YearNumbers } from './year-numbers'
import {
  brightestMonth,
  cellColor,
  LENSES,
  type Lens,
  legendOf,
  PRAYED,
  withoutDeleted,
  withPrayed,
  withSavedPages,
  withWaitingPages,
  type Year as YearData,
  type YearDays,
} from './year-rules'
import { loadYear } from './year-store'

/** A year at a glance, a square a day. */
export default function Year() {
  const uid = useUserId()
  const today = useToday()
  // The first four characters are the year: '2026-03-01' gives 2026. It is where the screen begins
  // and how far the forward button goes. When a new year starts while the screen is open, the
  // shown year stays and the button is freed.
  const current = Number(today.slice(0, 4))
  const [year, setYear] = useState(current)
  const [lens, setLens] = useState<Lens>(LENSES[0] as Lens)
  const { items: outbox } = useOutbox(uid)
  // The key is made of the user and the year, so each pair has its own: user u1 in 2025 gives
  // year:u1:2025. It is null as long as there is no uid.
  const loaded = useLoad(
    uid ? `year:${uid}:${year}` : null,
    () => loadYear(uid, year),
    ['journal_entries', 'water_logs'],
    `year:${year}`,
  )
  const gone = useGonePages(uid)
  const kept = useKeptPages(uid)
  // The && hands on a year that isn't there yet as it is, so the helpers run only on loaded data.
  // Waiting pages are laid on last, over what the two other steps have left.
  const known = loaded.data && withSavedPages(withoutDeleted(loaded.data, gone), kept, gone, year)
  const load = { ...loaded, data: known && withWaitingPages(known, outbox, year) }
  const prayed = usePrayedDays(uid, year)
  // The choice itself isn't changed when the prayed days are missing, for instance for another
  // year. The first lens stands in, and the prayer lens is back as soon as they are.
  const shownLens = lens === PRAYED && !prayed ? (LENSES[0] as Lens) : lens
  // Picks the map that gives the squares their colours. The water map of loadYear also has days
  // with a drink but no page, so it can be larger than days.
  const colouredBy = ({ days, water }: Omit<YearData, 'read'>): YearDays => {
    if (shownLens === PRAYED) return withPrayed(days, prayed ?? [])
    return shownLens.key === 'water' ? water : days
  }
  return (
    <Page
      header={<PageHeader title="Year in Pixels" />}
      // It stays where it is while another year loads, so that one can go on through the years.
      lead={<YearCard year={year} days={load.data?.days ?? null} last={current} onChange={setYear} />}
      load={load}
      failed="Couldn't load this year"
      waiting={[90, 44, 640].map((height) => <SkeletonCard key={height} height={height} />)}
    >
      {({ days, water }) => (
        <>
          <YearNumbers year={year} days={days} coloured={colouredBy({ days, water })} lens={shownLens} today={today} />
          <View style={styles.lenses}>
            <ScrollRow edge={18} label="Colour by">
              {[...LENSES, ...(prayed ? [PRAYED] : [])].map((one) => (
                <Chip
                  key={one.key}
                  label={one.label}
                  icon={one.icon}
                  selected={one === shownLens}
                  onPress={() => setLens(one)}
                />
              ))}
            </ScrollRow>
          </View>
          <Squares
            key={year}
            uid={uid}
            days={days}
            coloured={colouredBy({ days, water })}
            year={year}
            lens={shownLens}
          />
          <Legend lens={shownLens} />
        </>
      )}
    </Page>
  )
}

/**
 * Days are null until the year has loaded, and last is the newest year one can step to.
 */
type CardProps = { year: number; days: YearDays | null; last: number; onChange: (year: number) => void }

/**
 * Until days are there, a single space holds the line's place and the buttons work already. Going
 * back has no end here, but going forward stops at last: with 2026 as last, 2025 still leads on to
 * 2026.
 */
function YearCard({ year, days, last, onChange }: CardProps) {
  const look = useNotebook()
  return (
    <Card>
      <View style={styles.row}>
        <View style={styles.words}>
          <Text style={kicker(look)}>Year in pixels</Text>
          <Text aria-live="polite" style={face(look, 'bold', 40, { lineHeight: 48, letterSpacing: -1 })}>
            {year}
          </Text>
        </View>
        <Text aria-hidden style={styles.palette}>
          🎨
        </Text>
      </View>
      <View style={styles.row}>
        <Text style={face(look, 'regular', 14, { ...styles.line, color: look.inkSoft })}>
          {days ? lineOf(year, days) : ' '}
        </Text>
        <StepButton icon="chevron-back" label="The year before" onPress={() => onChange(year - 1)} />
        <StepButton
          icon="chevron-forward"
          label="The year after"
          disabled={year >= last}
          onPress={() => onChange(year + 1)}
        />
      </View>
    </Card>
  )
}

/**
 * Three days with March as the brightest month read "3 days logged · March shone brightest". An
 * empty year returns before brightestMonth is asked.
 */
function lineOf(year: number, days: YearDays): string {
  if (days.size === 0) return 'No days logged yet. Tap any square to begin.'
  const month = brightestMonth(days)
  const logged = `${days.size} ${days.size === 1 ? 'day' : 'days'} logged`
  // Compared with null, since January is month 0 and a plain truth check would drop it.
  if (month === null) return logged
  // Months count from 0 here, so 2 becomes '03' in the key for monthName. Only the first word of
  // the name is taken.
  const [name] = monthName(`${year}-${String(month + 1).padStart(2, '0')}`).split(' ')
  return `${logged} · ${name} shone brightest`
}

type SquaresProps = { uid: string; year: number; days: YearDays; coloured: YearDays; lens: Lens }

function Squares({ uid, year, days, coloured, lens }: SquaresProps) {
  const look = useNotebook()
  // Only the date is held, never the page. The screen gives this component the year as its key, so
  // another year starts with nothing open.
  const [openDate, setOpenDate] = useState<string | null>(null)
  // As it is by now: its page may be written anew while one looks at it.
  const open = openDate === null ? undefined : days.get(openDate)
  const close = () => setOpenDate(null)
  // It asks days and not coloured: a day with water but no page has a colour under the water lens,
  // yet there is nothing to peek at, so the tap leads to the diary.
  const openDay = (date: string) => {
    if (days.has(date)) setOpenDate(date)
    else go(`/diary?date=${date}`)
  }
  // The sheet shows as long as the open date is found in days, so it also closes when that page
  // disappears. If coloured lacks the day, its own entry gives the colour.
  return (
    <Card>
      <CardHead title={lens === PRAYED ? 'Days you noted a prayer' : `Every day, colored by ${lens.label}`} />
      <YearGrid year={year} days={coloured} lens={lens} onOpen={openDay} />
      <Sheet visible={open !== undefined} onClose={close}>
        {open && (
          <DayPeek
            uid={uid}
            day={open}
            color={cellColor(lens, coloured.get(open.date) ?? open, look)}
            onClose={close}
          />
        )}
      </Sheet>
    </Card>
  )
}

function Legend({ lens }: { lens: Lens }) {
  const look = useNotebook()
  // The labels serve as keys below, so no lens may have a "no page" of its own.
  const colors = [...legendOf(lens, look), { color: look.raised, label: 'no page' }]
  return (
    <Card>
      <CardHead title={`${lens.label} legend`} />
      <ChipRow style={styles.legend}>
        {colors.map(({ color, label }) => (
          <View key={label} style={[styles.pill, { borderColor: look.line }]}>
            <View style={[styles.swatch, { backgroundColor: color, borderColor: look.lineStrong }]} />
            <Text style={face(look, 'medium', 12.5, { lineHeight: 17 })}>{label}</Text>
          </View>
        ))}
      </ChipRow>
      <Text style={face(look, 'regular', 13, { lineHeight: 19, color: look.inkSoft })}>
        {lens.hint} Tap a logged day to peek at it, or an empty one to start writing.
      </Text>
    </Card>
  )
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', gap: 8 },
  words: { flex: 1 },
  palette: { fontSize: 34, lineHeight: 44 },
  line: { flex: 1, lineHeight: 20 },
  lenses: { marginBottom: 14 },
  legend: { marginBottom: 12 },
  pill: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 6,
    paddingHorizontal: 10,
    paddingVertical: 5,
    borderWidth: 1,
    borderRadius: 999,
  },
  swatch: { width: 12, height: 12, borderRadius: 3, borderWidth: StyleSheet.hairlineWidth },
})
