import type { ChatMessage } from './chat-message'

/** A server's instant tells more than a `Date` can hold, and as a text it is in order. */
const changedAt = ({ row }: ChatMessage): string => String(row.changed_at ?? '')

/** Taken back. It stays with the thread, so that an older answer can't bring it back. */
export const isGone = ({ row }: ChatMessage): boolean => !!row.deleted_at

/**
 * Puts together what the phone holds and what came, whatever brought it: a page, a live row, the answer to a send. Of each
 * message the newest state stays, also when the answers came in another order than they were asked for.
 */
export function merge(held: readonly ChatMessage[], came: readonly ChatMessage[]): ChatMessage[] {
  const messages = new Map(held.map((message) => [message.id, message]))
  for (const message of came) {
    const known = messages.get(message.id)
    messages.set(message.id, known ? newest(known, message) : message)
  }
  return quoting(came, [...messages.values()].sort(inOrder))
}

/** What was edited or taken back is so in the answers to it as well. */
function quoting(came: readonly ChatMessage[], messages: ChatMessage[]): ChatMessage[] {
  const changed = new Map(came.map(({ id, row }) => [id, row]))
  for (const { id, row } of messages) if (changed.has(id)) changed.set(id, row)
  return messages.map((message) => {
    const quoted = message.row.quoted as ChatMessage['row'] | null | undefined
    const now = changed.get(String(quoted?.id))
    if (!quoted || !now?.changed_at || (now.content === quoted.content && now.deleted_at === quoted.deleted_at))
      return message
    const { content, media_url, deleted_at } = now
    return { ...message, row: { ...message.row, quoted: { ...quoted, content, media_url, deleted_at } } }
  })
}

function newest(known: ChatMessage, came: ChatMessage): ChatMessage {
  if (known.sending) return came
  if (came.sending || changedAt(came) < changedAt(known) || tellsNothingNew(known, came)) return known
  // A live row and a send's answer are the row alone, without what was read along with it.
  const row = { ...known.row, ...came.row }
  return { ...came, row, reactions: came.row.reactions ? came.reactions : known.reactions }
}

/**
 * What was said lately is read once more with each new message. The same one stays, and so nobody draws it anew. Reactions may
 * have changed here alone: the answer to a press can come after another phone has taken it back.
 */
const tellsNothingNew = (known: ChatMessage, came: ChatMessage): boolean =>
  Object.entries(came.row).every(([name, value]) => isAlike(value, known.row[name])) &&
  (!came.row.reactions || isAlike(came.reactions, known.reactions))

const isAlike = (one: unknown, other: unknown) => JSON.stringify(one) === JSON.stringify(other)

/** What hasn't gone out stands last: the phone's clock says nothing about where the others' words are. */
function inOrder(a: ChatMessage, b: ChatMessage): number {
  if (!a.sending !== !b.sending) return a.sending ? 1 : -1
  if (a.createdAt !== b.createdAt) return a.createdAt < b.createdAt ? -1 : 1
  return a.id < b.id ? -1 : 1
}

/**
 * Merges single messages: live ones, changes, answers to a send. One that is older than the pages on the phone would leave a
 * gap below it: it comes with its page, and nothing of it waits to be sent any more.
 */
export function mergeNews(held: readonly ChatMessage[], came: readonly ChatMessage[], isWhole: boolean): ChatMessage[] {
  const oldest = held.find(({ sending }) => !sending)
  if (isWhole || !oldest) return merge(held, came)
  const isFar = (message: ChatMessage) => !message.sending && message.id !== oldest.id && inOrder(message, oldest) < 0
  const far = new Set(came.filter(isFar).map(({ id }) => id))
  const joined = merge(
    held.filter(({ id, sending }) => !sending || !far.has(id)),
    came.filter(({ id }) => !far.has(id)),
  )
  return far.size > 0 ? quoting(came, joined) : joined
}

/** The newest change of these messages; null where there are none. */
export function newestChange(messages: readonly ChatMessage[]): string | null {
  let newest = ''
  for (const message of messages) if (!message.sending && changedAt(message) > newest) newest = changedAt(message)
  return newest || null
}
