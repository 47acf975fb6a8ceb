import { useState } from 'react'
import { ActivityIndicator, StyleSheet, View } from 'react-native'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { useUserId } from '@/core/session/session'
import { NotificationBell } from '@/features/notifications/inbox/notification-bell'
import { ReportButton } from '@/features/safety/report-button'
import { Icon } from '@/ui/icon'
import { ListPage } from '@/ui/list-page'
import { PressableScale, SkeletonFeed } from '@/ui/motion/press'
import { HeaderAction, QuietButton } from '@/ui/notebook-kit'
import { opening } from '@/ui/screen/open-path'
import { ErrorLine, Segments, Soft } from '@/ui/screen-kit'
import { EmptyState } from '@/ui/states'
import { TabTitle } from '@/ui/tab-title'
import { BottomSheet, CaughtUp } from '@/ui/theme-kit'
import { FeedCard } from './feed-card'
import type { FeedItem } from './feed-store'
import { useFeed } from './use-feed'

const MODES = ['For you', 'From my circles'] as const

/** What people share with everybody, newest first, one week after the other. Every list ends. */
export default function Feed() {
  const uid = useUserId()
  const [mode, setMode] = useState<(typeof MODES)[number]>('For you')
  const isCircles = mode === 'From my circles'
  const feed = useFeed(uid, isCircles)
  const [held, setHeld] = useState<FeedItem | null>(null)
  const [reporting, setReporting] = useState<FeedItem | null>(null)
  if (held && held !== reporting) setReporting(held)

  return (
    <>
      <ListPage
        load={feed.load}
        failed="Couldn't load the Feed"
        waiting={<SkeletonFeed count={4} />}
        lead={<Title uid={uid} />}
        above={
          <>
            <ComposePill />
            <Segments
              options={MODES.map((key) => ({ key, label: key }))}
              chosen={mode}
              onChoose={setMode}
              tabs
              label="Whose"
              style={styles.modes}
            />
          </>
        }
        data={feed.items.map((item) => ({ ...item, id: `${item.kind}:${item.id}`, item }))}
        renderItem={({ item: { item } }) => (
          <FeedCard
            uid={uid}
            item={item}
            readBefore={feed.load.readBefore}
            onMore={() => setHeld(item)}
            onReacted={(kind, on) => feed.noteReaction(item, kind, on)}
          />
        )}
        ListFooterComponent={
          feed.load.data?.state === 'ready' ? (
            <View style={styles.foot}>
              {feed.items.length === 0 &&
                (isCircles ? (
                  <EmptyState
                    icon="people-outline"
                    title="No circle posts yet"
                    subtitle="Entries and thoughts shared by people in your circles show up here. Join or create a circle to get started."
                  />
                ) : (
                  <EmptyState
                    icon="albums-outline"
                    title="Quiet in here"
                    subtitle="Nothing shared this week yet. When people share a diary entry or a thought, it shows up here, newest first."
                  />
                ))}
              {feed.lookingBack ? (
                <ActivityIndicator />
              ) : (
                <CaughtUp text={feed.isCut ? 'Showing the newest 60 from each week' : "You're caught up"}>
                  {feed.isEnd ? (
                    <Soft text="That's everything from the last month" />
                  ) : (
                    <QuietButton label="Look back another week" onPress={feed.lookBack} />
                  )}
                </CaughtUp>
              )}
              <ErrorLine text={feed.error} />
            </View>
          ) : null
        }
      />
      <BottomSheet visible={held !== null} onClose={() => setHeld(null)}>
        {reporting && (
          <ReportButton
            targetType={reporting.kind}
            targetId={reporting.id}
            label={reporting.kind === 'entry' ? 'Report this entry' : 'Report this thought'}
            onDone={() => setHeld(null)}
            onReported={() => void feed.onReported()}
          />
        )}
      </BottomSheet>
    </>
  )
}

function Title({ uid }: { uid: string }) {
  const search = opening('/search')
  return (
    <TabTitle title="Feed" style={styles.head}>
      {search && <HeaderAction icon="search" label="Search" onPress={search} />}
      <NotificationBell uid={uid} />
    </TabTitle>
  )
}

/** Leads to where a thought is written. */
function ComposePill() {
  const look = useNotebook()
  const open = opening('/thoughts?compose=1')
  if (!open) return null
  return (
    <PressableScale
      role="button"
      aria-label="Share what's on your mind"
      onPress={open}
      style={[styles.pill, { backgroundColor: look.sheet, borderColor: look.line }]}
    >
      <Icon name="create-outline" size={18} color={look.inkSoft} />
      <Text style={face(look, 'regular', 15, { flex: 1, lineHeight: 21, color: look.inkSoft })}>
        Share what's on your mind…
      </Text>
      <Icon name="image-outline" size={18} color={look.inkSoft} />
    </PressableScale>
  )
}

const styles = StyleSheet.create({
  head: { marginBottom: 14 },
  pill: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 10,
    minHeight: 48,
    paddingVertical: 8,
    paddingHorizontal: 16,
    borderWidth: 1,
    borderRadius: 24,
    marginBottom: 14,
  },
  modes: { marginBottom: 14 },
  foot: { gap: 12, marginTop: 8 },
})
