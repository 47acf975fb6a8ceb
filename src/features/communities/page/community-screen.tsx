import { Suspense, useState } from 'react'
import { ActivityIndicator, StyleSheet, View } from 'react-native'
import { useNow } from '@/core/day/use-today'
import { lazy } from '@/core/lazy'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { useUserId } from '@/core/session/session'
import { useParams } from '@/core/use-params'
import { isMuted } from '@/features/circles/circle-mutes'
import { useEndRoom } from '@/ui/bar-below'
import { tap } from '@/ui/haptics'
import { Icon } from '@/ui/icon'
import { ListPage } from '@/ui/list-page'
import { SkeletonFeed } from '@/ui/motion/press'
import { Card, Chip, HeaderAction, PageHeader, PrintedButton, QuietButton } from '@/ui/notebook-kit'
import { Pressable } from '@/ui/pressable'
import { opening } from '@/ui/screen/open-path'
import { ErrorLine, goBack, ScrollRow, Soft } from '@/ui/screen-kit'
import { LoadError } from '@/ui/states'
import { CaughtUp, Notice, Tag } from '@/ui/theme-kit'
import { CommunityMenu } from './community-menu'
import { JoinSheet } from './join-sheet'
import { SORTS } from './page-rules'
import { PostRow } from './post-row'
import { type CommunityState, useCommunity } from './use-community'

const HelplineSheet = lazy(() =>
  import('@/features/moods/support/helpline-sheet').then((file) => ({ default: file.HelplineSheet })),
)

const LeftHelp = lazy(() => import('../shared/own-help').then((file) => ({ default: file.LeftHelp })))

/** One community: what it is, and what people write there. */
export default function CommunityScreen() {
  const uid = useUserId()
  const { slug = '', tab } = useParams<{ slug?: string; tab?: string }>()
  const state = useCommunity(uid, slug, tab)
  const [hasMenu, setMenu] = useState(false)
  const [joining, setJoining] = useState({ isOpen: false, opening: 0 })
  const { load, page, isClosed, list, sort } = state
  const community = page?.community
  const tags = new Map(page?.tags.map(({ id, name }) => [id, name]))
  const isGone = load.data !== null && !page

  return (
    <>
      <ListPage
        header={
          <PageHeader
            eyebrow={isGone || !community ? undefined : community.kind === 'support' ? 'Peer support' : 'Community'}
            title={community?.name ?? 'Community'}
            onBack={() => goBack('/communities')}
            right={
              community && (
                <HeaderAction icon="ellipsis-vertical" label="Community menu" onPress={() => setMenu(true)} />
              )
            }
          />
        }
        load={{
          ...load,
          failed: load.failed || (list.failed && list.data !== null),
          reload: state.reload,
          refresh: () => Promise.all([load.refresh(), state.reload()]),
        }}
        failed={page ? "Couldn't refresh the posts" : "Couldn't load this community"}
        waiting={<SkeletonFeed count={3} />}
        composer={community?.kind === 'support' ? <HelpBar /> : undefined}
        empty={
          isGone && {
            icon: 'people-circle-outline',
            title: 'This community is not here',
            subtitle: 'It may have been closed, or the link is old.',
          }
        }
        above={page && <Above state={state} onJoin={() => setJoining({ isOpen: true, opening: Date.now() })} />}
        data={isClosed ? [] : state.posts}
        renderItem={({ item }) => (
          <PostRow
            post={item}
            tag={item.flair_id ? tags.get(item.flair_id) : undefined}
            showsNoted={state.showsNoted}
            hasNews={Date.parse(item.last_activity_at) > Date.parse(state.follows?.get(item.id) ?? '')}
            isPinned={sort === 'new' && item.pinned_at !== null}
          />
        )}
        ListFooterComponent={page && !isClosed ? <End state={state} /> : null}
      />
      {page && <CommunityMenu page={page} visible={hasMenu} onClose={() => setMenu(false)} put={state.put} />}
      {community && (
        <JoinSheet
          uid={uid}
          community={community}
          opening={joining.opening}
          visible={joining.isOpen}
          onClose={() => setJoining(({ opening }) => ({ isOpen: false, opening }))}
        />
      )}
      <Suspense fallback={null}>
        <LeftHelp uid={uid} />
      </Suspense>
    </>
  )
}

