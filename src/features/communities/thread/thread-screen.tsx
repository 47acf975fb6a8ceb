import { type ComponentProps, type ComponentRef, useEffect, useRef, useState } from 'react'
import { View } from 'react-native'
import { asSentence } from '@/core/cut-text'
import { useFirstWait } from '@/core/data/use-first-wait'
import { useLoad } from '@/core/data/use-load'
import type { TextInput } from '@/core/look/text'
import { useUserId } from '@/core/session/session'
import { useParams } from '@/core/use-params'
import { AppealSheet } from '@/features/safety/appeal-sheet'
import { fileAppeal } from '@/features/safety/appeals'
import { useHidden } from '@/features/safety/use-hidden'
import { success, tap } from '@/ui/haptics'
import { KeptWords } from '@/ui/kept-words'
import { ListPage } from '@/ui/list-page'
import { SkeletonFeed } from '@/ui/motion/press'
import { HeaderAction, PageHeader } from '@/ui/notebook-kit'
import { Page } from '@/ui/page'
import type { RecyclingListRef } from '@/ui/recycling-list'
import { goBack, Soft, useLastPress } from '@/ui/screen-kit'
import { EmptyState, LoadError } from '@/ui/states'
import { Notice } from '@/ui/theme-kit'
import { type CommunityPage, loadCommunityById, loadPrefs } from '../community-store'
import { holdSentence } from '../names'
import { loadThread, markPostRead, setFollowing, type Thread as Talk } from '../posts-store'
import { told } from '../told'
import { PostCard } from './post-card'
import { ReplyComposer, replyKey, useReply } from './reply-composer'
import { ReplyRow } from './reply-row'
import { type TalkRow, talkRows } from './talk-rules'
import { type Target, ThreadMenu } from './thread-menu'
import { type Care, isFollowing, loadCare } from './thread-store'
import { WhoSheet } from './who-sheet'

/** A post of a community, with what others answered. */
export default function ThreadScreen() {
  const uid = useUserId()
  const { id = '' } = useParams<{ id?: string }>()
  const key = uid && id && `${uid}:${id}`
  const thread = useLoad(
    key && `community post:${key}`,
    () => loadThread(id),
    ['community_posts', 'community_replies', 'blocks'],
    `community post:${id}`,
  )
  const talk = thread.data?.state === 'ready' ? thread.data.value : null
  const around = useAround(uid, id, talk)
  const isWaiting = useFirstWait(thread.data === null ? !thread.failed : talk !== null && around.isWaiting)

  // Every answer of the server is what the person has now read.
  const answer = thread.data
  useEffect(() => {
    if (answer?.state === 'ready' && answer.value) markPostRead(answer.value.post.id)
  }, [answer])

  if (talk && !isWaiting) return <Thread key={id} uid={uid} talk={talk} thread={thread} around={around} />
  return (
    <Page
      header={<PageHeader title={isWaiting ? '' : 'Post'} onBack={() => goBack('/communities')} />}
      load={thread}
      failed="Couldn't load this post"
      waiting={<SkeletonFeed count={2} />}
    >
      {isWaiting ? (
        <SkeletonFeed count={2} />
      ) : (
        <>
          <EmptyState
            icon="chatbubbles-outline"
            title="This post is not here"
            subtitle="It may have been taken down, or the person who wrote it is not visible to you."
          />
          <KeptWords title="Your reply" draft={replyKey(uid, id)} field="body" />
        </>
      )}
    </Page>
  )
}

const isOpen = ({ data, failed }: { data: unknown; failed: boolean }) => data === null && !failed

/** What a thread knows beside its words. Each of it may fail alone. */
function useAround(uid: string, id: string, talk: Talk | null) {
  const place = talk?.post.community_id
  const community = useLoad(
    place ? `community:${uid}:${place}` : null,
    () => loadCommunityById(place ?? '', uid),
    ['communities', 'community_members'],
    `community:${place}`,
  )
  const ids = talk ? [talk.post.id, ...talk.replies.map((reply) => reply.id)] : []
  const care = useLoad(
    talk ? `care:${uid}:${id}` : null,
    () => loadCare(ids),
    ['community_reactions'],
    `community care:${id}`,
  )
  const follow = useLoad(uid && id && `community follow:${uid}:${id}`, () => isFollowing(uid, id), [
    'community_follows',
  ])
  const prefs = useLoad(uid && `community prefs:${uid}`, () => loadPrefs(uid), ['community_prefs'], 'community prefs')
  const hidden = useHidden(uid)
  return { community, care, follow, prefs, hidden, isWaiting: [community, care, follow, prefs, hidden].some(isOpen) }
}

type Props = {
  uid: string
  talk: Talk
  thread: NonNullable<ComponentProps<typeof ListPage>['load']>
  around: ReturnType<typeof useAround>
}

const NO_CARE: readonly Care[] = []

