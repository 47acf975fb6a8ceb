/** One chat, as its row in the list tells of it. */
export type Chat = {
  id: string
  kind: 'dm' | 'circle'
  title: string
  /** Stands in for the last message: "@sara", or "circle". */
  subtitle: string
  avatarUrl: string | null
  avatarMark: string | null
  peerId: string | null
  username: string | null
  /** What was said last; null where nothing was. */
  last: string | null
  lastAt: string | null
  unread: number
  /** How many of them name the person or answer them. */
  mentions: number
  muted: boolean
  pinnedAt: string | null
  /** Out of the list until something new is said. */
  isArchived: boolean
}

export const MAX_PINS = 5

/** Whether a chat asks to be read. Of a muted one only what was meant for the person does. */
export const callsFor = ({ unread, muted, mentions }: Chat): boolean => (unread > 0 && !muted) || mentions > 0

export type Filter = 'all' | 'people' | 'circles' | 'unread'

const FILTERS: Record<Filter, (chat: Chat) => boolean> = {
  all: () => true,
  people: ({ kind }) => kind === 'dm',
  circles: ({ kind }) => kind === 'circle',
  unread: callsFor,
}
/** Up to so many chats are seen at a glance. */
const FEW = 4

export type Listed = {
  /** The pinned ones first, in the order in which they were pinned; then by what was said last. */
  chats: Chat[]
  archived: Chat[]
  filter: Filter
  /** Enough chats to choose from. */
  canFilter: boolean
}

export function listed(all: readonly Chat[], chosen: Filter): Listed {
  const byTime = [...all].sort((a, b) => Date.parse(b.lastAt ?? '1970') - Date.parse(a.lastAt ?? '1970'))
  const live = byTime.filter(({ isArchived }) => !isArchived)
  const canFilter = live.length > FEW
  const filter = canFilter ? chosen : 'all'
  const shown = live.filter(FILTERS[filter])
  const pinned = shown
    .filter(({ pinnedAt }) => pinnedAt)
    .sort((a, b) => Date.parse(a.pinnedAt ?? '') - Date.parse(b.pinnedAt ?? ''))
  return {
    chats: [...pinned, ...shown.filter(({ pinnedAt }) => !pinnedAt)],
    archived: byTime.filter(({ isArchived }) => isArchived),
    filter,
    canFilter,
  }
}

export type Move = 'pin' | 'unpin' | 'archive' | 'unarchive'

/** A chat as it is after a move: pinned, archived or neither. */
export const moved = (chat: Chat, move: Move): Chat => ({
  ...chat,
  pinnedAt: move === 'pin' ? new Date().toISOString() : null,
  isArchived: move === 'archive',
})
