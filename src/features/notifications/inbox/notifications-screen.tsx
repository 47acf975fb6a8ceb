import { useState } from 'react'
import Animated from 'react-native-reanimated'
import { failureWords } from '@/core/data/failure-words'
import { useLoad } from '@/core/data/use-load'
import { useNow } from '@/core/day/use-today'
import { hasPath } from '@/core/paths'
import { useUserId } from '@/core/session/session'
import { AppealSheet } from '@/features/safety/appeal-sheet'
import { fileAppeal } from '@/features/safety/appeals'
import { ListPage } from '@/ui/list-page'
import { SkeletonFeed } from '@/ui/motion/press'
import { rise, toast } from '@/ui/motion-kit'
import { PageHeader } from '@/ui/notebook-kit'
import { PlacedCards } from '@/ui/placed-cards'
import { go } from '@/ui/screen/navigation'
import { loadNotices, markAllRead, markRead } from './inbox-store'
import { NoticeRow } from './notice-row'
import { appealTarget, type NotificationItem, sentenceOf, targetFor } from './notice-rules'
import { UnreadBar } from './unread-bar'

/** Rows that are there from the start rise one after another; those scrolled to are simply there. */
const RISING = 6

const NOT_READ = "Couldn't mark them as read. Check your connection and try again."

const asRead = (item: NotificationItem): NotificationItem => ({ ...item, isRead: true })

/** The path that a notice leads to, where the app has it. */
function pathOf(item: NotificationItem): string | null {
  const path = targetFor(item)
  return path && hasPath(path) ? path : null
}

/** What has happened, newest first. */
export default function Notifications() {
  const uid = useUserId()
  const now = useNow()
  const inbox = useLoad(uid ? `notices:${uid}` : null, () => loadNotices(uid), ['notifications'], 'notices')
  const [marking, setMarking] = useState(false)
  const [appeal, setAppeal] = useState<{ type: string; id: string; told: string; open: boolean } | null>(null)
  const notices = inbox.data ?? []
  const unread = notices.filter(({ isRead }) => !isRead).length

  const onRowPress = (item: NotificationItem) => {
    if (!item.isRead) {
      inbox.change((items) => items.map((other) => (other.id === item.id ? asRead(other) : other)))
      markRead(item.id).catch(() => {})
    }
    const path = pathOf(item)
    if (path) return go(path)
    const decision = appealTarget(item)
    if (decision) setAppeal({ ...decision, told: sentenceOf(item, new Date()), open: true })
  }
  const closeAppeal = () => setAppeal((last) => last && { ...last, open: false })

  const onAllRead = async () => {
    if (marking || unread === 0) return
    setMarking(true)
    inbox.change((items) => items.map(asRead))
    const marked = await markAllRead(uid)
    setMarking(false)
    if (marked.state !== 'ready') toast.show({ text: failureWords(marked, NOT_READ) })
  }

  return (
    <>
      <ListPage
        header={
          <>
            <PageHeader title="Notifications" />
            <UnreadBar count={unread} marking={marking} onAllRead={onAllRead} />
          </>
        }
        above={<PlacedCards place="inbox" facts={{ uid }} order={[]} />}
        load={inbox}
        failed="Couldn't load notifications"
        waiting={<SkeletonFeed count={4} />}
        empty={{
          icon: 'notifications-outline',
          title: "You're all caught up",
          subtitle: 'Nothing new yet. Reactions, replies, letters and reminders land here. Messages are in Chats.',
        }}
        data={notices}
        extraData={now}
        renderItem={({ item, index }) => (
          <Animated.View entering={index < RISING ? rise(index) : undefined}>
            <NoticeRow
              item={item}
              now={now}
              leads={pathOf(item) !== null || appealTarget(item) !== null}
              onPress={onRowPress}
            />
          </Animated.View>
        )}
      />
      {appeal && (
        <AppealSheet
          key={appeal.id}
          open={appeal.open}
          about={`${appeal.type}:${appeal.id}`}
          told={appeal.told}
          onClose={closeAppeal}
          onSubmit={(words) => fileAppeal(appeal.type, appeal.id, words)}
        />
      )}
    </>
  )
}
