import { useParts } from '@/core/data/use-parts'
import { isHidden } from '@/features/safety/hide-list'
import { useHidden } from '@/features/safety/use-hidden'
import { useAction } from '@/ui/screen-kit'
import { type FeedItem, loadWeek, MOST_WEEKS, WEEK_ITEMS } from './feed-store'

/** A page or a thought may be read, answered and its author blocked on a page above the Feed. */
const FOLLOWS = ['journal_entries', 'thoughts', 'entry_comments', 'thought_comments', 'friendships', 'blocks'] as const

/** The Feed, a week at a time. Each mode is a load of its own, so no late answer stands in the other's list. */
export function useFeed(uid: string, circles: boolean) {
  const key = `feed:${uid}:${circles}`
  const { load, parts: weeks, more, change } = useParts(uid && key, (back) => loadWeek(back, circles), FOLLOWS)
  const hidden = useHidden(uid)
  const action = useAction()
  const seen = new Set<string>()
  const items = weeks.flat().flatMap((item): FeedItem[] => {
    const { kind, id, first_reply: reply } = item
    const name = `${kind}:${id}`
    if (seen.has(name) || isHidden(hidden.data, kind, id)) return []
    seen.add(name)
    const isReplyHidden = reply && isHidden(hidden.data, kind === 'entry' ? 'comment' : 'thought_comment', reply.id)
    return [isReplyHidden ? { ...item, first_reply: null } : item]
  })

  const lookBack = () => void action.run(key, more, { failed: "Couldn't load more", feel: 'none' })

  /** A row that was scrolled away begins with what the list knows of it. */
  const noteReaction = (to: FeedItem, kind: string, on: boolean) =>
    change((week) =>
      week.map((item) => {
        if (item.id !== to.id || item.kind !== to.kind) return item
        const others = item.my_kinds.filter((one) => one !== kind)
        return { ...item, my_kinds: on ? [...others, kind] : others }
      }),
    )

  return {
    load,
    noteReaction,
    items,
    /** Some week had more than it shows. */
    isCut: weeks.some((week) => week.length >= WEEK_ITEMS),
    isEnd: weeks.length >= MOST_WEEKS,
    lookBack,
    lookingBack: action.busy !== null,
    error: action.errorOf(key),
    onReported: hidden.reload,
  }
}
