import { type Href, useRouter } from 'expo-router'
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import Animated from 'react-native-reanimated'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import { useLoad } from '@/core/data/use-load'
import { useNow } from '@/core/day/use-today'
import { useNotebook } from '@/core/look/notebook'
import { hasPath } from '@/core/paths'
import { useUserId } from '@/core/session/session'
import { SkeletonFeed } from '@/ui/motion/press'
import { rise } from '@/ui/motion-kit'
import { PageHeader } from '@/ui/notebook-kit'
import { RecyclingList } from '@/ui/recycling-list'
import { EmptyState, LoadError } from '@/ui/states'
import { loadNotices, markAllRead, markRead } from './inbox-store'
import { NoticeRow } from './notice-row'
import { type NotificationItem, targetFor } from './notice-rules'
import { UnreadBar } from './unread-bar'

/** Rows that are there from the start rise one after another; those scrolled to are simply there. */
const RISING = 6

const asRead = (item: NotificationItem): NotificationItem => ({ ...item, isRead: true })

/** The path that a notice leads to, where the app has it. */
function pathOf(item: NotificationItem): string | null {
  const path = targetFor(item)
  return path && hasPath(path) ? path : null
}

/** What has happened, newest first. */
export default function Notifications() {
  const uid = useUserId()
  const router = useRouter()
  const look = useNotebook()
  const now = useNow()
  const { bottom } = useSafeAreaInsets()
  const inbox = useLoad(uid ? `notices:${uid}` : null, () => loadNotices(uid))
  const [marking, setMarking] = useState(false)
  const notices = inbox.data ?? []
  const unread = notices.filter(({ isRead }) => !isRead).length

  const onRowPress = (item: NotificationItem) => {
    if (!item.isRead) {
      inbox.change((items) => items.map((other) => (other.id === item.id ? asRead(other) : other)))
      markRead(item.id).catch(() => {})
    }
    const path = pathOf(item)
    if (path) router.push(path as Href)
  }

  const onAllRead = async () => {
    if (marking || unread === 0) return
    setMarking(true)
    inbox.change((items) => items.map(asRead))
    await markAllRead(uid).catch(() => {})
    setMarking(false)
  }

  return (
    <View style={[styles.screen, { backgroundColor: look.page }]}>
      <PageHeader title="Notifications" />
      <UnreadBar count={unread} marking={marking} onAllRead={onAllRead} />
      <RecyclingList
        data={notices}
        refreshing={inbox.refreshing}
        onRefresh={inbox.refresh}
        extraData={now}
        contentContainerStyle={{ ...styles.list, paddingBottom: bottom + 28 }}
        ListHeaderComponent={
          inbox.failed && notices.length > 0 ? (
            <View style={styles.failed}>
              <LoadError compact title="Couldn't load notifications" onRetry={inbox.reload} />
            </View>
          ) : null
        }
        ListEmptyComponent={<NoNotices loading={inbox.loading} failed={inbox.failed} onRetry={inbox.reload} />}
        renderItem={({ item, index }) => (
          <Animated.View entering={index < RISING ? rise(index) : undefined}>
            <NoticeRow item={item} now={now} leads={pathOf(item) !== null} onPress={onRowPress} />
          </Animated.View>
        )}
      />
    </View>
  )
}

type NoneProps = { loading: boolean; failed: boolean; onRetry: () => Promise<void> }

function NoNotices({ loading, failed, onRetry }: NoneProps) {
  if (loading) return <SkeletonFeed count={4} />
  if (failed) return <LoadError title="Couldn't load notifications" onRetry={onRetry} />
  return (
    <EmptyState
      icon="notifications-outline"
      title="You're all caught up"
      subtitle="Nothing new yet. Reactions, replies, letters and reminders land here. Messages are in Chats."
    />
  )
}

const styles = StyleSheet.create({
  screen: { flex: 1 },
  list: { paddingHorizontal: 18, paddingTop: 4 },
  failed: { marginBottom: 12 },
})
