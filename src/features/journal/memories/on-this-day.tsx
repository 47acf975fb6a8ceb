/*
 * Gathers what earlier days bring back for a date into one card: an old page, photos and short
 * lines. The user, date, joining day and hidden kinds make up both the question and its key, and
 * an answer is drawn only when its key matches. The page's label becomes the card's heading and is
 * passed down, so that photos and lines with the same label leave theirs out. With nothing to
 * show, there is no card.
 */
import { StyleSheet, View } from 'react-native'
import { useLoad } from '@/core/data/use-load'
import { face, kicker, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import type { TodayFacts } from '@/core/places'
import { moodEmoji } from '@/features/moods/mood-rules'
import { Icon } from '@/ui/icon'
import { Card, InkAction } from '@/ui/notebook-kit'
import { opening } from '@/ui/screen/open-path'
import { Soft } from '@/ui/screen-kit'
import { isPageGone, useGonePages } from '../gone-pages'
import { dayName } from '../photos/photo-rules'
import { inFirstMonth } from './anniversaries'
import { answerPath, type PageEcho } from './echo-rules'
import { DECIDE, keyOf, loadMemories } from './memories-store'
import { MindLines } from './mind-lines'
import { OldPhotos } from './old-photos'

type Props = Pick<TodayFacts, 'uid' | 'date' | 'joinedOn' | 'settings'>

/** What the same day of earlier years and months brings back. */
export function OnThisDay({ uid, date, joinedOn, settings }: Props) {
  const look = useNotebook()
  // Until the settings are known this is an empty list, and an answer loaded with it isn't shown:
  // the check below returns null first.
  const hidden = settings?.hidden_kinds ?? []
  // The key is made from this same object, so whatever changes the question also changes the key.
  // A new field here has to count in `keyOf` too if it changes the answer.
  const asked = { uid, today: date, withWeek: inFirstMonth(date, joinedOn), hidden }
  const key = keyOf(asked)
  const { data, change } = useLoad(uid ? key : null, () => loadMemories(asked), DECIDE, 'on-this-day')
  // Stands before the first return, as hooks must run in the same order on each render.
  const gone = useGonePages(uid)
  // Some people hide photos or letters, and never see one before that is known. What the phone kept may be of another day.
  if (!settings || data?.key !== key) return null
  const { photos, lines } = data
  // A deleted page is taken out here, at render, so photos and lines of the same answer stay.
  // `data.read` is passed along so that the check can take the reading of the answer into account.
  const page = data.page && isPageGone(gone, data.page.date, data.read) ? null : data.page
  if (!page && !photos && lines.length === 0) return null

  // Without a page the heading is "On this day", `known` is undefined, and photos and lines show
  // their own labels. The spacers stand only between two parts, so the first part never begins
  // with a gap.
  return (
    <Card>
      <View style={[styles.bar, { backgroundColor: look.amber }]} />
      <View style={styles.head}>
        <Icon name="time-outline" size={15} color={look.amberText} />
        <Text role="heading" aria-level={2} style={[kicker(look), styles.label, { color: look.amberText }]}>
          {page?.label ?? 'On this day'}
        </Text>
        {page && <Text style={styles.mood}>{moodEmoji(page.mood)}</Text>}
      </View>
      {page && <OldPage page={page} today={date} />}
      {photos && (
        <>
          {page && <View style={styles.next} />}
          <OldPhotos uid={uid} echo={photos} known={page?.label} change={change} />
        </>
      )}
      {lines.length > 0 && (
        <>
          {(page || photos) && <View style={styles.next} />}
          <MindLines lines={lines} known={page?.label} />
        </>
      )}
    </Card>
  )
}

/** An old page, and the question whether it still holds. */
function OldPage({ page, today }: { page: PageEcho; today: string }) {
  const look = useNotebook()
  // Both paths may turn out not to open, and then their button is left out.
  const answer = opening(answerPath(page, today))
  const read = opening(`/entry/${page.id}`)
  // A page without a sentence names its date instead, and the question is dropped, as there would
  // be nothing for it to refer to.
  return (
    <View style={styles.page}>
      {page.sentence ? (
        <Text style={face(look, 'medium', 16, { lineHeight: 22 })}>“{page.sentence}”</Text>
      ) : (
        <Text style={face(look, 'medium', 16, { lineHeight: 23 })}>You wrote on {dayName(page.date, true)}.</Text>
      )}
      <View style={styles.buttons}>
        {page.sentence && <Soft size={13} text="Is this still true?" />}
        {answer && <InkAction label="Answer today" onPress={answer} />}
        {read && <InkAction quiet label="Read it" onPress={read} />}
      </View>
    </View>
  )
}

const styles = StyleSheet.create({
  bar: { position: 'absolute', left: -1, top: 18, bottom: 18, width: 4, borderRadius: 2 },
  head: { flexDirection: 'row', alignItems: 'center', gap: 6, minHeight: 20, marginBottom: 2 },
  label: { flexShrink: 1 },
  mood: { fontSize: 15, lineHeight: 20 },
  page: { gap: 4 },
  next: { height: 6 },
  buttons: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: 8 },
})
