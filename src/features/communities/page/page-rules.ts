import type { Sort } from '../posts-store'
import type { Community, CommunityPost, Membership } from '../types'

export const SORTS: Record<Sort, { label: string; none: string }> = {
  needs: { label: 'Needs a reply', none: 'Nobody is waiting for a reply right now.' },
  new: { label: 'New', none: 'No posts this week yet. Yours could be the first.' },
  active: { label: 'Active', none: 'No posts this week yet. Yours could be the first.' },
  unanswered: { label: 'Unanswered', none: 'Every post this week has a reply.' },
}

/** Whoever offers to help begins with those who wait. */
export const firstSort = (tab: string | undefined, { kind }: Community, membership: Membership | null): Sort =>
  tab === 'needs' || (kind === 'support' && membership?.helper) ? 'needs' : 'new'

type Shown = {
  pinned: CommunityPost[]
  weeks: CommunityPost[][]
  /** Others' posts with these feelings are left out. */
  feelings: readonly string[]
}

/** Each post once, with those that are pinned above the rest. */
export function shownPosts({ pinned, weeks, feelings }: Shown): CommunityPost[] {
  const seen = new Set<string>()
  return [...pinned, ...weeks.flat()].filter(({ id, feeling, mine }) => {
    if (seen.has(id)) return false
    seen.add(id)
    return mine || !feeling || !feelings.includes(feeling)
  })
}
