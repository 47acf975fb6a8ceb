import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { dateWords } from '@/core/date-words'
import { useOpenedDay } from '@/core/day/use-opened-day'
import { hasPath } from '@/core/paths'
import { useUserId } from '@/core/session/session'
import { useParams } from '@/core/use-params'
import { shareText } from '@/platform/share'
import { warn } from '@/ui/haptics'
import { Card, HeaderAction, PageHeader } from '@/ui/notebook-kit'
import { Page } from '@/ui/page'
import { PlacedCards } from '@/ui/placed-cards'
import { ErrorLine, go, LinkText, Soft } from '@/ui/screen-kit'
import { SkinCheckinCard } from '../checkin/checkin-card'
import { useSkinWeek } from '../checkin/use-checkin'
import { shelfText } from '../shelf-rules'
import { ReminderCard } from './reminder-card'
import { FinishedCard, ShelfCard, ToTryCard } from './shelf-cards'
import { type Shelf, useShelf } from './use-shelf'

const ORDER = ['routines']

/** Skincare's home. "?checkin=1" opens today's check-in. */
export default function SkincareScreen() {
  const uid = useUserId()
  // A line that was begun before midnight is about that day.
  const today = useOpenedDay()
  const { checkin } = useParams<{ checkin?: string }>()
  const week = useSkinWeek(uid, today)
  const shelf = useShelf(uid)
  const { products, avoid } = shelf

  const isMissing = week.data?.state === 'missing' || products.data?.state === 'missing'
  const loads = [week, products, avoid]
  const load = {
    data: week.data ?? products.data,
    failed: week.failed || products.failed,
    savedAt: week.savedAt ?? products.savedAt,
    refreshing: loads.some(({ refreshing }) => refreshing),
    reload: () => Promise.all(loads.map(({ reload }) => reload())),
    refresh: () => Promise.all(loads.map(({ refresh }) => refresh())),
  }
  return (
    <Page
      header={
        <PageHeader
          title="Skincare"
          eyebrow={dateWords(today, 'longDay')}
          right={
            !isMissing &&
            hasPath('/skincare-photos') && (
              <HeaderAction showLabel icon="camera-outline" label="Photos" onPress={() => go('/skincare-photos')} />
            )
          }
        />
      }
      together
      load={load}
    >
      {isMissing ? (
        <Card>
          <Soft text="Skincare isn't ready on your account yet. It'll appear here soon." />
        </Card>
      ) : (
        <>
          {week.data && <SkinCheckinCard uid={uid} today={today} week={week} asked={checkin === '1'} />}
          <PlacedCards place="skincare" facts={{ uid, date: today }} order={ORDER} />
          {shelf.all && (
            <>
              <ShelfCard shelf={shelf} today={today} />
              <ToTryCard shelf={shelf} />
              {shelf.finishedCount > 0 && <FinishedCard shelf={shelf} today={today} />}
            </>
          )}
          {hasPath('/skincare-photos') && <ReminderCard uid={uid} />}
          <Links shelf={shelf} />
          <Soft size={13} text="Private to you. Wendlow never gives skin advice." style={styles.foot} />
        </>
      )}
    </Page>
  )
}

function Links({ shelf: { all } }: { shelf: Shelf }) {
  const [error, setError] = useState<string | null>(null)
  const share = () => {
    setError(null)
    shareText(shelfText(all ?? [])).catch(() => {
      warn()
      setError("Sharing didn't open. Try again.")
    })
  }
  return (
    <>
      <View style={styles.links}>
        <LinkText label="Your avoid list" onPress={() => go('/skincare-avoid')} />
        {!!all?.length && <LinkText label="Share my shelf" onPress={share} />}
        <LinkText label="Look back" onPress={() => go('/routine-month')} />
      </View>
      <ErrorLine text={error} />
    </>
  )
}

const styles = StyleSheet.create({
  links: { flexDirection: 'row', flexWrap: 'wrap', columnGap: 22, rowGap: 18, marginTop: 8, marginBottom: 20 },
  foot: { textAlign: 'center' },
})
