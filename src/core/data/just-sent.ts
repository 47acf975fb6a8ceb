import type { OutboxItem } from './outbox'

const LONGEST_MS = 60_000

let sent: { userId: string; at: number; item: OutboxItem }[] = []

/** Something has left the outbox, such as a page, and what shows it may not have read it yet. */
export function noteSent(userId: string, item: OutboxItem) {
  sent = [...sent.filter(({ at }) => Date.now() - at < LONGEST_MS), { userId, at: Date.now(), item }]
}

/** It was taken back, or other words have taken its place. */
export function forgetSent(isThis: (item: OutboxItem) => boolean) {
  sent = sent.filter(({ item }) => !isThis(item))
}

/** What waits on this phone, and what has gone out since a screen's own was `read`: between the two nothing is missing. */
export function withJustSent(userId: string, waiting: OutboxItem[], read: number): OutboxItem[] {
  const since = sent.filter((page) => {
    const isWaiting = waiting.some(({ kind, key }) => kind === page.item.kind && key === page.item.key)
    return page.userId === userId && page.at > read && Date.now() - page.at < LONGEST_MS && !isWaiting
  })
  return since.length === 0 ? waiting : [...waiting, ...since.map(({ item }) => item)]
}
