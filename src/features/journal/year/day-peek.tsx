/*
 * Shows one day in short: its mood, the first words of its page, its numbers, and buttons that
 * lead to the full screens. The words come from the first source that exists: a page waiting in
 * the outbox, then a page kept on this phone after the loaded words were read, then the loaded
 * words. Loading asks the server and falls back to the phone's diary copy. Loaded and kept words
 * each carry a time, against which later saves and deletions are weighed.
 */
import { StyleSheet, View } from 'react-native'
import { readCopy } from '@/core/data/copies'
import { useLoad } from '@/core/data/use-load'
import { useOutbox } from '@/core/data/use-outbox'
import { dateWords } from '@/core/date-words'
import { useToday } from '@/core/day/use-today'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { useShowCalories } from '@/features/health/use-show-calories'
import { isMood, MOOD_LABEL, moodEmoji } from '@/features/moods/mood-rules'
import { AnimatedEmoji } from '@/ui/emoji/animated-emoji'
import type { IconName } from '@/ui/icon'
import { Skeleton } from '@/ui/motion/press'
import { Chip, PrintedButton } from '@/ui/notebook-kit'
import { ChipRow, go, LinkText, SheetTitle } from '@/ui/screen-kit'
import { IconButton } from '@/ui/theme-kit'
import { isPageGone, useGonePages } from '../gone-pages'
import { useKeptPages } from '../kept-pages'
import type { DiaryCopy } from '../page-store'
import { previewOf, waitingPages } from '../tab/journal-rules'
import { loadPageOf } from '../tab/journal-store'
import { screenHours, type YearDay } from './year-rules'

type Props = { uid: string; day: YearDay; color: string; onClose: () => void }

/** The first words of a page: without a network those that the phone kept. */
async function loadWords(uid: string, date: string) {
  // Taken before the request, so a page saved while it runs counts as later than the words it
  // brings.
  const read = Date.now()
  try {
    // A day without a page gives undefined words, which is a successful load and not a failure.
    return { read, words: (await loadPageOf(uid, date))?.content }
  } catch (problem) {
    const kept = await readCopy<DiaryCopy>(uid, `diary:${date}`)
    // With no copy to fall back on, the first problem is passed on, so that the load counts as
    // failed.
    if (!kept) throw problem
    // The time is that of the copy, not of this attempt: a page kept after the copy was made must
    // still win over it. The copy holds the whole content, so it is shortened here.
    return { read: Date.parse(kept.savedAt), words: previewOf(kept.value.content) }
  }
}

/** What a day's page holds, in short. */
export function DayPeek({ uid, day, color, onClose }: Props) {
  const look = useNotebook()
  const { date, mood } = day
  const gone = useGonePages(uid)
  const today = useToday()
  const page = useLoad(`peek:${uid}:${date}`, () => loadWords(uid, date), ['journal_entries'])
  // With words read at 100, a page kept at 90 is passed over and one kept at 120 is taken. Until
  // something has loaded the limit is 0, so a kept page can show at once.
  const saved = useKeptPages(uid).find((kept) => kept.date === date && kept.at > (page.data?.read ?? 0))
  const calories = useShowCalories(uid).shows
  const waiting = waitingPages(useOutbox(uid).items).find(({ key }) => key === date)
  const stored = page.data && !isPageGone(gone, date, page.data.read) ? page.data.words : undefined
  // The outbox page goes before the kept one. The kept page is checked for deletion against its
  // own time, not against that of the loaded words.
  const newest = waiting?.data.page ?? (saved && !isPageGone(gone, date, saved.at) ? saved.page : null)
  // Stored words are already short, while a waiting or kept page has its full content and needs
  // previewOf.
  const preview = newest ? previewOf(newest.content) : stored
  const open = (path: string) => {
    onClose()
    go(path)
  }
  return (
    <View style={styles.column}>
      <View style={styles.head}>
        <View style={[styles.square, { backgroundColor: color }]}>
          <AnimatedEmoji emoji={moodEmoji(mood) ?? '📄'} size={28} playKey={date} />
        </View>
        <View style={styles.words}>
          <SheetTitle text={dateWords(date, 'longDay')} />
          <Text style={face(look, 'regular', 14, { lineHeight: 19, color: look.inkSoft })}>
            {isMood(mood) ? MOOD_LABEL[mood] : (mood ?? 'No mood set')}
          </Text>
        </View>
        <IconButton icon="close" label="Close" onPress={onClose} />
      </View>
      {page.loading && !newest && <Skeleton height={21} width="80%" />}
      {!!preview && (
        <Text numberOfLines={4} style={face(look, 'regular', 15, { lineHeight: 21 })}>
          {preview}
        </Text>
      )}
      {page.failed && !page.data && !newest && (
        <Text style={face(look, 'regular', 14, { lineHeight: 19, color: look.inkSoft })}>
          The words of this page didn't load.
        </Text>
      )}
      <Numbers day={day} calories={calories} />
      <PrintedButton label="Open this day" onPress={() => open(`/diary?date=${date}`)} />
      {date <= today && <LinkText label="See the day" onPress={() => open(`/day?date=${date}`)} />}
    </View>
  )
}

function Numbers({ day: { numbers }, calories }: { day: YearDay; calories: boolean }) {
  if (!numbers) return null
  // Null means there is nothing to show, and hidden calories are turned into null for that reason.
  // The unit text is also the chip's key, so no two rows may share one. Values are rounded to one
  // decimal place below: 7.25 becomes 7.3.
  const noted: [value: number | null, unit: string, icon: IconName][] = [
    // The day itself may know better.
    [numbers.sleep_hrs, 'h sleep on your page', 'moon-outline'],
    [numbers.water_litres, 'L water', 'water-outline'],
    [screenHours(numbers), 'h screen', 'phone-portrait-outline'],
    [numbers.friends_hrs, 'h friends', 'people-outline'],
    [numbers.weight_kg, 'kg', 'barbell-outline'],
    [calories ? numbers.calories : null, 'kcal', 'flame-outline'],
  ]
  // Compared with null and not by truthiness, so that a noted 0 still gets its chip.
  const shown = noted.filter(([value]) => value !== null)
  if (shown.length === 0) return null
  return (
    <ChipRow>
      {shown.map(([value, unit, icon]) => (
        <Chip key={unit} small icon={icon} label={`${Math.round(Number(value) * 10) / 10} ${unit}`} />
      ))}
    </ChipRow>
  )
}

const styles = StyleSheet.create({
  column: { gap: 14 },
  head: { flexDirection: 'row', alignItems: 'center', gap: 12 },
  square: { width: 46, height: 46, borderRadius: 12, alignItems: 'center', justifyContent: 'center' },
  words: { flex: 1 },
})
