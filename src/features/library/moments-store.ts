import { type Answer, ask } from '@/core/data/answer'
import { backend } from '@/core/data/backend'
import { inTurnOf } from '@/core/data/one-at-a-time'
import { addOnce } from '@/core/data/writes'
import { uuidOf } from '@/core/ids'
import type { LibraryItem } from './item-rules'
import { type MomentKind, progressMark } from './moment-rules'

// Nobody waits for these, and nobody is told when one fails. They take their turn behind the writes of their thing, so that
// a day doesn't tell of a tag that was taken off again.

export type Moment = { itemId: string; kind: MomentKind; detail?: string; today: string }

/** A thing has each moment once a day. */
const write = (uid: string, { itemId, kind, detail = '', today }: Moment) =>
  addOnce(
    'library_moments',
    {
      id: uuidOf(JSON.stringify([itemId, kind, detail, today])),
      item_id: itemId,
      user_id: uid,
      local_date: today,
      kind,
      detail: detail || null,
    },
    { isOurs: true, tells: ['kind'] },
  )

export const writeMoment = (uid: string, moment: Moment): Promise<Answer<unknown>> =>
  inTurnOf(moment.itemId, () => write(uid, moment))

/** Takes back the moment of today. That of an earlier day stays, and so does what that day tells. */
export const clearMoment = (uid: string, { itemId, kind, detail, today }: Moment): Promise<Answer<unknown>> =>
  inTurnOf(itemId, () =>
    ask(
      backend
        .from('library_moments')
        .delete()
        .match({ user_id: uid, item_id: itemId, kind, local_date: today, ...(detail && { detail }) }),
    ),
  )

type Step = { before: number | null; now: number; today: string }

/** Notes that a step forward has passed the half of a thing, or nearly its end: once for each time that it is taken up. */
export async function markProgress(uid: string, item: LibraryItem, { before, now, today }: Step): Promise<void> {
  const kind = progressMark(before, now, item.progress_total)
  if (!kind) return
  await inTurnOf(item.id, async () => {
    let known = backend.from('library_moments').select('id').match({ item_id: item.id, kind })
    if (item.started_on) known = known.gte('local_date', item.started_on)
    const found = await ask(known.limit(1))
    if (found.state === 'ready' && found.value.length === 0) await write(uid, { itemId: item.id, kind, today })
  })
}
