/*
 * Chooses the day and puts its editor on the screen. usePage gives the page and its state: the
 * sections draw from state and hand changes back through page. Save runs savePage, tells the
 * outcome through tellSaved or tellUnsaved, and then leaves unless there is a reason to stay.
 */
import { useNavigation } from 'expo-router'
import { StyleSheet, View } from 'react-native'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import { useBlank } from '@/core/data/first-look'
import { dateWords } from '@/core/date-words'
import { useOpenedDay } from '@/core/day/use-opened-day'
import { useToday } from '@/core/day/use-today'
import { parseDay } from '@/core/days'
import { face, kicker, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { useUserId } from '@/core/session/session'
import { useParams } from '@/core/use-params'
import { FormRoom } from '@/ui/fields-shut'
import { tap } from '@/ui/haptics'
import { Icon } from '@/ui/icon'
import { Folding } from '@/ui/motion/folding'
import { toast } from '@/ui/motion/toast'
import { PrintedButton } from '@/ui/notebook/printed-button'
import { Page } from '@/ui/page'
import { Pressable } from '@/ui/pressable'
import { goBack } from '@/ui/screen/navigation'
import { SectionLabel } from '@/ui/screen/words'
import { Together } from '@/ui/together'
import { PeopleInDay } from '../day/people-in-day'
import { tellSaved, tellUnsaved } from './after-save'
import { DeletePage } from './delete-page'
import { FromYourDay, UseCheckinLink, useDayGlance } from './from-your-day'
import { MoodStrip } from './mood-strip'
import { NumbersCard } from './numbers-card'
import { PageNotices } from './page-notices'
import { savePage } from './page-saving'
import { isLocked } from './page-state'
import { PhotoStrip } from './photo-strip'
import { Sharing } from './sharing'
import { unsavedDays } from './unsaved-days'
import { usePage } from './use-page'
import { useStayWhileUnkept } from './use-stay-while-unkept'
import { WritingCard } from './writing-card'

/** The editor of one day's page, today's unless the path names another. */
export default function DiaryScreen() {
  const { date, q } = useParams<{ date?: string; q?: string }>()
  const userId = useUserId()
  // The callback answers whether a day has a page that is kept on this phone alone.
  const openedOn = useOpenedDay(async (day) => (await unsavedDays(userId)).includes(day))
  // A day in the path wins. If parseDay gets none out of it, the opened day stands in.
  const day = parseDay(date) ?? openedOn
  // The key makes React build a new Diary when the person or the day changes, so no state of one
  // page carries over to another.
  return <Diary key={`${userId} ${day}`} userId={userId} date={day} question={q?.trim() ?? ''} />
}

function Diary({ userId, date, question }: { userId: string; date: string; question: string }) {
  const navigation = useNavigation()
  const isToday = useToday() === date
  const { page, state } = usePage(userId, date)
  const glance = useDayGlance(userId, date)
  const locked = isLocked(state)
  // A failed load ends the wait as well; otherwise a page that couldn't be read would stay blank,
  // without its way to delete or its notices.
  const waits = !state.loaded && !state.failed
  useBlank(waits)
  useStayWhileUnkept(page, state.unkept)

  const leave = () => goBack('/')
  const save = async () => {
    // Taken before the save, to be compared after it: a different value then means that the page
    // was changed while the save ran.
    const before = page.edits()
    const saved = await savePage(page)
    // Deleted meanwhile: that leaves the page by itself, or says that it failed.
    if (page.state().deleting) return
    // Takes the page's state as it is now. The state of this render is from before the save, and
    // lacks the notice that came of it.
    if (!saved) return tellUnsaved(page.state(), navigation.isFocused())
    // Comes before the choice to stay or leave, so the kept moment and the habit tick are set off
    // either way.
    tellSaved(userId, date, saved)
    // Somebody wrote on during the save, so the page stays open and a toast stands in for the
    // leaving. A page that was kept private gets no toast here, because tellSaved has already set
    // off one of its own.
    if (saved.written && page.edits() !== before && page.isBeingWritten()) {
      return saved.keptPrivate || toast.show({ text: 'Your page is saved.' })
    }
    // Whoever has gone on to another screen meanwhile stays there.
    if (navigation.isFocused()) leave()
  }
  const leaveDeleted = () => {
    // Going back while another screen is in front would close that one instead of this page.
    if (navigation.isFocused()) leave()
    // Closed meanwhile and opened again: the page begins anew there.
    else page.revisit()
  }

  // The check-in link keeps its room while the glance loads, and folds away once a mood is set or
  // no check-in turns up. The photo strip is shut during a save too, while the mood and the words
  // stay open and are saved next.
  return (
    <Page
      header={
        <>
          <Header
            title={isToday ? 'Today' : dateWords(date, 'dateAndYear')}
            saving={state.saving}
            locked={locked}
            onClose={leave}
            onSave={save}
          />
          <PageNotices page={page} state={state} />
        </>
      }
    >
      <Together isKnown={!waits}>
        <FromYourDay glance={glance} date={date} />
        <SectionLabel text="How are you feeling?" />
        <MoodStrip mood={state.mood} disabled={locked} onPick={(mood) => page.edit({ mood })} />
        <View style={styles.below}>
          <Folding folded={!!state.mood || !(glance.loading || glance.latest)}>
            <View style={styles.checkin}>
              {!locked && <UseCheckinLink latest={glance.latest} onUse={(mood) => page.edit({ mood })} />}
            </View>
          </Folding>
        </View>
        <SectionLabel text="Your page" />
        <WritingCard page={page} state={state} locked={locked} isToday={isToday} question={question} />
        <PeopleInDay uid={userId} date={date} source="diary" />
        <PhotoStrip page={page} state={state} disabled={locked || state.saving} />
        <NumbersCard page={page} state={state} locked={locked} />
        <Sharing page={page} state={state} locked={locked} />
        <DeletePage page={page} state={state} onLeave={leaveDeleted} />
      </Together>
    </Page>
  )
}

type HeaderProps = { title: string; saving: boolean; locked: boolean; onClose: () => void; onSave: () => void }

function Header({ title, saving, locked, onClose, onSave }: HeaderProps) {
  const look = useNotebook()
  // The header pads itself by the inset, so its content starts 12 below the status bar or notch:
  // an inset of 47 gives 59.
  const { top } = useSafeAreaInsets()
  return (
    <View style={[styles.header, { paddingTop: top + 12 }]}>
      <View style={styles.side}>
        <Pressable
          role="button"
          aria-label="Close"
          hitSlop={8}
          onPress={() => {
            tap()
            onClose()
          }}
          style={({ pressed }) => [styles.close, pressed && styles.pressed]}
        >
          <Icon name="close" size={24} color={look.ink} />
        </Pressable>
      </View>
      <View style={styles.title}>
        <Text style={kicker(look)}>Your page</Text>
        <Text role="heading" aria-level={1} numberOfLines={1} style={face(look, 'bold', 18, { lineHeight: 24 })}>
          {title}
        </Text>
      </View>
      <View style={styles.side}>
        {/* The page stays open meanwhile: what is changed then is saved next. */}
        <FormRoom>
          <PrintedButton small label="Save" loading={saving} disabled={locked} onPress={onSave} style={styles.save} />
        </FormRoom>
      </View>
    </View>
  )
}

/**
 * Both sides are at least 72 wide, so the title stays in the middle although the two buttons
 * differ in width. The close button's margin of -8 makes up for the air around its icon: 18 - 8 +
 * (38 - 24) / 2 puts the icon 17 from the edge.
 */
const styles = StyleSheet.create({
  header: { flexDirection: 'row', alignItems: 'center', gap: 8, paddingHorizontal: 18, paddingBottom: 8 },
  side: { minWidth: 72 },
  save: { alignSelf: 'flex-end' },
  close: { width: 38, height: 38, marginLeft: -8, alignItems: 'center', justifyContent: 'center' },
  pressed: { opacity: 0.6 },
  title: { flex: 1, alignItems: 'center' },
  below: { minHeight: 12 },
  // High enough to be touched: what folds away is cut off at its edges.
  checkin: { minHeight: 44, justifyContent: 'center' },
})
