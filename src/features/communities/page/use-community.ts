import { useEffect, useRef, useState } from 'react'
import { type Answer, withValue } from '@/core/data/answer'
import { useLoad } from '@/core/data/use-load'
import { useHidden } from '@/features/safety/use-hidden'
import { useAction } from '@/ui/screen-kit'
import { loadCommunity, loadPrefs, markCommunityRead, supportReady } from '../community-store'
import { loadFollows, loadPinned, loadPosts, MOST_WEEKS, type Sort, WEEK_POSTS } from '../posts-store'
import type { CommunityPost, Membership } from '../types'
import { firstSort, shownPosts } from './page-rules'

type List = { weeks: CommunityPost[][]; pinned: CommunityPost[]; follows: ReadonlyMap<string, string> }

/**
 * So many weeks of a list, with what lies over it. Only the posts themselves must be there; what else fails stays as it is
 * `before`.
 */
async function loadList(
  uid: string,
  community: string,
  sort: Sort,
  many: number,
  before: () => List | null,
): Promise<Answer<List>> {
  const [answers, pinned, follows] = await Promise.all([
    Promise.all(Array.from({ length: many }, (_week, back) => loadPosts(community, sort, back))),
    sort === 'new' ? loadPinned(community) : null,
    loadFollows(uid),
  ])
  const weeks: CommunityPost[][] = []
  for (const answer of answers) {
    if (answer.state !== 'ready') return answer
    weeks.push(answer.value)
  }
  const value = {
    weeks,
    pinned: pinned?.state === 'ready' ? pinned.value : (before()?.pinned ?? []),
    follows: follows.state === 'ready' ? follows.value : (before()?.follows ?? new Map()),
  }
  return { state: 'ready', value }
}

/** One community with its posts, a week at a time. */
export function useCommunity(uid: string, slug: string, tab?: string) {
  const load = useLoad(
    uid && slug && `community:${uid}:${slug}`,
    () => loadCommunity(slug, uid),
    ['communities', 'community_members', 'community_flairs'],
    `community:${slug}`,
  )
  const prefsLoad = useLoad(
    uid && `community prefs:${uid}`,
    () => loadPrefs(uid),
    ['community_prefs'],
    'community prefs',
  )
  const hidden = useHidden(uid)
  const page = load.data?.state === 'ready' ? load.data.value : null
  const community = page?.community
  const prefs = prefsLoad.data?.state === 'ready' ? prefsLoad.data.value : null

  const [chosen, setChosen] = useState<{ slug: string; sort: Sort } | null>(null)
  if (page && chosen?.slug !== slug) setChosen({ slug, sort: firstSort(tab, page.community, page.membership) })
  const sort = chosen?.slug === slug ? chosen.sort : 'new'

  const supportOk = supportReady(prefs)
  const isOpen = !!community && (community.kind !== 'support' || supportOk || !!page?.isMod)
  /** Closed is only what is known to be: a note that can't be told is no unread note. */
  const isClosed = !!community && !isOpen && prefsLoad.data !== null
  const key = community && isOpen && chosen ? `community posts:${uid}:${community.id}:${sort}` : null
  const [older, setOlder] = useState<{ of: string | null; weeks: CommunityPost[][] }>({ of: null, weeks: [] })
  const back = older.of === key ? older.weeks : []
  const before = useRef<List | null>(null)
  const list = useLoad(
    key,
    () => loadList(uid, community?.id ?? '', sort, back.length + 1, () => before.current),
    ['community_posts', 'community_replies', 'blocks'],
    `community posts:${slug} ${sort}`,
  )
  const shown = list.data?.state === 'ready' ? list.data.value : null
  useEffect(() => {
    before.current = shown
  }, [shown])
  // What was looked back at is loaded anew with the rest: a post deleted there doesn't stay.
  const loaded = shown?.weeks.slice(0, back.length + 1) ?? []
  const weeks = [...loaded, ...back.slice(Math.max(0, loaded.length - 1))]
  const action = useAction()
  const lookBack = () =>
    void action.run(
      sort,
      async () => {
        const answer = await loadPosts(community?.id ?? '', sort, back.length + 1)
        if (answer.state === 'ready') setOlder({ of: key, weeks: [...back, answer.value] })
        return answer
      },
      { failed: "Couldn't load more", feel: 'none' },
    )

  const isMember = !!page?.membership && !page.membership.banned_at
  const readId = isMember && shown ? community?.id : undefined
  useEffect(() => {
    // Anew with each list that is shown.
    if (shown && readId) markCommunityRead(readId)
  }, [readId, shown])

  return {
    load,
    page,
    supportOk,
    /** Peer support opens with its note. */
    isClosed,
    isMember,
    showsNoted: prefs?.show_noted ?? false,
    sort,
    choose: (next: Sort) => {
      if (next === sort) return
      setOlder({ of: null, weeks: [] })
      setChosen({ slug, sort: next })
    },
    /** Nothing is known of the posts, and that is because it failed. */
    postsFailed: !shown && (list.failed || (!isOpen && prefsLoad.failed)),
    list,
    posts: hidden.shown(
      'community_post',
      shownPosts({ pinned: shown?.pinned ?? [], weeks, feelings: prefs?.hidden_feelings ?? [] }),
    ),
    follows: shown?.follows,
    /** Some week had more than it shows. */
    isCut: weeks.some((week) => week.length >= WEEK_POSTS),
    isEnd: weeks.length >= MOST_WEEKS,
    lookBack,
    lookingBack: action.busy !== null,
    backError: action.errorOf(sort),
    /** Shows what was written of the person's own membership. */
    put: (part: Partial<Membership>) =>
      load.change((now) =>
        withValue(
          now,
          (value) => value && { ...value, membership: value.membership && { ...value.membership, ...part } },
        ),
      ),
    reload: () => Promise.all([load.reload(), prefsLoad.reload(), list.reload()]),
  }
}

export type CommunityState = ReturnType<typeof useCommunity>
