import { useRouter } from 'expo-router'
import { type ReactNode, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import type { OutboxItem } from '@/core/data/outbox'
import { useOutbox, useWithSent } from '@/core/data/use-outbox'
import { hiddenFilter } from '@/core/day/day-lines'
import { useNow, useToday } from '@/core/day/use-today'
import { shiftDay } from '@/core/days'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { useUserId } from '@/core/session/session'
import { useParams } from '@/core/use-params'
import { AddToToday } from '@/features/quick-add/add-to-today'
import { Gliding } from '@/ui/motion/gliding'
import { rise } from '@/ui/motion-kit'
import { Card, QuietButton, SkeletonCard } from '@/ui/notebook-kit'
import { SavedCopyNote, WillSync } from '@/ui/offline-notices'
import { Page, PageBody } from '@/ui/page'
import { PlacedCards } from '@/ui/placed-cards'
import { LoadError } from '@/ui/states'
import { Together } from '@/ui/together'
import { useWithWaiting } from '../day-items'
import { UnsavedPages } from '../diary/unsaved-pages'
import { DayHeader } from './day-header'
import { DayPhotos } from './day-photos'
import { allCheckins, askedDay, dayFamily, dayPrompt, waitingPage } from './day-rules'
import { FeltCard } from './felt-card'
import { PageCard } from './page-card'
import { People } from './people-in-day'
import { ThroughTheDay } from './through-the-day'
import { type Day, useDay } from './use-day'
import { usePeople } from './use-people'
import { type PhotoStrip, usePhotoStrip } from './use-photo-strip'

/** One day of somebody's life on one page. */
export function DayPage() {
  const router = useRouter()
  const uid = useUserId()
  const today = useToday()
  const date = askedDay(useParams<{ date?: string }>().date, today)
  const day = useDay(uid, date)

  const turnTo = (days: number) => () => router.setParams({ date: shiftDay(date, days) })
  const isFirst = day.firstDay !== null && date <= day.firstDay
  return (
    <Page
      bare
      header={
        <DayHeader
          date={date}
          isToday={date === today}
          onBefore={isFirst ? undefined : turnTo(-1)}
          onAfter={date < today ? turnTo(1) : undefined}
        />
      }
    >
      <DayContent key={`${uid} ${date}`} uid={uid} date={date} isToday={date === today} day={day} />
    </Page>
  )
}

type Props = { uid: string; date: string; isToday: boolean; day: Day }

function DayContent(props: Props) {
  const { uid, date, day } = props
  const people = usePeople(uid, date, 'day')
  const hidesPhotos = day.hidden?.includes('photo') ?? true
  const strip = usePhotoStrip(hidesPhotos ? '' : uid, date)
  const isKnown =
    !!day.hidden && !day.page.loading && !day.checkins.loading && !people.loading && (hidesPhotos || !strip.loading)
  const loadingAll = (page: () => Promise<unknown>) => () => Promise.all([page(), people.reload(), strip.reload()])

  return (
    <PageBody refreshing={day.refreshing} onRefresh={loadingAll(day.refresh)}>
      <Together isKnown={isKnown}>
        <Parts {...props} people={people} strip={strip} reload={loadingAll(day.reload)} />
      </Together>
    </PageBody>
  )
}

const NOTHING: OutboxItem[] = []

type PartsProps = Props & {
  people: ReturnType<typeof usePeople>
  strip: PhotoStrip
  reload: () => Promise<unknown>
}

function Parts({ uid, date, isToday, day, people, strip, reload }: PartsProps) {
  const { items: outbox } = useOutbox(uid)
  const now = useNow()
  const { page, lines } = day

  const waiting = waitingPage(outbox, date)
  const shownPage = waiting ?? page.value
  const checkins = allCheckins(day.checkins.value, useWithSent(uid, outbox, day.checkins.read), outbox, date)
  const family = dayFamily(shownPage, checkins)
  const unlisted = useWithSent(uid, outbox, lines.read)
  const all = hiddenFilter(useWithWaiting(day.hidden ? unlisted : NOTHING, date, lines.value), day.hidden ?? [])
  const isEmpty = all.length === 0 && checkins.length === 0
  const told = all.filter(({ kind }) => kind !== 'photo')
  const pageFailed = page.failed && !waiting && page.value === null
  const partFailed = page.failed || day.checkins.failed || lines.failed
  const done = !page.loading && !day.checkins.loading && !lines.loading
  const prompt = done ? dayPrompt(family, date, isToday ? new Date(now) : null) : null
  const facts = { uid, date, isToday, family, hidden: day.hidden }

  return (
    <>
      {day.savedAt && <SavedCopyNote savedAt={day.savedAt} onRetry={reload} style={styles.note} />}
      <PlacedCards place="day above" facts={facts} order={['faith']} />
      <WillSync uid={uid} style={styles.note} />
      <UnsavedPages uid={uid} only={date} style={styles.note} />
      {page.loading && !waiting ? (
        <SkeletonCard height={150} />
      ) : pageFailed ? (
        <Card>
          <LoadError title="Couldn't load this day's page" onRetry={reload} />
        </Card>
      ) : (
        <Section place={0}>
          <PageCard
            date={date}
            page={shownPage}
            waiting={waiting !== null}
            invitation={isEmpty ? prompt : 'Nothing written on this day yet.'}
          />
        </Section>
      )}
      {day.checkins.loading && <SkeletonCard height={90} />}
      {checkins.length > 0 && (
        <Section place={1}>
          <FeltCard checkins={checkins} onDeleted={day.removeCheckin} />
        </Section>
      )}
      <People day={people} />
      <DayPhotos strip={strip} isToday={isToday} />
      <PlacedCards place="day" facts={facts} order={["today's step"]} />
      {isToday && <AddButton />}
      {told.length > 0 && (
        <Section place={2}>
          <ThroughTheDay items={told} />
        </Section>
      )}
      {lines.loading && <SkeletonCard height={told.length > 0 ? 60 : 200} />}
      {partFailed && !pageFailed && (
        <Card>
          <LoadError compact title="Couldn't load all of this day" onRetry={reload} />
        </Card>
      )}
      {done && !pageFailed && !partFailed && <Closing />}
    </>
  )
}

function Section({ place, children }: { place: number; children: ReactNode }) {
  return <Gliding entering={rise(place)}>{children}</Gliding>
}

function AddButton() {
  const [sheet, setSheet] = useState<'never' | 'open' | 'closed'>('never')
  return (
    <>
      <QuietButton label="Add to today" icon="barbell-outline" onPress={() => setSheet('open')} style={styles.block} />
      {sheet !== 'never' && <AddToToday visible={sheet === 'open'} onClose={() => setSheet('closed')} />}
    </>
  )
}

function Closing() {
  const look = useNotebook()
  const line = <View style={[styles.line, { backgroundColor: look.lineStrong }]} />
  return (
    <View style={styles.closing}>
      {line}
      <Text style={face(look, 'medium', 13.5, { lineHeight: 19, color: look.inkSoft })}>That's the day.</Text>
      {line}
    </View>
  )
}

const styles = StyleSheet.create({
  note: { marginBottom: 14 },
  block: { marginBottom: 14 },
  closing: { flexDirection: 'row', alignItems: 'center', justifyContent: 'center', gap: 12, marginTop: 14 },
  line: { width: 28, height: 1 },
})