/** How the person stands to the community, and which posts they see. */
function Above({ state, onJoin }: { state: CommunityState; onJoin: () => void }) {
  const look = useNotebook()
  const now = useNow()
  const { page, supportOk, isClosed, isMember, sort } = state
  if (!page) return null
  const { community, membership } = page
  const isResting = community.archived_at !== null
  const isSupport = community.kind === 'support'
  const asksNote = isSupport && !supportOk
  const write = isMember && !isResting ? opening(`/community/${community.slug}/new`) : undefined
  const muted = isMember && isMuted(membership?.muted_until, new Date(now))
  const sorts = (['needs', 'new', 'active', 'unanswered'] as const).filter((one) => one !== 'needs' || isSupport)
  return (
    <View style={styles.above}>
      {community.about !== '' && <Soft text={community.about} />}
      {isResting && <Notice icon="moon-outline" text="This community is resting. You can read, but not post." />}
      {membership?.banned_at && <Notice icon="lock-closed-outline" text="You can't join this community." />}
      {!isResting && (!membership || (isMember && isClosed)) && (!asksNote || isClosed || page.isMod) && (
        <Card style={styles.join}>
          <Text style={face(look, 'regular', 15, { lineHeight: 22 })}>
            {asksNote
              ? 'Peer support opens after a short note about what it is and what it is not.'
              : community.welcome || community.about || 'Join to post and reply. Reading is open.'}
          </Text>
          <PrintedButton
            icon={asksNote ? 'document-text-outline' : 'enter-outline'}
            label={asksNote ? 'Read the note' : 'Join'}
            onPress={onJoin}
          />
        </Card>
      )}
      {(write || muted) && (
        <View style={styles.write}>
          {write && <PrintedButton icon="create-outline" label="Write a post" onPress={write} />}
          {muted && <Tag icon="notifications-off-outline" label="Muted" />}
        </View>
      )}
      {!isClosed && (
        <ScrollRow edge={18} label="Which posts">
          {sorts.map((one) => (
            <Chip key={one} label={SORTS[one].label} selected={one === sort} onPress={() => state.choose(one)} />
          ))}
        </ScrollRow>
      )}
    </View>
  )
}

/** What stands below the posts, or in their place. */
function End({ state }: { state: CommunityState }) {
  const { list, posts, sort } = state
  if (list.data === null) {
    return state.postsFailed ? (
      <LoadError title="Couldn't load the posts" onRetry={state.reload} />
    ) : (
      <SkeletonFeed count={3} />
    )
  }
  return (
    <View style={styles.end}>
      {posts.length === 0 && <Soft text={SORTS[sort].none} style={styles.none} />}
      {state.lookingBack ? (
        <ActivityIndicator />
      ) : (
        <CaughtUp text={state.isCut ? 'Showing the newest 50 from this stretch' : "You're caught up"}>
          {sort === 'needs' ? null : state.isEnd ? (
            <Soft text="That's everything from the last month" />
          ) : (
            <QuietButton label="Look back another week" onPress={state.lookBack} />
          )}
        </CaughtUp>
      )}
      <ErrorLine text={state.backError} />
    </View>
  )
}

/** Peer support always has the way to a helpline in view. */
function HelpBar() {
  const look = useNotebook()
  const end = useEndRoom()
  const [isOpen, setOpen] = useState<boolean | null>(null)
  const words = face(look, 'medium', 14, { lineHeight: 20 })
  return (
    <>
      <Pressable
        role="button"
        onPress={() => {
          tap()
          setOpen(true)
        }}
        style={[styles.help, { backgroundColor: look.sheet, borderTopColor: look.line, paddingBottom: end + 12 }]}
      >
        <Icon name="heart-outline" size={18} color={look.ink} />
        <Text style={words}>
          Not a crisis service · <Text style={[words, styles.link]}>Get help now</Text>
        </Text>
      </Pressable>
      <Suspense fallback={null}>
        {isOpen !== null && <HelplineSheet visible={isOpen} onClose={() => setOpen(false)} />}
      </Suspense>
    </>
  )
}

const styles = StyleSheet.create({
  above: { gap: 14, marginBottom: 14 },
  join: { gap: 14, marginBottom: 0 },
  write: { flexDirection: 'row', alignItems: 'center', justifyContent: 'space-between', gap: 12 },
  end: { gap: 8 },
  none: { textAlign: 'center', marginTop: 24 },
  help: {
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: 8,
    minHeight: 48,
    paddingTop: 12,
    paddingHorizontal: 18,
    borderTopWidth: 1,
  },
  link: { textDecorationLine: 'underline' },
})