function Thread({ uid, talk: { post, replies }, thread, around }: Props) {
  const page: CommunityPage | null = around.community.data?.state === 'ready' ? around.community.data.value : null
  const community = page?.community ?? null
  const care = around.care.data?.state === 'ready' ? around.care.data.value : NO_CARE
  const follows = useLastPress<boolean>('community follows', {
    stored: (id, value) => id === post.id && around.follow.change(() => ({ state: 'ready', value })),
  })
  const following = around.follow.data?.state === 'ready' ? follows.shown(post.id, around.follow.data.value) : undefined
  const shown = around.hidden.shown('community_reply', replies)

  const [folded, setFolded] = useState<ReadonlySet<string>>(new Set())
  const [menu, setMenu] = useState<Target | null>(null)
  const [who, setWho] = useState<string | null>(null)
  const [isAppealing, setAppealing] = useState(false)
  const composer = useReply(uid, post, shown)
  const field = useRef<ComponentRef<typeof TextInput>>(null)

  const rows = talkRows(shown, folded)
  const { list, showReply } = useNewest(rows)
  const isResting = !!community?.archived_at
  const isSupport = community?.kind === 'support'
  const isClosed = !!post.locked_at || post.status === 'removed'
  const canReply = !isResting && !isClosed
  const home = community ? `/community/${community.slug}` : '/communities'

  /** As it is by now: its menu offers nothing that is done already. */
  const standing = ({ type, item }: Target): Target =>
    type === 'post' ? { type, item: post } : { type, item: replies.find(({ id }) => id === item.id) ?? item }

  const fold = (top: string) =>
    setFolded((before) => {
      const next = new Set(before)
      if (!next.delete(top)) next.add(top)
      return next
    })
  const follow = async () => {
    if (following === undefined) return
    tap()
    const stored = await follows.press(post.id, following, !following, (on) =>
      told(setFollowing(uid, post.id, on), "That didn't save. Try again."),
    )
    if (stored === !following) success()
  }

  return (
    <>
      <ListPage
        ref={list}
        header={
          <PageHeader
            title="Post"
            eyebrow={community?.name ?? 'Community'}
            onBack={() => goBack(home)}
            right={
              <HeaderAction
                icon="ellipsis-vertical"
                label="Post menu"
                onPress={() => setMenu({ type: 'post', item: post })}
              />
            }
          />
        }
        load={{ ...thread, refresh: () => Promise.all([thread?.refresh?.(), around.care.reload()]) }}
        failed="Couldn't load this post"
        above={
          <>
            {around.care.failed && !around.care.savedAt && (
              <View style={{ marginBottom: 12 }}>
                <LoadError compact title="Couldn't load everything here" onRetry={around.care.reload} />
              </View>
            )}
            {post.mine && post.status === 'held' && (
              <Notice icon="time-outline" text={holdSentence(post.hold_reason)} />
            )}
            {post.mine && post.status === 'removed' && (
              <Notice
                icon="remove-circle-outline"
                text={`${asSentence(post.removed_reason ? `Removed: ${post.removed_reason}` : 'Removed')} Only you can see it now.`}
                action="Ask for a second look"
                onAction={() => setAppealing(true)}
              />
            )}
            <PostCard
              uid={uid}
              post={post}
              care={care}
              readBefore={around.care.readBefore}
              showsNoted={around.prefs.data?.state === 'ready' && around.prefs.data.value.show_noted}
              following={following}
              followError={follows.errorOf(post.id)}
              onFollow={() => void follow()}
              onWho={() => setWho(post.id)}
            />
            {!canReply && <KeptWords title="Your reply" draft={replyKey(uid, post.id)} field="body" />}
            {rows.length === 0 && <Soft text={emptyWords(isClosed, isSupport)} style={{ textAlign: 'center' }} />}
          </>
        }
        data={rows}
        renderItem={({ item }) => (
          <ReplyRow
            uid={uid}
            row={item}
            care={care}
            readBefore={around.care.readBefore}
            canReply={canReply}
            onFold={fold}
            onReply={({ id }) => {
              composer.change({ parent: id })
              // What one answers is in view, and so is the answer.
              if (folded.has(id)) fold(id)
              field.current?.focus()
            }}
            onMenu={(reply) => setMenu({ type: 'reply', item: reply })}
            onWho={setWho}
          />
        )}
        composer={
          <ReplyComposer
            uid={uid}
            composer={composer}
            post={post}
            replies={shown}
            isSupport={isSupport}
            isResting={isResting}
            isClosed={isClosed}
            input={{ ref: field }}
            onSent={(id) => {
              showReply(id)
              // Whoever answers follows from then on.
              void around.follow.reload()
            }}
          />
        }
      />
      <ThreadMenu
        target={menu && standing(menu)}
        community={community}
        isMod={page?.isMod ?? false}
        onClose={() => setMenu(null)}
        onReported={({ type }) => (type === 'post' ? goBack(home) : around.hidden.reload())}
        onDeleted={() => goBack(home)}
      />
      <WhoSheet
        uid={uid}
        care={who === null ? null : care.filter(({ target_id }) => target_id === who)}
        onClose={() => setWho(null)}
      />
      <AppealSheet
        open={isAppealing}
        about={`community_post:${post.id}`}
        onClose={() => setAppealing(false)}
        onSubmit={(text) => fileAppeal('community_post', post.id, text)}
      />
    </>
  )
}

function emptyWords(isClosed: boolean, isSupport: boolean): string {
  if (isClosed) return 'Replies are closed.'
  return isSupport ? 'No replies yet. A few kind words can mean a lot.' : 'No replies yet.'
}

/** Brings what one has just written into view, wherever its conversation stands. */
function useNewest(rows: readonly TalkRow[]) {
  const list = useRef<RecyclingListRef<TalkRow>>(null)
  const [newest, showReply] = useState<string | null>(null)
  const at = newest === null ? -1 : rows.findIndex(({ id }) => id === newest)
  useEffect(() => {
    if (at < 0) return
    showReply(null)
    void list.current?.scrollToIndex({ index: at, animated: true, viewPosition: 0.5 })
  }, [at])
  return { list, showReply }
}
