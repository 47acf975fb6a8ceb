import { ask } from '@/core/data/answer'
import { anyTable } from '@/core/data/backend'
import { isId } from '@/core/ids'
import type { ThreadKey } from './chat-message'
import { readMessages, TABLES } from './rows'
import { standsIn } from './thread-live'
import { addAbove, isOutOfSight, loadOlder, shownOf } from './thread-store'

const FARTHEST = 500
const GONE = 'That message is no longer here'

/**
 * Brings a message into its thread, with all that stands between and a page above it, so that one can read on in both
 * directions. Answers what to say where that can't be.
 */
export async function reach(key: ThreadKey, id: string): Promise<string | null> {
  const { messages } = shownOf(key)
  if (messages.some((message) => message.id === id)) return null
  if (!isId(id)) return GONE
  const columns = `created_at, deleted_at${key.kind === 'circle' ? ', channel_id' : ''}`
  const found = await ask<Found | null>(anyTable(TABLES[key.kind].messages).select(columns).eq('id', id).maybeSingle())
  if (found.state !== 'ready') return "Couldn't find that message. Check your connection and try again."
  const target = found.value
  if (!target || target.deleted_at) return GONE
  if (isOutOfSight(key, { id, createdAt: target.created_at })) return 'You cleared that message from this phone'
  if (!standsIn(key, target)) return 'That message is in another channel'
  const oldest = messages.find(({ sending }) => !sending)
  const until = oldest && { until: oldest.createdAt }
  const between = await readMessages(key, { since: target.created_at, ...until, most: FARTHEST })
  if (between.state !== 'ready') return "Couldn't find that message. Check your connection and try again."
  if (between.value.length === FARTHEST) return 'That message is too far back to jump to'
  if (!addAbove(key, between.value, oldest)) return reach(key, id)
  await loadOlder(key)
  return null
}

/** Brings in what was said since a moment, or the newest of it, where that reaches above what the phone holds. */
export async function reachBack(key: ThreadKey, since: string): Promise<void> {
  const { messages, older } = shownOf(key)
  const oldest = messages.find(({ sending }) => !sending)
  if (!oldest || oldest.createdAt <= since || older === 'none') return
  const between = await readMessages(key, { since, until: oldest.createdAt, most: FARTHEST })
  if (between.state !== 'ready') return
  if (!addAbove(key, between.value, oldest)) return reachBack(key, since)
  await loadOlder(key)
}

type Found = { created_at: string; deleted_at: string | null; channel_id?: string | null }
