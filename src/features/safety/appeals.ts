import { type Answer, ask } from '@/core/data/answer'
import { backend } from '@/core/data/backend'
import { surely } from '@/core/data/last-press'

/** Asks staff for a second look at a decision: a pause, or an item that was removed or is held. */
export const fileAppeal = (targetType: string, targetId: string, body: string): Promise<Answer<unknown>> =>
  surely(`appeal ${targetId}`, () =>
    ask(backend.rpc('file_appeal', { _target_type: targetType, _target_id: targetId, _body: body })),
  )
