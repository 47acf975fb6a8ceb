import type { OutboxItem } from '@/core/data/outbox'

const LONGEST_MS = 60_000

let sent: { userId: string; at: number; item: OutboxItem }[] = []

/** A page has left the outbox, and whatever shows the diary may not have read it yet. */
export function noteSent(userId: string, item: OutboxItem) {
  sent = [...sent.filter(({ at }) => Date.now() - at < LONGEST_MS), { userId, at: Date.now(), item }]
}

/** What waits on this phone, and what has gone out since the diary was `read`: between the two no page is missing. */
export function withJustSent(userId: string, waiting: OutboxItem[], read: number): OutboxItem[] {
  const since = sent.filter((page) => {
    const isWaiting = waiting.some(({ kind, key }) => kind === page.item.kind && key === page.item.key)
    return page.userId === userId && page.at > read && Date.now() - page.at < LONGEST_MS && !isWaiting
  })
  return since.length === 0 ? waiting : [...waiting, ...since.map(({ item }) => item)]
}
