import { type Answer, ask } from '@/core/data/answer'
import { askAll } from '@/core/data/ask-all'
import { backend } from '@/core/data/backend'
import { surely } from '@/core/data/last-press'
import { addOnce, deleteOne, updateOne } from '@/core/data/writes'
import { uuidOf } from '@/core/ids'
import { backFrom, type LibraryEvent, type LibraryItem, type LibraryStatus, patchForMove } from './item-rules'
import { loadItem } from './items-store'

/** A move that was made, with what takes it back. */
export type Move = {
  before: LibraryItem
  /** What has changed of the thing: lay it over the record that is shown. */
  patch: Pick<LibraryItem, 'status'> & Partial<LibraryItem>
  eventId: string
}

/**
 * A move whose answer got lost may stand all the same. Whoever finds the thing there later can't move it again, and its
 * story would lack the line.
 */
async function arrived(moved: Answer<{ updated_at: string }>, id: string, to: LibraryStatus): Promise<typeof moved> {
  if (moved.state !== 'failed' || moved.why !== 'offline') return moved
  const item = await loadItem(id)
  if (item.state !== 'ready' || item.value?.status !== to) return moved
  return { state: 'ready', value: { updated_at: item.value.updated_at } }
}

/** Writes a move's line in the story. Without it the move stands all the same. */
async function tellMove(uid: string, { id, status, updated_at }: LibraryItem, to: LibraryStatus, today: string) {
  // The same for a second press after a lost answer, and another one for the same move at another time.
  const eventId = uuidOf(JSON.stringify([id, updated_at, status, to]))
  const event = { id: eventId, item_id: id, user_id: uid, local_date: today, from_status: status, to_status: to }
  const write = () => addOnce('library_events', event, { isOurs: true, tells: ['item_id'] })
  const told = await write()
  // Nobody would press again for it, and the day would never tell of a book that was finished.
  if (told.state === 'failed' && told.why === 'offline') await write()
  return eventId
}

async function move(uid: string, item: LibraryItem, to: LibraryStatus, today: string): Promise<Answer<Move>> {
  const patch = patchForMove(item, to, today)
  const asItStood = { id: item.id, status: item.status }
  const moved = await arrived(await updateOne('library_items', asItStood, patch, { back: ['updated_at'] }), item.id, to)
  if (moved.state !== 'ready') return moved
  const eventId = await tellMove(uid, item, to, today)
  return { state: 'ready', value: { before: item, patch: { ...patch, ...moved.value }, eventId } }
}

/** It stands there already: another phone told it in the story, or a try without an answer may have had no time to. */
async function foundMoved(uid: string, seen: LibraryItem, stored: LibraryItem, today: string): Promise<Answer<Move>> {
  const story = await loadStory(stored.id)
  const last = story.state === 'ready' ? story.value.at(-1) : undefined
  const eventId = last?.to_status === stored.status ? last.id : await tellMove(uid, seen, stored.status, today)
  const { status, started_on, finished_on, progress, updated_at } = stored
  const isAnew = 'progress' in patchForMove(seen, status, today)
  const patch = { status, started_on, finished_on, ...(isAnew && { progress }), updated_at }
  return { state: 'ready', value: { before: seen, patch, eventId } }
}

/**
 * Moves a thing to another status, with its dates and a line in its story. Where it isn't any more what it was when it was
 * loaded, it moves from where it stands by now: what was finished on two phones was finished once.
 */
export const moveItem = (uid: string, item: LibraryItem, to: LibraryStatus, today: string): Promise<Answer<Move>> =>
  surely(item.id, async () => {
    const moved = await move(uid, item, to, today)
    if (moved.state !== 'failed' || moved.why !== 'gone') return moved
    const stored = await loadItem(item.id)
    if (stored.state !== 'ready') return stored
    if (!stored.value) return moved
    return stored.value.status === to ? foundMoved(uid, item, stored.value, today) : move(uid, stored.value, to, today)
  })

/**
 * Puts a thing back as it was before a move, whose line leaves its story. May be tried again. "gone": it was moved on since,
 * and stays there.
 */
export const undoMove = ({ before, patch, eventId }: Move): Promise<Answer<unknown>> =>
  surely(before.id, async () => {
    const { id, status } = before
    const undone = await updateOne('library_items', { id, status: patch.status }, backFrom(before, patch))
    if (undone.state === 'failed' && undone.why === 'gone') {
      // An earlier try without an answer may have arrived.
      const item = await loadItem(id)
      if (item.state !== 'ready') return item
      if (item.value?.status !== status) return undone
    } else if (undone.state !== 'ready') return undone
    return deleteOne('library_events', eventId)
  })

const EVENT = 'id, item_id, local_date, from_status, to_status, created_at'

/** A thing's story, from its beginning. */
export const loadStory = (itemId: string): Promise<Answer<LibraryEvent[]>> =>
  ask(
    backend
      .from('library_events')
      .select(EVENT)
      .eq('item_id', itemId)
      .order('created_at')
      .overrideTypes<LibraryEvent[], { merge: false }>(),
  )

/** The latest moves on all shelves, the newest first. */
export const loadMoves = (uid: string, limit = 60): Promise<Answer<LibraryEvent[]>> =>
  ask(
    backend
      .from('library_events')
      .select(EVENT)
      .eq('user_id', uid)
      .order('created_at', { ascending: false })
      .limit(limit)
      .overrideTypes<LibraryEvent[], { merge: false }>(),
  )

/** A move to "done": one thing may have several. */
export type Finish = Pick<LibraryEvent, 'item_id' | 'local_date'>

export const loadFinishes = (uid: string): Promise<Answer<Finish[]>> =>
  askAll((from, to) =>
    backend
      .from('library_events')
      .select('item_id, local_date')
      .eq('user_id', uid)
      .eq('to_status', 'done')
      .order('id')
      .range(from, to),
  )

/** Takes a slip out of a thing's story. Its status stays. */
export const removeEvent = (id: string): Promise<Answer<boolean>> => deleteOne('library_events', id)
